// `run_commands`: what every back end does alike when it runs a list. It looks up what the commands
// name, keeps the global values and the targets, and settles each draw; the back end gets
//
//     void target(const TargetPair&)             draw into these, over their whole area
//     void viewport(const Rect&)
//     void clear(const command::Clear&)
//     void draw(const DrawCall&)
//
// as plain calls, with no virtual one in between.
#pragma once

#include "engine/graphics/commands/draw_call.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/graphics_device.h"
#include "engine/graphics/meshes/renderer.h"

namespace engine {

template <typename Backend>
class CommandRunner {
public:
    CommandRunner(const CommandList& list, DrawContext& context, bool inverted, Backend& backend)
        : list_(list), context_(context), inverted_(inverted), backend_(backend) {}

    void run() {
        backend_.target(context_.active());
        for (const Command& command : list_.commands()) std::visit(*this, command);
    }

    void operator()(const command::SetTarget& c) { go_to(context_.pair(c.color, c.depth)); }
    void operator()(const command::SetViewport& c) { backend_.viewport(c.area); }
    void operator()(const command::Clear& c) { backend_.clear(c); }

    void operator()(const command::DrawMesh& c) {
        Mesh* mesh = c.mesh.get();
        Material* material = c.material.get();
        if (!mesh || !material || !material->shader()) return;
        draw(mesh, *material, material->shader()->variant(), c.sub_mesh, c.pass,
             {list_.matrices(c.matrix), c.count, c.instanced},
             {list_.block(c.block), material, material->shader()});
    }

    void operator()(const command::DrawRenderer& c) {
        Renderer* renderer = c.renderer.get();
        Material* material = c.material.get();
        if (!renderer || !material) return;
        Mesh* mesh = renderer->mesh();
        Shader* shader = c.replacement < 0 ? material->shader() : list_.replacement();
        if (!mesh || !shader) return;
        draw(mesh, *material,
             c.replacement < 0 ? shader->variant() : shader->variant_at(c.replacement), c.sub_mesh,
             c.pass, {&renderer->place(), 1, false},
             {renderer->property_block(), material, shader});
    }

    void operator()(const command::Copy& c) {
        Texture* source = context_.texture(c.source);
        const TargetPair destination = context_.pair(c.destination, {});
        if (!source || !(destination.color || destination.depth)) return;
        Material* material = c.through_material ? c.material.get() : plain_copy();
        if (!material || !material->shader()) return;
        go_to(destination);
        source_.assign(source);
        DrawValues values{nullptr, material, material->shader(), &source_, c.source.is_depth()};
        draw(screen_quad(), *material, material->shader()->variant(), 0, c.pass,
             {&kNoPlace, 1, false}, values);
    }

    void operator()(const command::TakeTemporary& c) {
        context_.take(c.name, list_.format(c.format), c.filter);
    }
    void operator()(const command::GiveBackTemporary&) {}

    void operator()(const command::SetGlobal& c) {
        shader_globals().put(c.property, list_.value(c.value).rows());
    }
    void operator()(const command::SetGlobalTexture& c) {
        shader_globals().put(c.property, context_.texture(c.texture));
    }
    void operator()(const command::SetKeyword& c) {
        shader_globals().keywords.set(Keyword::of(c.keyword), c.on);
    }

private:
    struct Places {
        const Matrix4x4* first;
        int count;
        bool instanced;
    };
    static inline const Matrix4x4 kNoPlace{1};

    void go_to(const TargetPair& targets) {
        context_.set_active(targets);
        backend_.target(targets);
    }

    void draw(Mesh* mesh, const Material& material, ShaderVariant* variant, int sub_mesh, int pass,
              const Places& places, const DrawValues& values) {
        if (!variant) return;
        const int count = int(variant->passes.size());
        const int first = pass == kAllPasses ? 0 : pass;
        const int end = pass == kAllPasses ? count : pass + 1;
        if (first < 0 || end > count) return;
        for (int i = first; i < end; ++i) {
            ShaderPass& drawn = variant->passes[std::size_t(i)];
            DrawCall call{mesh,
                          sub_mesh,
                          &drawn,
                          drawn.keywords.empty()
                              ? 0
                              : drawn.keyword_bits(material.keywords(), shader_globals().keywords),
                          drawn.state.fixed,
                          places.first,
                          places.count,
                          places.instanced,
                          values};
            if (drawn.state.from_material) settle(call);
            if (inverted_ && call.state[Setting::kCull] != int(Cull::kOff)) {
                call.state[Setting::kCull] =
                    std::int16_t(int(Cull::kFront) + int(Cull::kBack) - call.state[Setting::kCull]);
            }
            backend_.draw(call);
        }
    }

    static void settle(DrawCall& call) {
        for (int i = 0; i < kSettings; ++i) {
            const int property = call.pass->state.properties[std::size_t(i)];
            const ShaderValue* value = property < 0 ? nullptr : call.values.find(property);
            if (value) call.state[Setting(i)] = number_cast<std::int16_t>(value->rows()[0].x);
        }
    }

    const CommandList& list_;
    DrawContext& context_;
    bool inverted_;
    Backend& backend_;
    ShaderValue source_;
};

}  // namespace engine
