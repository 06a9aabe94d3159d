/*
 * Puts meshes from the store onto game objects in two ways. What moves with an object gets a
 * renderer at once through Show, or a particle system through ShowTurning. What stands still is
 * only gathered by Fix, sorted by how it is drawn, and appears when JoinFixed makes one mesh of
 * each sort. Show and Fix stamp the number last given to SetThing, so that call has to come before
 * the shapes it is meant for.
 */
#include "tools/art/course/Props.h"

#include <algorithm>

#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/Scenes.h"

namespace Art {

namespace {

namespace Space = Engine::Space;

// Whether the shader needs only the colours of the vertices to paint the shape.
bool IsPlain(const Shape& shape) {
    // One patterned skin is enough to make the whole shape patterned, since a shape is a single
    // mesh.
    return std::ranges::all_of(shape.Skins, [](const Skin& skin) {
        return skin.Coat.Look == Look::Plain || skin.Coat.Look == Look::Cloud;
    });
}

}  // namespace

Props::Props(const Palette& palette, MeshStore& meshes) : palette_(palette), meshes_(meshes) {
    material_->SetName("Course");
}

Engine::MeshRenderer& Props::Show(GameObject& object, std::shared_ptr<const Engine::Mesh> mesh,
                                  const Stand& at, Shadow shadow) {
    // The object carries the renderer itself only when nothing is to be shifted, turned or scaled
    // and it has none yet. Otherwise a child does, so the object's own transform stays as it is
    // and a second Show adds to the first.
    const bool isOwn = at.Position == Vector3() && at.Degrees == Vector3() && at.Scale == 1 &&
                       !object.GetComponent<Engine::MeshRenderer>();
    GameObject& place = isOwn ? object : *object.Home().Create("part", object);
    if (!isOwn) place.Transform().SetLocal(at.Position, Space::Euler(at.Degrees), Vector3(at.Scale));
    const auto renderer = place.AddComponent<Engine::MeshRenderer>();
    renderer->Mesh = std::move(mesh);
    renderer->SetMaterials({material_});
    renderer->CastsShadow = shadow == Shadow::Falls;
    renderer->Thing = thing_;
    return *renderer;
}

void Props::Show(GameObject& object, const Slab& slab, const Stand& at, Shadow shadow) {
    Show(object, meshes_.Get(slab), at, shadow).Values = Vector4(slab.Half, slab.Edge);
}

void Props::Show(GameObject& object, const Shape& shape, const Stand& at, Shadow shadow, float slack) {
    Engine::MeshRenderer& renderer = Show(object, meshes_.Get(shape, slack), at, shadow);
    // A ball is painted like a slab that is nothing but edge.
    const Skin& first = shape.Skins.front();
    // Only the first solid of the first skin decides, so a shape has to begin with a ball to be
    // painted as one.
    if (const Ball* const ball = std::get_if<Ball>(&first.Solids.front().Form))
        renderer.Values = Vector4(ball->Radii, ball->Radii.X);
}

void Props::Show(GameObject& object, const Flat& flat, const Stand& at) {
    Show(object, meshes_.Get(flat), at, Shadow::None);
}

void Props::ShowTurning(GameObject& object, const Shape& shape, const Stand& at, float degreesPerSecond,
                        float slack) {
    GameObject& place = *object.Home().Create("turning", object);
    place.Transform().SetLocal(at.Position, Space::Euler(at.Degrees), Vector3(at.Scale));
    // The shape is the one particle of a system, and never goes.
    constexpr float always = 1e9f;
    const auto system = place.AddComponent<Engine::ParticleSystem>();
    system->Mesh = meshes_.Get(shape, slack);
    system->SetMaterials({material_});
    system->CastsShadow = system->ReceivesShadow = false;
    system->Lifetime = {always, always};
    system->Bursts = {{0, 1}};
    system->Limit = 1;
    system->Spin = {degreesPerSecond, degreesPerSecond};
}

void Props::Fix(const Flat& flat, const Stand& at) {
    Fix(meshes_.Get(flat), at, Marks);
}

void Props::Fix(const Slab& slab, const Stand& at, Shadow shadow) {
    // The shadow is asked for first: piles without one become marks, and JoinFixed then leaves
    // their origin at 0.
    Fix(meshes_.Get(slab), at,
        shadow == Shadow::None          ? Marks
        : slab.Coat.Look == Look::Piles ? Piles
        : slab.Coat.Look == Look::Plain ? Plain
                                        : Patterned);
}

void Props::Fix(const Shape& shape, const Stand& at, Shadow shadow, float slack) {
    Fix(meshes_.Get(shape, slack), at, shadow == Shadow::None ? Marks : IsPlain(shape) ? Plain : Patterned);
}

void Props::Fix(std::shared_ptr<const Engine::Mesh> mesh, const Stand& at, Kind kind) {
    fixed_[kind].push_back({.Source = std::move(mesh),
                            .Place = Space::Place(at.Position, Space::Euler(at.Degrees), Vector3(at.Scale)),
                            .Thing = thing_});
}

void Props::JoinFixed(GameObject& root, float waterLevel) {
    // In the order of Kind, whose values index both this and fixed_.
    constexpr std::array names = {"Solid", "Painted", "Piles", "Marks"};
    for (std::size_t kind = 0; kind < KindCount; ++kind) {
        if (fixed_[kind].empty()) continue;
        GameObject& object = *root.Home().Create(names[kind], root);
        // Piles get their origin at the water level, and their pieces shift the other way by as
        // much, so nothing moves. With water at -3, a piece at -5 lies at -2 in the mesh, and the
        // object brings it back to -5.
        const Stand at{{0, kind == Piles ? waterLevel : 0, 0}};
        for (Engine::Mesh::Piece& piece : fixed_[kind])
            piece.Place = piece.Place * Engine::Matrix::CreateTranslation(-at.Position);
        object.Transform().SetLocalPosition(at.Position);
        Engine::MeshRenderer& renderer = Show(object, meshes_.Join(std::move(fixed_[kind])), {},
                                              kind == Marks ? Shadow::None : Shadow::Falls);
        if (kind == Piles) renderer.Values = {0, 4, 0, 0};
        // The list was moved from, so it is emptied explicitly; a later JoinFixed then adds only
        // what was fixed since.
        fixed_[kind].clear();
    }
}

}  // namespace Art
