#pragma once

#include <optional>
#include <string>

#include "tools/art/figures/Skeleton.h"
#include "tools/art/solids/Shape.h"

namespace Art {

// Where parts meet: at the neck and at the waist. Those above and below end in the same ring of points, which
// follow both with equal weights. So no pose opens a gap between them, whoever wears what.
class Rims {
public:
    explicit Rims(const Skeleton& skeleton) : skeleton_(skeleton) {}

    // What is wrong with a part for that slot, if it does not reach one of its rims or is too wide there.
    std::optional<std::string> FindMistake(const Shape& shape, std::string_view slot) const;

    // How many triangles Add brings.
    static std::size_t TrianglesFor(std::string_view slot);
    // Leads the mesh of the part from its inside to its rims.
    void Add(Engine::Mesh& mesh, const Shape& shape, std::string_view slot) const;

private:
    const Skeleton& skeleton_;
};

}  // namespace Art
