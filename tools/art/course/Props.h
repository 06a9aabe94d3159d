#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/Renderers.h"
#include "tools/art/Palette.h"
#include "tools/art/course/MeshStore.h"

namespace Art {

using Engine::GameObject;
using Engine::Look;
using Engine::Vector4;

// Where something stands.
struct Stand {
    Vector3 Position{};
    Vector3 Degrees{};
    float Scale = 1;
};

enum class Shadow { Falls, None };

// The widest round edge with which a slab still fills its collider: its corners are 5 cm away.
inline constexpr float TouchedEdge = 0.065f;

// Puts what is drawn into one course.
class Props {
public:
    Props(const Palette& palette, MeshStore& meshes);

    Engine::Colour operator[](std::string_view colour) const { return palette_[colour]; }

    // Shows something that goes with an object, in the object's own space.
    void Show(GameObject& object, const Slab& slab, const Stand& at = {}, Shadow shadow = Shadow::Falls);
    void Show(GameObject& object, const Shape& shape, const Stand& at = {}, Shadow shadow = Shadow::Falls,
              float slack = 0.003f);

    void Show(GameObject& object, const Flat& flat, const Stand& at = {});
    // What turns about its own Up for as long as one looks, and throws no shadow.
    void ShowTurning(GameObject& object, const Shape& shape, const Stand& at, float degreesPerSecond,
                     float slack);

    // What comes from now on is a part of the thing with that number; 0 for things of their own.
    void SetThing(std::uint32_t number) { thing_ = number; }

    // Shows something that never moves, at a place in the world. All of it is joined into a few meshes.
    void Fix(const Slab& slab, const Stand& at, Shadow shadow = Shadow::Falls);
    void Fix(const Shape& shape, const Stand& at, Shadow shadow = Shadow::Falls, float slack = 0.01f);
    void Fix(const Flat& flat, const Stand& at);
    // Adds it below `root`. `waterLevel` is where piles get wet.
    void JoinFixed(GameObject& root, float waterLevel);

    Engine::MeshRenderer& Show(GameObject& object, std::shared_ptr<const Engine::Mesh> mesh, const Stand& at,
                               Shadow shadow);

private:
    // What is drawn alike, and so can be one mesh.
    enum Kind { Plain, Patterned, Piles, Marks, KindCount };
    void Fix(std::shared_ptr<const Engine::Mesh> mesh, const Stand& at, Kind kind);

    const Palette& palette_;
    MeshStore& meshes_;
    const std::shared_ptr<Engine::Material> material_ = std::make_shared<Engine::Material>();
    std::array<MeshStore::Pieces, KindCount> fixed_;
    std::uint32_t thing_ = 0;
};

}  // namespace Art
