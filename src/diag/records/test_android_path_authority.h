// `TestAndroidPathAuthority`: finds out where the client may write. Scripts say what to try:
//
//     testPathCount = 2
//     AndroidTestPath0, AndroidTestPath1 = "Documents/probe.txt", "../probe.txt"
//     AndroidTestContents = "hello"
//
// Each file, within the writable folder, gets a line more, and is logged whole. What fails is
// logged, and the next one follows. Main thread.
#pragma once

#include <string>

namespace client {

class TestAndroidPathAuthority {
public:
    static TestAndroidPathAuthority& Instance();
    void runTest() const;
};

}  // namespace client
