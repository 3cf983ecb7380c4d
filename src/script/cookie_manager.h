// `CookieManager`: small tables that scripts keep from one run to the next.
//
//     local cookies = CookieManagerSpace.CookieManager.GetInstance()
//     cookies:CreateCookie("settings", "")              -- Cookies.settings, as it was saved
//     Cookies.settings.volume = 5
//     cookies:WriteSingleCookie("settings", "settings", "")
//
// See `CookieHandler` for what the tables may hold and where the files lie. Making the manager
// makes the "Cookies" table anew, so the Lua state must be there before it.
#pragma once

#include <string>
#include <string_view>

#include "core/singleton.h"
#include "script/cookie_handler.h"

namespace client::CookieManagerSpace {

class CookieManager : public Singleton<CookieManager> {
public:
    static std::shared_ptr<CookieManager> sharedCookieManager() { return shared(); }

    // Reads the saved table, or makes an empty one. Always true.
    bool CreateCookie(std::string_view name, std::string_view folder);
    void WriteSingleCookie(std::string_view file_name, std::string_view table_path,
                           std::string_view folder);
    void WriteAllCookie(std::string_view folder) { m_cookie_handler.WriteAllCookie(folder); }
    void finish_saving() { m_cookie_handler.finish_saving(); }  // before the process may end
    const std::string& GetCookiePath() const { return m_cookie_handler.cookie_path(); }

    static void describe(engine::Describe<CookieManager>& c);

private:
    CookieHandler m_cookie_handler;
};

}  // namespace client::CookieManagerSpace
