#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "tools/art/course/Flat.h"
#include "tools/art/solids/Mesher.h"

namespace Art {

// The meshes of courses: what is described alike is one mesh, and all of them are made at the same time.
class MeshStore {
public:
    using Pieces = std::vector<Engine::Mesh::Piece>;

    // These stay empty until Finish. `slack` is how far the surface may move for the sake of fewer triangles.
    std::shared_ptr<const Engine::Mesh> Get(const Slab& slab);
    std::shared_ptr<const Engine::Mesh> Get(const Shape& shape, float slack);
    std::shared_ptr<const Engine::Mesh> Get(const Flat& flat);
    // Several in one part.
    std::shared_ptr<const Engine::Mesh> Join(Pieces pieces);

    void Finish();

private:
    template <class Description>
    struct Entry {
        Description What;
        std::shared_ptr<Engine::Mesh> Mesh = std::make_shared<Engine::Mesh>();
        bool IsMade = false;
    };
    using Described = std::pair<std::vector<Skin>, float>;

    std::vector<Entry<Slab>> slabs_;
    std::vector<Entry<Described>> shapes_;
    std::vector<Entry<Flat>> flats_;
    std::vector<Entry<Pieces>> joined_;
};

}  // namespace Art
