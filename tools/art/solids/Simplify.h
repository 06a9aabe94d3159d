#pragma once

#include "platform/engine/assets/Mesh.h"

namespace Art {

// Takes vertices out of a mesh for as long as its surface moves by less than `slack`, in metres. Those that
// stay are not changed, so edges, round ends and joints keep theirs and flat sides have few.
void Simplify(Engine::Mesh& mesh, float slack);

}  // namespace Art
