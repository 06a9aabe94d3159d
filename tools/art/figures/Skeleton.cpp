/*
 * Reads the tree of bones into a flat list, in which a bone's index is its number in meshes and
 * poses. Parents are added before their children, so one pass in order can build on finished
 * parents. Names are unique, which lets Find return the first match.
 */
#include "tools/art/figures/Skeleton.h"

#include <algorithm>

#include "tools/art/SourceFile.h"

namespace Art {

Skeleton::Skeleton(const std::filesystem::path& file) {
    // A lambda cannot name itself, so it is passed to itself as `self` to go down the tree.
    const auto add = [&](const auto& self, const Varnis::TextNode& node,
                         std::optional<std::uint8_t> parent) -> void {
        Words words(node.Value, {file.string(), node.Line});
        if (Find(node.Name)) Refuse(words.Where(), "there are two bones \"" + node.Name + "\"");
        // Indices have 8 bits. With at most 255 bones they run from 0 to 254.
        if (bones_.size() == 255) Refuse(words.Where(), "there are too many bones");
        const Vector3 place = words.NextVector("the place of the bone");
        words.End();
        // Joints add up along the tree: a parent's joint at height 1 and a place of 0.25 above it
        // give 1.25. The value is copied, as push_back may move the bones.
        const Vector3 from = parent ? bones_[*parent].Joint : Vector3();
        const auto index = static_cast<std::uint8_t>(bones_.size());
        bones_.push_back({node.Name, parent, place, from + place});
        for (const Varnis::TextNode& child : node.Parts) self(self, child, index);
    };
    for (const Varnis::TextNode& node : ReadSource(file)) add(add, node, {});
    // Wardrobe::MakeMesh uses the index of this bone without a check.
    if (!Find(Face)) Refuse({file.string(), 1}, "there is no bone \"" + std::string(Face) + "\"");
}

std::optional<std::uint8_t> Skeleton::Find(std::string_view name) const {
    const auto found = std::ranges::find(bones_, name, &Bone::Name);
    if (found == bones_.end()) return {};
    return static_cast<std::uint8_t>(found - bones_.begin());
}

std::vector<Matrix> Skeleton::BindPoses() const {
    std::vector<Matrix> poses;
    // Bones have no turn at rest, so moving the joint to the origin is enough.
    for (const Bone& bone : bones_) poses.push_back(Matrix::CreateTranslation(-bone.Joint));
    return poses;
}

std::string OtherSide(std::string_view bone) {
    std::string other(bone);
    if (other.ends_with('L'))
        other.back() = 'R';
    else if (other.ends_with('R'))
        other.back() = 'L';
    // Names with another ending come back unchanged, as for bones in the middle.
    return other;
}

}  // namespace Art
