#pragma once

#include <vector>

#include "platform/engine/assets/Mesh.h"

namespace Art {

// Takes vertices out of a mesh for as long as its surface moves by less than `slack`, in metres. Vertices
// that stay are not changed, so edges, round ends and joints keep theirs and flat sides have few. `isSeam`
// marks the vertices on lines that must stay where they are, too.
void Simplify(Engine::Mesh& mesh, float slack, const std::vector<bool>& isSeam);

}  // namespace Art
