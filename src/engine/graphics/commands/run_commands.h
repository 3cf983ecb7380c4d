// `run_commands`: what every back end does alike when it runs a list. It looks up what the commands
// name, keeps the global values and the targets, and settles each draw; the back end gets
//
//     void target(const TargetPair&)             draw into these, over their whole area
//     void viewport(const Rect&)
//     void clear(const command::Clear&)
//     void draw(const DrawCall&)
//     void section(const char* name)             one begins; null: the innermost ends
//
// as plain calls, with no virtual one in between.
#pragma once

#include "engine/affine.h"
#include "engine/graphics/commands/draw_call.h"
#include "engine/graphics/commands/instances.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/graphics_device.h"
#include "engine/graphics/meshes/renderer.h"

namespace engine {

// Walks a command list and turns each command into plain calls on the back end. `run` visits the
// commands in order, and the overloads of `operator()` look up what a command names through the
// context and skip it if something needed is gone. Draws of meshes, renderers and copies meet in
// the private `draw`, which picks the passes, keywords and state and sends one `DrawCall` per
// pass. A renderer's draw may take in the commands after it, by moving `left_` forward. The list,
// context and back end are held by reference and must outlive the runner.
template <typename Backend>
class CommandRunner {
public:
    CommandRunner(const CommandList& list, DrawContext& context, bool inverted, Backend& backend)
        : list_(list), context_(context), inverted_(inverted), backend_(backend) {}

    void run() {
        // The back end may still have the targets of an earlier run, so it is told before the
        // first command.
        backend_.target(context_.active());
        // A visit that joins several commands leaves the last of them in front, for this step to
        // drop.
        for (left_ = list_.commands(); !left_.empty(); left_ = left_.subspan(1)) {
            std::visit(*this, left_.front());
        }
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
        Material* over = c.over.get();
        // A replacement goes before `over`, and `over` before the material's own shader.
        Shader* shader =
            c.replacement < 0 ? (over ? over : material)->shader() : list_.replacement();
        if (!mesh || !shader) return;
        const DrawValues values{.block = renderer->property_block(),
                                .material = material,
                                .shader = shader,
                                .over = over};
        DrawPlaces places{.first = &renderer->place(), .pose = renderer->pose()};
        int sub_mesh = c.sub_mesh;
        if (const std::span<const int> own = renderer->own_parts(); !own.empty()) {
            // A negative sub-mesh becomes huge here, so it is skipped as well.
            if (std::size_t(sub_mesh) >= own.size()) return;
            sub_mesh = own[std::size_t(sub_mesh)];
            places.sub_meshes = count_neighbours(left_, sub_mesh);
            // One less than were joined, since `run` drops the last: with three joined, two are
            // passed over here.
            left_ = left_.subspan(std::size_t(places.sub_meshes - 1));
        } else if (material->instancing() && !places.pose) {
            // A renderer with a pose never gets here, and `gather` stops at one, because a draw
            // carries a single pose.
            const Instances& all = Instances::gather(left_, values);
            // A lone renderer keeps the plain, not instanced, places from above.
            if (const std::size_t count = all.places.size(); count > 1) {
                // The pointers lead into memory that `gather` writes over on its next call, so the
                // draw has to be done before that.
                places = {all.places.data(), int(count), true, all.vectors.data()};
                left_ = left_.subspan(count - 1);
            }
        }
        draw(mesh, *material,
             c.replacement < 0 ? shader->variant() : shader->variant_at(c.replacement), sub_mesh,
             c.pass, places, values);
    }

    void operator()(const command::Copy& c) {
        // Source and destination are looked up before `go_to`: a source of
        // `RenderTarget::active()` means what was active before the copy.
        Texture* source = context_.texture(c.source);
        const TargetPair destination = context_.pair(c.destination, {});
        if (!source || !(destination.color || destination.depth)) return;
        // A material that was given but is gone skips the copy; it doesn't fall back to the plain
        // one.
        Material* material = c.through_material ? c.material.get() : plain_copy();
        if (!material || !material->shader()) return;
        // Follows the checks, so a skipped copy leaves the target alone. After a copy its
        // destination stays the active target.
        go_to(destination);
        source_.assign(source);
        DrawValues values{nullptr, material, material->shader(), &source_, c.source.is_depth()};
        draw(screen_quad(), *material, material->shader()->variant(), 0, c.pass,
             {&kNoPlace, 1, false}, values);
    }

    void operator()(const command::TakeTemporary& c) {
        context_.take(c.name, list_.format(c.format), c.filter);
    }
    // Nothing to do: the context holds its temporaries until `end`, and later commands may still
    // read them.
    void operator()(const command::GiveBackTemporary&) {}

    void operator()(const command::SetGlobal& c) {
        shader_globals().put(c.property, list_.value(c.value).rows());
    }
    void operator()(const command::SetGlobalTexture& c) {
        // Looked up now, so a name or the active target stands for its texture of this moment. It
        // goes through the context so that `end` can clear the name if it shows a temporary.
        context_.publish(c.property, context_.texture(c.texture));
    }
    void operator()(const command::SetKeyword& c) {
        shader_globals().keywords.set(Keyword::of(c.keyword), c.on);
    }
    void operator()(const command::Section& c) { backend_.section(c.name); }

private:
    static inline const Matrix4x4 kNoPlace{1};

    void go_to(const TargetPair& targets) {
        // Context and back end must change together, or a later `RenderTarget::active()` would
        // mean something other than what is drawn into.
        context_.set_active(targets);
        backend_.target(targets);
    }

    void draw(Mesh* mesh, const Material& material, ShaderVariant* variant, int sub_mesh, int pass,
              const DrawPlaces& places, const DrawValues& values) {
        if (!variant) return;
        const int count = int(variant->passes.size());
        const int first = pass == kAllPasses || pass == kSilhouette ? 0 : pass;
        // With three passes, `kAllPasses` gives 0 to 3 and pass 2 gives 2 to 3. Pass 3 would end
        // at 4, past the count, and draws nothing. A silhouette uses pass 0 alone.
        const int end = pass == kAllPasses ? count : first + 1;
        if (first < 0 || end > count) return;
        // Inverted culling and a mirroring matrix cancel each other out. The first place speaks
        // for them all.
        const bool other_sides = inverted_ != mirrors(*places.first);
        for (int i = first; i < end; ++i) {
            ShaderPass& drawn = variant->passes[std::size_t(i)];
            DrawCall call{mesh, sub_mesh, &drawn, 0, drawn.state.fixed, places, values};
            if (!drawn.keywords.empty()) {
                const KeywordSet& global = shader_globals().keywords;
                call.keywords = drawn.keyword_bits(material.keywords(), global);
                if (values.over)
                    call.keywords |= drawn.keyword_bits(values.over->keywords(), global);
            }
            // The order matters: `flatten` overwrites what `settle` read from the material, and
            // the swap of sides below needs the final cull mode.
            if (drawn.state.from_material) settle(call);
            if (pass == kSilhouette) flatten(call);
            if (other_sides && call.state[Setting::kCull] != int(Cull::kOff)) {
                // Taking one side from the sum of both leaves the other.
                call.state[Setting::kCull] =
                    std::int16_t(int(Cull::kFront) + int(Cull::kBack) - call.state[Setting::kCull]);
            }
            // Listeners get the call in its final form, once for each pass.
            if (!draws.empty()) draws(call);
            backend_.draw(call);
        }
    }

    static void flatten(DrawCall& call) {
        call.silhouette = true;
        // Starts from the default state, so that nothing of the pass's own, such as its blending,
        // shapes the silhouette.
        call.state = RenderState().fixed;
        call.state[Setting::kCull] = int(Cull::kOff);
        call.state[Setting::kDepthTest] = int(Compare::kOff);
        call.state[Setting::kDepthWrite] = 0;
    }

    static void settle(DrawCall& call) {
        for (int i = 0; i < kSettings; ++i) {
            // A negative number means that no property drives this setting. It then keeps the
            // pass's fixed value, as it does when the property isn't found.
            const int property = call.pass->state.properties[std::size_t(i)];
            const ShaderValue* value = property < 0 ? nullptr : call.values.find(property);
            if (value) call.state[Setting(i)] = number_cast<std::int16_t>(value->rows()[0].x);
        }
    }

    const CommandList& list_;
    std::span<const Command> left_;  // the first is at work
    DrawContext& context_;
    bool inverted_;
    Backend& backend_;
    // A member, because the draw's values point to it while the back end reads them.
    ShaderValue source_;
};

}  // namespace engine
