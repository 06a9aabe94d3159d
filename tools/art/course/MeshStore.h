#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "tools/art/course/Flat.h"
#include "tools/art/solids/Mesher.h"

namespace Art {

// The meshes of courses. Equal descriptions share one mesh. Finish makes all meshes, several at a time.
class MeshStore {
public:
    using Pieces = std::vector<Engine::Mesh::Piece>;

    // The meshes stay empty until Finish. `slack` is how many metres triangles may miss the surface, to be
    // fewer.
    std::shared_ptr<const Engine::Mesh> Get(const Slab& slab);
    std::shared_ptr<const Engine::Mesh> Get(const Shape& shape, float slack);
    std::shared_ptr<const Engine::Mesh> Get(const Flat& flat);
    // Joins several meshes into one.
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
