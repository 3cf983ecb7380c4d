/*
 * Records drawing work as a flat list of small commands, in the order of the calls. Matrices,
 * texture formats, property blocks and global values lie in arrays beside it, and a command holds
 * an index into them. Indices survive the growth of an array, but clear() ends them all, since
 * counting then starts again at zero.
 */
#include "engine/graphics/commands/command_list.h"

#include "engine/graphics/meshes/renderer.h"

namespace engine {

CommandList::CommandList() = default;
CommandList::~CommandList() = default;

void CommandList::clear() {
    commands_.clear();
    matrices_.clear();
    formats_.clear();
    replacement_ = nullptr;
    // Blocks are emptied but not removed, and value slots are left for put() to overwrite, so that
    // recording again can reuse them. The counts, not the sizes of the arrays, tell what is in
    // use.
    for (std::size_t i = 0; i < block_count_; ++i) blocks_[i].clear();
    block_count_ = value_count_ = 0;
}

void CommandList::begin_section(const char* name) { commands_.push_back(command::Section{name}); }

void CommandList::set_target(const RenderTarget& color, const RenderTarget& depth) {
    commands_.push_back(command::SetTarget{color, depth});
}

void CommandList::set_viewport(const Rect& pixels) {
    commands_.push_back(command::SetViewport{pixels});
}

void CommandList::clear_target(bool color, bool depth, Color value) {
    commands_.push_back(command::Clear{color, depth, value});
}

// Returns the index of the stored block, or -1 where there is nothing to store, so that an empty
// block takes no slot.
int CommandList::keep(const PropertyBlock* block) {
    if (!block || block->empty()) return -1;
    // After clearing a list that had 3 blocks, the size is 3 and the count 0: the next three reuse
    // slots 0 to 2, and the fourth adds one.
    if (block_count_ == blocks_.size()) blocks_.emplace_back();
    blocks_[block_count_] = *block;
    return int(block_count_++);
}

void CommandList::draw_mesh(Mesh* mesh, const Matrix4x4& place, Material* material, int sub_mesh,
                            int pass, const PropertyBlock* block) {
    const int matrix = int(matrices_.size());
    matrices_.push_back(place);
    commands_.push_back(command::DrawMesh{mesh, material, matrix, 1, keep(block),
                                          std::int16_t(sub_mesh), std::int16_t(pass), false});
}

void CommandList::draw_instances(Mesh* mesh, std::span<const Matrix4x4> places, Material* material,
                                 int sub_mesh, int pass, const PropertyBlock* block) {
    // Leaves before keep(), so that no block is stored without a command.
    if (places.empty()) return;
    // With 5 matrices stored and 3 places given, the command gets index 5 and count 3, which means
    // matrices 5 to 7.
    const int matrix = int(matrices_.size());
    matrices_.insert(matrices_.end(), places.begin(), places.end());
    commands_.push_back(command::DrawMesh{mesh, material, matrix, int(places.size()), keep(block),
                                          std::int16_t(sub_mesh), std::int16_t(pass), true});
}

void CommandList::draw_renderer(Renderer* renderer, Material* material, int sub_mesh, int pass) {
    // The -1 stands for no variant of a replacement shader; draw_replaced() is the one that gives
    // a variant.
    commands_.push_back(
        command::DrawRenderer{renderer, material, std::int16_t(sub_mesh), std::int16_t(pass), -1});
}

void CommandList::draw_over(Renderer* renderer, Material* material, int sub_mesh, Material* over) {
    commands_.push_back(
        command::DrawRenderer{renderer, material, std::int16_t(sub_mesh), kAllPasses, -1, over});
}

void CommandList::draw_replaced(Renderer* renderer, Material* material, int sub_mesh, int variant) {
    commands_.push_back(command::DrawRenderer{renderer, material, std::int16_t(sub_mesh),
                                              kAllPasses, std::int16_t(variant)});
}

void CommandList::copy(const RenderTarget& source, const RenderTarget& destination) {
    commands_.push_back(command::Copy{source, destination, {}, kAllPasses, false});
}

void CommandList::copy(const RenderTarget& source, const RenderTarget& destination,
                       Material* material, int pass) {
    // The flag at the end tells this from the plain copy above, which has an empty material and
    // false.
    commands_.push_back(command::Copy{source, destination, material, std::int16_t(pass), true});
}

void CommandList::take_temporary(Property name, const RenderTextureFormat& format,
                                 FilterMode filter) {
    // The size is read before the format is added, and so is the index it is about to get. The two
    // lines must keep this order.
    commands_.push_back(command::TakeTemporary{name.number(), int(formats_.size()), filter});
    formats_.push_back(format);
}

void CommandList::give_back_temporary(Property name) {
    commands_.push_back(command::GiveBackTemporary{name.number()});
}

void CommandList::set(Property property, const RenderTarget& texture) {
    commands_.push_back(command::SetGlobalTexture{property.number(), texture});
}

void CommandList::put(Property property, std::span<const Vector4> rows) {
    // Each call takes a slot of its own, even for a property set before, so a draw recorded
    // between two settings still has the first value ahead of it.
    if (value_count_ == values_.size()) values_.emplace_back();
    values_[value_count_].assign(rows);
    commands_.push_back(command::SetGlobal{property.number(), int(value_count_++)});
}

void CommandList::set_keyword(Keyword keyword, bool on) {
    commands_.push_back(command::SetKeyword{keyword.number(), on});
}

}  // namespace engine
