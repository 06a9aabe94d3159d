/*
 * Hands out meshes before they have any content and fills them all later, in Finish. Equal slabs,
 * shapes and flats share one mesh, while each join gets its own. Holders keep the same pointer
 * throughout, but must not read a mesh before Finish has run.
 */
#include "tools/art/course/MeshStore.h"

#include <algorithm>

#include "framework/core/threading/ForEachAtOnce.h"

namespace Art {

namespace {

using Engine::Mesh;

template <class Entries, class Description>
std::shared_ptr<Mesh> FindOrAdd(Entries& entries, const Description& what) {
    const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return entry.What == what; });
    return found != entries.end() ? found->Mesh : entries.emplace_back(what).Mesh;
}

// Others hold `mesh` already, so it takes over what `made` consists of.
void Fill(Mesh& mesh, Mesh& made) {
    mesh.Vertices = std::move(made.Vertices);
    mesh.Triangles = std::move(made.Triangles);
    mesh.Parts = std::move(made.Parts);
    mesh.Bounds = made.Bounds;
}

template <class Entries, class Make>
void MakeAll(Entries& entries, const Make& make) {
    Varnis::ForEachAtOnce(entries, [&](auto& entry) {
        // The flag lets Finish run again after more was added: entries made before are left alone,
        // as others may be using them.
        if (!std::exchange(entry.IsMade, true)) Fill(*entry.Mesh, *make(entry.What));
    });
}

}  // namespace

std::shared_ptr<const Mesh> MeshStore::Get(const Slab& slab) {
    return FindOrAdd(slabs_, slab);
}

std::shared_ptr<const Mesh> MeshStore::Get(const Shape& shape, float slack) {
    // The slack is part of the key, so one shape asked for with two slacks gets two meshes.
    return FindOrAdd(shapes_, Described(shape.Skins, slack));
}

std::shared_ptr<const Mesh> MeshStore::Get(const Flat& flat) {
    return FindOrAdd(flats_, flat);
}

std::shared_ptr<const Mesh> MeshStore::Join(Pieces pieces) {
    return joined_.emplace_back(std::move(pieces)).Mesh;
}

void MeshStore::Finish() {
    MakeAll(slabs_, [](const Slab& slab) { return MakeMesh(slab); });
    MakeAll(shapes_, [](const Described& what) {
        Shape shape(0);
        shape.Skins = what.first;
        return MakeMesh(shape, what.second);
    });
    MakeAll(flats_, [](const Flat& flat) { return flat.MakeMesh(); });
    // Joins come last because they read the meshes of their pieces, which would still be empty
    // before the steps above.
    MakeAll(joined_, [](const Pieces& pieces) {
        return Mesh::Join(pieces, Mesh::Joined::ThingByThing, Mesh::Places::Applied);
    });
}

}  // namespace Art
