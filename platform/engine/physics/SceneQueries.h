#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Layers.h"

namespace Engine {

class Scenes;
struct Solid;

// What stands where, for tools that ask a lot: the surfaces of a scene as they are when this is made. Later
// moves do not show, and nothing here may outlive its objects.
//
//     const Engine::SceneQueries scene(scenes, Engine::Layers::All);
//     for (const Engine::SceneQueries::Hit& hit : scene.CastRay({x, 100, z}, -Engine::Space::Up))
//         highest = std::max(highest, hit.Place.Y);
//
// All colliders count, except triggers, and so does the mesh of an object with a MeshCollider. Round
// colliders have flat sides, which lie a hundredth of their radius further in.
class SceneQueries {
public:
    // Only objects on these layers.
    SceneQueries(Scenes& scenes, std::uint32_t layers);

    // Whether rays and boxes that move also meet surfaces from behind.
    bool HitsBackFaces = false;

    struct Hit {
        GameObject* Object;
        Vector3 Place;
        // Where the texture of a mesh is hit; zero for colliders.
        Vector2 Texture;
    };

    // The first place of each collider that an endless ray meets, in no order.
    std::vector<Hit> CastRay(const Vector3& from, const Vector3& direction) const;
    // The same for a box that rises or falls without end and does not turn, with the place where it first
    // touches.
    enum class Way { Up, Down };
    std::vector<Hit> CastBox(const Vector3& from, const Vector3& half, Way way) const;
    // Whether there is anything in the box. Colliders and closed meshes are solid.
    bool IsFilled(const Varnis::Geometry::BoundingBox& box) const;

private:
    using BoundingBox = Varnis::Geometry::BoundingBox;
    struct Triangle {
        std::array<Vector3, 3> Corners;
        std::array<Vector2, 3> Texture;
        std::uint32_t Surface;
    };
    struct Surface {
        GameObject* Object;
        bool IsClosed;
    };
    // A box around some triangles. Those of a leaf follow each other; of another node, the first half belongs
    // to the next node, and the second one to the node `Second`.
    struct Node {
        BoundingBox Around;
        std::uint32_t First;
        std::uint32_t Count;
        std::uint32_t Second;
    };

    void Add(GameObject& object, std::vector<Triangle> triangles);
    void Sort(std::uint32_t first, std::uint32_t count);
    // Calls visit(triangle) for those in boxes that meets(box) accepts, until it answers true.
    template <class Meets, class Visit>
    bool Search(const Meets& meets, const Visit& visit) const;
    // Which surfaces a point lies in.
    bool IsInside(const Vector3& point) const;

    std::vector<Surface> surfaces_;
    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
};

}  // namespace Engine
