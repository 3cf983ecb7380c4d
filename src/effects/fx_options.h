// What every request for an effect says beside its name.
#pragma once

namespace client {

// How long its template may stay. The first never expires; the last also marks effects of the UI.
enum class FxWeight : int { DontDestroyOnLoad, DestroyOnLoad, UI };

// Which of its details are left out: the nodes named "…_gj", those and the "…_zj", or none.
enum class FxHideStrategy : int { HideHighLevel, HideMiddleLevel, NotHide, NotPlay };

}  // namespace client
