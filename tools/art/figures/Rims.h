#pragma once

#include <optional>
#include <string>

#include "tools/art/figures/Skeleton.h"
#include "tools/art/solids/Shape.h"

namespace Art {

// The rims where parts meet, at the neck and at the waist. The parts above and below end in the same ring of
// points, which follow the bones of both with equal weights. So no pose opens a gap between any two parts.
class Rims {
public:
    explicit Rims(const Skeleton& skeleton) : skeleton_(skeleton) {}

    // The mistake of a part for that slot that does not reach one of its rims. Null when there is none.
    std::optional<std::string> FindMistake(const Shape& shape, std::string_view slot) const;

    // The number of triangles that Add brings.
    static std::size_t TrianglesFor(std::string_view slot);
    // Adds the rims of the slot to the mesh of a part.
    void Add(Engine::Mesh& mesh, const Shape& shape, std::string_view slot) const;

private:
    const Skeleton& skeleton_;
};

}  // namespace Art
