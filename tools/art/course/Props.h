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

// Metres. The widest round edge with which a slab still fills its collider: the corners miss it by 5 cm.
inline constexpr float TouchedEdge = 0.065f;

// Adds what one sees to the objects of a course.
class Props {
public:
    Props(const Palette& palette, MeshStore& meshes);

    Engine::Colour operator[](std::string_view colour) const { return palette_[colour]; }

    // Shows something that moves with an object. `at` is in the object's own space.
    void Show(GameObject& object, const Slab& slab, const Stand& at = {}, Shadow shadow = Shadow::Falls);
    void Show(GameObject& object, const Shape& shape, const Stand& at = {}, Shadow shadow = Shadow::Falls,
              float slack = 0.003f);

    void Show(GameObject& object, const Flat& flat, const Stand& at = {});
    // Shows something that always turns about its own Up. It casts no shadow.
    void ShowTurning(GameObject& object, const Shape& shape, const Stand& at, float degreesPerSecond,
                     float slack);

    // Everything that is shown from now on belongs to the thing with this number (Renderer::Thing). 0 is for
    // things by themselves.
    void SetThing(std::uint32_t number) { thing_ = number; }

    // Shows something that never moves, at a place in the world. JoinFixed joins all of it into a few meshes.
    void Fix(const Slab& slab, const Stand& at, Shadow shadow = Shadow::Falls);
    void Fix(const Shape& shape, const Stand& at, Shadow shadow = Shadow::Falls, float slack = 0.01f);
    void Fix(const Flat& flat, const Stand& at);
    // Adds all fixed things below `root`. `waterLevel` is the height up to which piles are wet.
    void JoinFixed(GameObject& root, float waterLevel);

    Engine::MeshRenderer& Show(GameObject& object, std::shared_ptr<const Engine::Mesh> mesh, const Stand& at,
                               Shadow shadow);

private:
    // Fixed things of one kind are drawn alike, and so become one mesh.
    enum Kind { Plain, Patterned, Piles, Marks, KindCount };
    void Fix(std::shared_ptr<const Engine::Mesh> mesh, const Stand& at, Kind kind);

    const Palette& palette_;
    MeshStore& meshes_;
    const std::shared_ptr<Engine::Material> material_ = std::make_shared<Engine::Material>();
    std::array<MeshStore::Pieces, KindCount> fixed_;
    std::uint32_t thing_ = 0;
};

}  // namespace Art
