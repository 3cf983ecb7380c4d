// `Recorder`: the back end without pictures. It keeps what it was asked to do, for tests to read:
//
//     Recorder& recorder = Recorder::install();
//     camera->render();
//     EXPECT_EQ(recorder.draws()[0].get<Color>("_Color"), red);
//
// Until some back end is installed, one that keeps nothing takes the place.
#pragma once

#include <map>
#include <string>

#include "engine/graphics/commands/draw_call.h"
#include "engine/graphics/graphics_device.h"

namespace engine {

class Recorder : public GraphicsDevice {
public:
    // One thing done, with everything as it was at that moment.
    struct Record : HasValues<Record> {
        enum Kind { kTarget, kViewport, kClear, kDraw } kind;
        TargetPair targets;  // drawn into
        Rect viewport;
        std::string section;  // the innermost
        command::Clear clear{};

        Mesh* mesh = nullptr;
        int sub_mesh = 0;
        const Material* material = nullptr;
        std::string shader, pass;
        std::vector<std::string> keywords;
        DrawState state;
        std::vector<Matrix4x4> places;
        const Texture* source = nullptr;  // of a copy
        bool source_depth = false;
        std::map<int, ShaderValue> values;

        const ShaderValue* find(Property property) const;
    };

    explicit Recorder(bool keeps = true) : keeps_(keeps) {}

    // Makes a new one the device in use.
    static Recorder& install();

    const std::vector<Record>& records() const { return records_; }
    std::vector<Record> draws() const;
    void clear() { records_.clear(); }

    void run(const CommandList& list, DrawContext& context) override;
    bool read(RenderTexture& from, int x, int y, int width, int height,
              std::span<Color32> pixels) override;
    void present(RenderTexture&) override {}
    bool can_draw_into(PixelFormat) const override { return true; }

    // For `run_commands.h`.
    void target(const TargetPair& targets);
    void viewport(const Rect& area);
    void clear(const command::Clear& clear);
    void draw(const DrawCall& call);
    void section(const char* name);

private:
    Record& add(Record::Kind kind);

    bool keeps_;
    TargetPair targets_;
    Rect viewport_;
    std::vector<const char*> sections_;
    std::vector<Record> records_;
};

}  // namespace engine
