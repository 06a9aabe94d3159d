#pragma once

#include <array>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "tools/art/Palette.h"
#include "tools/art/figures/Skeleton.h"
#include "tools/art/solids/Shape.h"

namespace Art {

// How fine the triangles are. The names of assets begin with it: "h_GoHoodie" is seen from near, "l_GoHoodie"
// in a battle, and "f_GoHoodie" there from far away. Icons are drawn only once, so they need not have few.
enum class Detail { High, Low, Far, Icon };
std::string AssetName(std::string_view name, Detail detail);

// All that figures wear, from art/figures. README.md there tells how the sources are written.
class Wardrobe {
public:
    // The last slot is for whole outfits. They bring bones of their own, and only a head, glasses and ears
    // can be worn with them.
    static constexpr std::array<std::string_view, 7> Slots = {"Hair", "Head",  "Glass",   "Ear",
                                                              "Body", "Lower", "Skeleton"};
    // The most triangles that a part of each slot has in a battle. All that is worn together has 10,000 at
    // most.
    static constexpr std::array<int, 7> BattleTriangles = {2300, 1100, 700, 700, 2200, 2000, 7500};
    struct Part {
        std::string Name;
        std::string Slot;
        Art::Shape Shape{0};
        // What the part lies on, as hair and hoods lie on a head. The edge between both is sharp.
        Art::Shape Below{0};
        // For heads: what the face adds to the values of the bone "face". These are how far the eyes and the
        // mouth are open, how far the brows are up, and how much larger the eyes are.
        Engine::Vector4 Face;
    };
    // Parts that somebody wears together.
    struct Outfit {
        std::string Name;
        std::vector<const Part*> Parts;
    };

    // Reads the whole folder. Raises FormatException with file and line for a mistake in it.
    Wardrobe(const std::filesystem::path& folder, const Palette& palette);
    Wardrobe(const Wardrobe&) = delete;

    const Art::Skeleton& Skeleton() const noexcept { return skeleton_; }
    const std::vector<Part>& Parts() const noexcept { return parts_; }
    const std::vector<Outfit>& Outfits() const noexcept { return outfits_; }

    // The mesh has the bones and bind poses of the whole skeleton. Any thread may call it.
    std::shared_ptr<Engine::Mesh> MakeMesh(const Part& part, Detail detail) const;

private:
    void ReadOutfits(const std::filesystem::path& file);

    Art::Skeleton skeleton_;
    std::vector<Part> parts_;
    std::vector<Outfit> outfits_;
};

}  // namespace Art
