// `GamePerformTestModule`: a performance test of the game. Whoever runs the test puts it onto a
// scene object, and sends that "OnGameExit" when the test is over.
//
// From its start on the engine's profiler records, and every two seconds a picture of the screen is
// kept. At the end all of that goes to the studio's analysis service as one archive, and the screen
// tells how far that is, and what the service has answered.
//
// Nothing here holds up a frame: files are packed and sent beside the game.
#pragma once

#include <memory>
#include <string>

#include "engine/graphics/overlay/overlay.h"
#include "engine/reset.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "engine/threads/stop.h"
#include "net/http/http_params.h"

namespace client {

class HostScreenCapture;

class GamePerformTestModule : public engine::Component, public engine::OverlayStep {
public:
    // Where the results go, as the configuration says.
    static inline std::string analysis_url, ftp_root;

    GamePerformTestModule();
    ~GamePerformTestModule() override;

    int frameId = 0;
    float screenCaptureInterval = 2;  // seconds
    bool hasTriedUploaded = false;
    std::string uploadMsg;  // on the screen

    // ---- Where things lie; known from the start on ----
    std::string profilerDataPath, profilerZipFile, imagePath;
    // The library for pictures comes with the installed package, which is signed.
    std::string dexPName = "screen_capture.dex", dexPath;

    void OnGameExit();

    bool LoadSsManager();
    // False when there is no picture. There is one in 26 frames at most.
    bool Shot(const std::string& path);

    // ---- Sending ----
    //
    // Those that are routines throw to whoever waits for them. The others block, may be called on
    // any thread, and throw when there is no answer; their reply is the service's text, or for
    // another status than 200 what that stands for.

    engine::Routine ZipFile();
    engine::Routine PostDataByHttp(std::string url, std::string file);
    engine::Routine PostDataByFtp(std::string file);
    // Reads the file as it goes out, whatever its size.
    static bool UploadFileToRemoteUrl(const std::string& url, const std::string& file,
                                      const std::string& param, const HttpParams& fields,
                                      std::string& reply, const engine::StopToken& stop = {});
    static bool HttpUploadFile(const std::string& url, const std::string& file,
                               const std::string& param, const std::string& contentType,
                               const HttpParams& fields, std::string& reply,
                               const engine::StopToken& stop = {});

    void start() override;
    void update() override;
    void draw_overlay() override;
    void end() override;

    static void describe(engine::Describe<GamePerformTestModule>& c);

private:
    engine::Routine upload();

    float screenCaptureTrackTimeSum = 0;
    int lastframe = -50;
    bool dexLoaded = false;
    std::shared_ptr<HostScreenCapture> capture_;

    static const engine::Reset reset_;
};

}  // namespace client
