// `ObjectTranslator`: statistics of what scripts hold of the engine. An object that has ended while
// scripts still hold it is "null": they forgot to let go of it.
//
// With `OpenLuaObjectStatistic`, everything that reaches the scripts from then on is noted with its
// name and the scripts' traceback, which makes each push slow; the reports then say who took it.
// Without a Lua state there is nothing to count. Main thread only.
#pragma once

#include <string>
#include <string_view>

namespace client {

class ObjectTranslator {
public:
    static int GetObjCnt();  // null ones too
    static int GetIdleSpace();
    static int GetNullObjCnt();

    static void OpenLuaObjectStatistic();

    static void PrintLuaObject();        // into the next file "snap<number>.txt"
    static void PrintNullObjectName();   // to the log
    static void PrintNullObjectCount();  // likewise, also without the statistic

    static std::string NormalizePath(std::string_view path);
    static std::string GetWritablePath(std::string_view name);
};

}  // namespace client
