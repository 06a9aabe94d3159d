#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Layers.h"

namespace Engine {

class Scenes;
struct Solid;

// Finds what stands where, for tools that ask often. It uses the surfaces of the scenes as they are when the
// object is made: later moves do not show. It must not outlive the objects of the scenes.
//
//     const Engine::SceneQueries scene(scenes, Engine::Layers::All);
//     for (const Engine::SceneQueries::Hit& hit : scene.CastRay({x, 100, z}, -Engine::Space::Up))
//         highest = std::max(highest, hit.Place.Y);
//
// Includes all colliders except triggers, and the meshes of objects with a MeshCollider. Round colliders are
// made of flat sides, which lie up to a hundredth of the radius too far inside.
class SceneQueries {
public:
    // Includes only objects on these layers (see Layers::MaskOf).
    SceneQueries(Scenes& scenes, std::uint32_t layers);

    // Whether CastRay and CastBox also hit surfaces from behind.
    bool HitsBackFaces = false;

    struct Hit {
        GameObject* Object;
        Vector3 Place;
        // The texture coordinates at this place of a mesh; zero for colliders.
        Vector2 Texture;
    };

    // For each collider that an endless ray meets, the first place. The list is not sorted.
    std::vector<Hit> CastRay(const Vector3& from, const Vector3& direction) const;
    // The same for an upright box that moves up or down without end. The place is where the box touches
    // first.
    enum class Way { Up, Down };
    std::vector<Hit> CastBox(const Vector3& from, const Vector3& half, Way way) const;
    // Whether there is anything in the box. The inside of colliders and closed meshes is filled.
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
    // A box around some triangles. A leaf has its triangles side by side, from First on. In other nodes, the
    // next node in the list has the first half of them, and the node `Second` the other half.
    struct Node {
        BoundingBox Around;
        std::uint32_t First;
        std::uint32_t Count;
        std::uint32_t Second;
    };

    void Add(GameObject& object, std::vector<Triangle> triangles);
    void Sort(std::uint32_t first, std::uint32_t count);
    // Calls visit(triangle) for the triangles in all boxes for which meets(box) is true, until visit returns
    // true.
    template <class Meets, class Visit>
    bool Search(const Meets& meets, const Visit& visit) const;
    // Whether a point lies inside of any closed surface.
    bool IsInside(const Vector3& point) const;

    std::vector<Surface> surfaces_;
    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
};

}  // namespace Engine
