/*
 * Loads the skeleton, the parts and the outfits of a folder, and builds the mesh of a part in one
 * of four grades of detail. The order of loading matters: parts name bones, and outfits name
 * parts. Outfits point into the list of parts, so that list must not change once they are read.
 * MakeMesh changes nothing in the wardrobe and works on a copy of the part's shape.
 */
#include "tools/art/figures/Wardrobe.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "tools/art/SourceFile.h"
#include "tools/art/figures/PartReader.h"
#include "tools/art/figures/Rims.h"
#include "tools/art/solids/Mesher.h"

namespace Art {

std::string AssetName(std::string_view name, Detail detail) {
    // In the order of Detail, whose value is the index.
    constexpr std::array<std::string_view, 4> beginnings = {"h_", "l_", "f_", "i_"};
    return std::string(beginnings[static_cast<std::size_t>(detail)]).append(name);
}

Wardrobe::Wardrobe(const std::filesystem::path& folder, const Palette& palette)
    : skeleton_(folder / "skeleton.txt") {
    PartReader reader(skeleton_, palette);
    // Every file is added before Read, so parts can use blocks from each other's files.
    for (const std::filesystem::path& file : SourcesIn(folder / "parts")) reader.Add(file);
    parts_ = reader.Read();
    ReadOutfits(folder / "outfits.txt");
}

void Wardrobe::ReadOutfits(const std::filesystem::path& file) {
    for (const Varnis::TextNode& line : ReadSource(file)) {
        Words words(line.Value, {file.string(), line.Line});
        Outfit& outfit = outfits_.emplace_back(Outfit{line.Name, {}});
        while (!words.IsAtEnd()) {
            const std::string_view name = words.Next("a part");
            const auto part = std::ranges::find(parts_, name, &Part::Name);
            if (part == parts_.end()) Refuse(words.Where(), "nobody can wear \"" + std::string(name) + "\"");
            // An outfit has at most one part for each slot, so the same part named twice is
            // refused as well.
            if (std::ranges::find(outfit.Parts, part->Slot, &Part::Slot) != outfit.Parts.end())
                Refuse(words.Where(), "two parts are for the slot " + part->Slot);
            outfit.Parts.push_back(&*part);
        }
    }
}

std::shared_ptr<Engine::Mesh> Wardrobe::MakeMesh(const Part& part, Detail detail) const {
    struct Fineness {
        float Cell;  // times the size of the part's own cells
        float Slack;
        float Share;  // of BattleTriangles
    };
    // In the order of Detail: High, Low, Far, Icon.
    constexpr std::array<Fineness, 4> all = {
        Fineness{0.8f, 0.0014f, 3.3f}, {1, 0.004f, 1}, {1.5f, 0.02f, 0.35f}, {1.3f, 0, 0.7f}};
    const auto [cell, slack, share] = all[static_cast<std::size_t>(detail)];
    Shape shape = part.Shape;
    for (Skin& skin : shape.Skins) skin.Cell *= cell;
    // Slots and BattleTriangles are parallel, so the index of the slot finds its limit.
    const std::size_t slot = std::ranges::find(Slots, part.Slot) - Slots.begin();
    const float limit = share * static_cast<float>(BattleTriangles[slot]);
    // The rims are added afterwards, so their triangles are taken off the limit first. A head in a
    // battle has one rim of 24 triangles, which leaves 1100 - 24 = 1076 for the rest.
    const std::shared_ptr<Engine::Mesh> mesh = Art::MakeMesh(
        shape, slack, &part.Below, static_cast<std::size_t>(limit) - Rims::TrianglesFor(part.Slot));
    Rims(skeleton_).Add(*mesh, part.Shape, part.Slot);
    // Three indices make a triangle. The count includes the rims, and the other grades are not
    // held to their limit here.
    if (detail == Detail::Low && mesh->Triangles.size() / 3 > static_cast<std::size_t>(limit))
        throw Varnis::FormatException(part.Name + " has too many triangles for a battle");
    mesh->SetName(AssetName(part.Name, detail));
    mesh->BindPoses = skeleton_.BindPoses();
    for (Engine::Vertex& vertex : mesh->Vertices) {
        // Vertices of the rims never have this look, since Rims::Add replaces it with the plain
        // one.
        if (vertex.Accent.A != static_cast<std::uint8_t>(Engine::Look::Face)) continue;
        // The fourth place for a bone carries the index of the face bone, and the two texture
        // coordinates carry the part's own four face values. This leaves at most three places for
        // bones that move such a vertex.
        vertex.Bones[3] = *skeleton_.Find(Skeleton::Face);
        vertex.Texture = {part.Face.X, part.Face.Y};
        vertex.Texture2 = {part.Face.Z, part.Face.W};
    }
    return mesh;
}

}  // namespace Art
