#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/scene/Space.h"

namespace Art {

using Engine::Matrix;
using Engine::Vector3;

// The bones of all figures, from art/figures/skeleton.txt.
class Skeleton {
public:
    struct Bone {
        std::string Name;
        std::optional<std::uint8_t> Parent;
        Vector3 Place;  // below its parent, at rest
        Vector3 Joint;  // in the figure, at rest
    };

    // Raises FormatException with file and line for a mistake in the file.
    explicit Skeleton(const std::filesystem::path& file);

    // Each bone comes after its parent.
    const std::vector<Bone>& Bones() const noexcept { return bones_; }
    std::optional<std::uint8_t> Find(std::string_view name) const;
    // From the space of the figure to that of each bone at rest.
    std::vector<Matrix> BindPoses() const;

    // The place of this bone holds other values: how far the eyes are open, the mouth is open and the brows
    // are up.
    static constexpr std::string_view Face = "face";

private:
    std::vector<Bone> bones_;
};

// The bone at the other side of the body: "L" at the end of a name becomes "R", and the reverse.
std::string OtherSide(std::string_view bone);

}  // namespace Art
