#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "base/geometry/Plane.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Renderers.h"

namespace Fight {

// Keeps a runner in sight: a thing that comes between him and the camera fades as a whole, and comes back
// when it has been out of the way for a moment. The ground on which he stands stays.
//
//     clearSight.Update(camera, &*runner, seconds);  // once in each frame, when both are where they are seen
//
// It looks a little ahead, so that moving things have faded before they are in the way.
class ClearSight {
public:
    ClearSight() = default;
    ~ClearSight();
    ClearSight(const ClearSight&) = delete;
    ClearSight& operator=(const ClearSight&) = delete;

    // `runner` is null for nobody. Other runners within `room` metres of him are hidden.
    void Update(const Engine::Camera& camera, const Engine::GameObject* runner, float seconds,
                float room = 0);

private:
    using Vector3 = Engine::Vector3;
    using Matrix = Engine::Matrix;

    // All points in front of six planes.
    struct Space {
        std::array<Varnis::Geometry::Plane, 6> Planes;
        Engine::BoundingBox Around;
    };
    // Where the camera and the runner are.
    struct View {
        Vector3 Eye;
        Vector3 Runner;
    };
    // What fades as one: an object with all below it, or only what is below it and has the number `Thing`.
    struct Whole {
        Engine::Handle<Engine::GameObject> Object;
        std::uint32_t Thing = 0;
        bool IsAlone = false;  // without what is below it

        friend bool operator==(const Whole&, const Whole&) = default;
    };
    // A mesh, with a bounding box for each 16 triangles.
    struct Boxes {
        std::shared_ptr<const Engine::Mesh> Mesh;
        std::vector<Engine::BoundingBox> All;
    };
    // A runner or a part of a mesh that is near the runner in sight.
    struct Near {
        Engine::Renderer* Renderer;
        const Boxes* Mesh;  // null for runners
        Engine::Mesh::Part Part;
        std::uint32_t Thing;
        Engine::BoundingBox Bounds;
        Matrix Place;
        Matrix Last;  // where it was in the frame before
        bool Moves;   // or has moved since it is near
    };
    // The bounding boxes of the parts of a mesh that was joined from many things.
    struct Joined {
        Engine::Handle<Engine::MeshRenderer> Renderer;
        std::vector<Engine::BoundingBox> Parts;
    };
    // What has to fade, to which opacity, and in how many seconds.
    struct Obstruction {
        Whole What;
        float Least;
        float Time;
    };
    struct Veil {
        Whole What;
        std::vector<Engine::Handle<Engine::Renderer>> Renderers;
        float Opacity = 1;
        float Away = 0;  // seconds since it was in the way
    };

    static Varnis::Geometry::Plane BeforeHim(const View& view);
    static Space Between(const View& view, const View& now);
    static Space Below(const Vector3& runner);
    enum class Side { Any, Upper };
    static bool Reaches(const Near& near, const Matrix& place, const Space& space, Side side);
    static Whole WholeOf(const Near& near);

    void FindNear(const Engine::GameObject& camera, const Engine::GameObject& runner, const View& view);
    void Add(Engine::Renderer& renderer, const Boxes* mesh, const Engine::Mesh::Part& part,
             const Engine::BoundingBox& bounds);
    const std::vector<Engine::BoundingBox>& PartsOf(Engine::MeshRenderer& renderer);
    const Boxes& BoxesOf(const std::shared_ptr<const Engine::Mesh>& mesh);
    std::vector<Obstruction> FindInTheWay(const View& view, float seconds, float room) const;
    std::vector<const Near*> FindGrounds(const Vector3& runner) const;
    void Cover(const Whole& whole);
    static void ForEachOpacity(const Veil& veil, const std::function<void(float&)>& change);
    void Lift();

    std::vector<Near> near_;
    std::vector<Near> last_;
    std::vector<Joined> joined_;
    std::map<const Engine::Mesh*, Boxes> boxes_;
    std::vector<Veil> veils_;
    std::optional<View> lastView_;
};

}  // namespace Fight
