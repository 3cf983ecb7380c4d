/*
 * Opens a window with a rich label whose images come from atlases that load later. It checks that
 * the label is measured without them, that the atlas is held while the window is open, and that
 * closing gives the atlas and the image widgets back.
 */
#include "tests/ui_windows/windows_fixture.h"

namespace client {
namespace {

using RichWindows = WindowsTest;

TEST_F(RichWindows, MeasureImagesThatAreStillToBeDecodedAndGiveThemBack) {
    layout("chat", {R"("class": "UIRichlabel", "mAlign": 1, "mText":
        "<sprite atlas='common' sprite='left'/><sprite atlas='missing' sprite='left'/>)"
                    R"(<sprite atlas='common' sprite='left' sprite='right'/><br>")"});
    lua(R"(on['load 1'] = function()
               chat = part(1, 0, UIRichlabel)
               chat.layoutCallback = function(_, ...) size = table.concat({...}, ' ') end
           end
           open('chat', 1))");
    wait_until("size ~= nil");
    EXPECT_EQ(lua("size, chat.align == UIRichlabel.UIHAlign.UIAlign_AtLeft"), "34 16 2, true");
    // Two of the three images use the atlas "common"; the missing atlas is not held.
    wait([] { return kept() == Lines{"common:2"}; });
    EXPECT_EQ(lua("chat.transform:Child(0).object:GetComponent(UISprite).isValid"), "true");

    lua("close(1)");
    wait([] { return kept().empty() || kept() == Lines{"common:0"}; });
    EXPECT_EQ(
        GameUIManager::instance->uiRoot->transform().find("RichWidgetPool")->children().size(), 3u);
}

}  // namespace
}  // namespace client
