/*
 * Gives scripts saved tables by passing each call on to `m_cookie_handler`, and names the
 * functions that scripts see.
 */
#include "script/cookie_manager.h"

#include "engine/object/describe.h"

namespace client::CookieManagerSpace {

bool CookieManager::CreateCookie(std::string_view name, std::string_view folder) {
    // A read that fails for whatever reason ends in an empty table, so a script can index it right
    // after the call.
    if (!m_cookie_handler.ReadCookie(name, folder)) m_cookie_handler.AddEmpty(name);
    return true;
}

void CookieManager::WriteSingleCookie(std::string_view file_name, std::string_view table_path,
                                      std::string_view folder) {
    m_cookie_handler.WriteCookie(file_name, table_path, folder);
}

// `finish_saving` isn't listed here, so it stays with the C++ side.
void CookieManager::describe(engine::Describe<CookieManager>& c) {
    c.base<Singleton<CookieManager>>()
        .function<&sharedCookieManager>("sharedCookieManager")
        .function<&CookieManager::CreateCookie>("CreateCookie", "name, folder")
        .function<&CookieManager::WriteSingleCookie>("WriteSingleCookie",
                                                     "fileName, tablePath, folder")
        .function<&CookieManager::WriteAllCookie>("WriteAllCookie", "folder")
        .function<&CookieManager::GetCookiePath>("GetCookiePath");
}

}  // namespace client::CookieManagerSpace
