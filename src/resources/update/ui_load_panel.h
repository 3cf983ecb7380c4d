// `UILoadPanel`: the loading and update screen, from the first second until the game's own windows
// take over.
//
//     UILoadPanel* panel = UILoadPanel::Instance();
//     panel->OpenView();
//     panel->ShowTips(UILoadPanel::text("enter_game", "Entering the game.."));
//     panel->SetProcess(0.5f);                       // the bar moves there by and by
//     if (panel->IsProcessEnd) panel->Destroy();     // it has come to its end
//
// The picture is made by scripts that come with the installed package: "platform/
// PlatformLoadingView.lua" has a function for everything that is shown here, "misc/loading.lua" the
// texts in each language. A function that it lacks is a warning, and nothing more.
//
// The panel sits on a scene object that stays for good. Main thread.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

class UILoadPanel : public engine::Component {
public:
    // Made on first use, when the scripts of the view are read too.
    static UILoadPanel* Instance();

    bool IsShowComplete = false;  // the view has been opened
    bool IsProcessEnd = false;    // the bar is full, or the view closed: it doesn't move any more

    void OpenView();
    void Init() { ShowLoadCircle(true); }
    void Destroy();  // closes the view
    static bool is_open() { return windowStat == WindowStat::Open; }

    // The host's own sign that something goes on.
    void ShowLoadCircle(bool isShow);

    void ShowTips(std::string_view tips);  // at the top
    void ShowUpdateTips(std::string_view tips);
    void ShowErrTips(std::string_view tips);
    void ShowSimpleTipsPanel(std::string_view text);
    void CloseSimpletipsPanel();

    // A newer application is to be had, or must be.
    void popUpdateAlertView(bool isForce);
    void ShowForceUpdateButton(bool isShow, bool isForce);
    // Asks whether to download so many bytes. The scripts answer through `UpdateRes::Confirm`.
    void ShowConfirmUpdateButton(bool isShow, std::int64_t size,
                                 std::function<void(bool)> callback);

    // How full the bar shall be, from 0 to 1. It never goes back, and heeds nothing beyond 1.
    void SetProcess(float percent) { _percentage = percent; }
    void ResetProcessbar();

    static void read_texts();  // anew, after an update
    // A text in the device's language, or else in the scripts' default language.
    static std::string text(std::string_view key, std::string_view otherwise);

    // Begins the update anew if it has failed; so does coming back to the game.
    void RestartResUpdate();

    // Scripts made for other platforms call these.
    void ShowTopTips(std::string_view /*tips*/) {}
    void InitProcessBarStep() {}
    void SetDownLoadFinishProcessBarStep() {}
    void UnshowViewBg() {}

    void awake() override;
    void update() override;
    void end() override;

    static void describe(engine::Describe<UILoadPanel>& c);

private:
    enum class WindowStat { Open, Close };

    static inline WindowStat windowStat = WindowStat::Close;
    static inline std::string default_language = "en";
    static inline float _timeStep = 0.1f;     // hundredths of a second between two steps of the bar
    static inline float _sliderStep = 0.05f;  // its longest step

    float _percentage = 0;
    float _processbarValue = 0;  // what is shown
    float _processTime = 0;
    int focused_ = 0;  // the number of its listener

    static void read_scripts();
    static const engine::Reset reset_;
};

}  // namespace client
