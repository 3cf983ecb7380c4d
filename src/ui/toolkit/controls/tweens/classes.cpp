#include "ui/toolkit/controls/tweens/classes.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_alpha.h"
#include "ui/toolkit/controls/tweens/tween_color.h"
#include "ui/toolkit/controls/tweens/tween_color_letters.h"
#include "ui/toolkit/controls/tweens/tween_fov.h"
#include "ui/toolkit/controls/tweens/tween_letters.h"
#include "ui/toolkit/controls/tweens/tween_ortho_size.h"
#include "ui/toolkit/controls/tweens/tween_position.h"
#include "ui/toolkit/controls/tweens/tween_rotation.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/controls/tweens/tween_size.h"
#include "ui/toolkit/controls/tweens/tween_transform.h"
#include "ui/toolkit/controls/tweens/tween_volume.h"

namespace client {

void add_tween_classes() {
    engine::Classes::add<TweenAlpha, TweenColor, TweenColorLetters, TweenFOV, TweenHeight,
                         TweenLetters, TweenOrthoSize, TweenPosition, TweenRotation, TweenScale,
                         TweenTransform, TweenVolume, TweenWidth, UITweener>();
}

}  // namespace client
