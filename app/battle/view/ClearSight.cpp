#include "app/battle/view/ClearSight.h"

#include <algorithm>
#include <cmath>

#include "app/battle/view/EntityView.h"
#include "platform/engine/scene/Scenes.h"

namespace Fight {

using Engine::BoundingBox;
using Engine::GameObject;
using Engine::Mesh;
using Engine::MeshRenderer;
using Varnis::Geometry::Plane;

namespace {

using Engine::Matrix;
using Engine::Vector3;
using Engine::Space::Up;

// Metres between camera and runner. From farther away the camera does not look at him.
constexpr float Farthest = 45;
// The part of the runner that has to be seen, in metres: the height of its middle above his feet, half its
// width and half its height.
constexpr float Middle = 1.15f, HalfWidth = 0.5f, HalfHeight = 0.75f;
// Metres around the runner's middle in which nothing else can be.
constexpr float Body = 0.45f;

// What moves can hit him, so he has to see it.
constexpr float Faint = 0.2f, FaintMover = 0.35f;
// Seconds: to fade; to fade when something is in the way already; to wait once it is out of the way; to come
// back.
constexpr float FadeTime = 0.2f, ShortFadeTime = 0.08f, RestTime = 0.4f, ReturnTime = 0.4f;

BoundingBox Around(std::span<const Vector3> points) {
    BoundingBox box(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const Vector3& point : points) box = {Vector3::Min(box.Min, point), Vector3::Max(box.Max, point)};
    return box;
}

// The plane through `a`, `b` and `c`, with `inside` in front of it.
Plane Through(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& inside) {
    const Plane plane(a, b, c);
    return plane.DotCoordinate(inside) < 0 ? Plane(-plane.Normal, -plane.D) : plane;
}

// The same plane in the local space of an object that stands at `place`.
Plane Before(const Plane& plane, const Matrix& place) {
    const Vector3& normal = plane.Normal;
    return {{Vector3::Dot(place.Right(), normal), Vector3::Dot(place.Up(), normal),
             Vector3::Dot(place.Backward(), normal)},
            plane.DotCoordinate(place.Translation())};
}

// Whether any part of the triangle is in front of all planes.
bool Reaches(const std::array<Vector3, 3>& triangle, std::span<const Plane> planes) {
    // Most triangles lie behind one of the planes.
    for (const Plane& plane : planes)
        if (std::ranges::all_of(triangle, [&](const Vector3& at) { return plane.DotCoordinate(at) < 0; }))
            return false;
    std::array<Vector3, 12> corners, kept;
    std::size_t count = triangle.size();
    std::ranges::copy(triangle, corners.begin());
    for (const Plane& plane : planes) {
        std::size_t left = 0;
        for (std::size_t i = 0; i < count; ++i) {
            const Vector3 &from = corners[i], &to = corners[i + 1 < count ? i + 1 : 0];
            const float a = plane.DotCoordinate(from), b = plane.DotCoordinate(to);
            if (a >= 0) kept[left++] = from;
            if ((a >= 0) != (b >= 0)) kept[left++] = Vector3::Lerp(from, to, a / (a - b));
        }
        if (left == 0) return false;
        std::swap(corners, kept);
        count = left;
    }
    return true;
}

// Each 16 triangles of a mesh have a bounding box.
constexpr std::uint32_t BoxIndices = 3 * 16;

bool IsBehind(const BoundingBox& box, std::span<const Plane> planes) {
    return std::ranges::any_of(planes, [&](const Plane& plane) {
        const Vector3& normal = plane.Normal;
        return plane.DotCoordinate({normal.X > 0 ? box.Max.X : box.Min.X,
                                    normal.Y > 0 ? box.Max.Y : box.Min.Y,
                                    normal.Z > 0 ? box.Max.Z : box.Min.Z}) < 0;
    });
}

// Where something gets that repeats its last step `times` times.
template <class T>
T GoesOn(const T& last, const T& now, float times) {
    return now + (now - last) * times;
}

}  // namespace

ClearSight::~ClearSight() {
    Lift();
}

// ---- Spaces

// All that is nearer to the eye than the runner.
Plane ClearSight::BeforeHim(const View& view) {
    const Vector3 way = view.Runner + Up * Middle - view.Eye;
    const float distance = std::max(way.Length(), 0.01f);
    const Vector3 ahead = way / distance;
    return {-ahead, Vector3::Dot(ahead, view.Eye) + distance - Body};
}

// The pyramid from the eye to the runner, in a `view` that may be ahead of time. It ends at the runner as he
// is `now`, since he does not get through what is in front of him.
ClearSight::Space ClearSight::Between(const View& view, const View& now) {
    const Vector3 middle = view.Runner + Up * Middle, way = middle - view.Eye;
    const Vector3 right = Vector3::Normalize(Vector3::Cross(Up, way)) * HalfWidth;
    const Vector3 top = Vector3::Normalize(Vector3::Cross(way, right)) * HalfHeight;
    const std::array<Vector3, 5> points = {view.Eye, middle - right - top, middle + right - top,
                                           middle + right + top, middle - right + top};
    const auto side = [&](std::size_t a, std::size_t b) {
        return Through(view.Eye, points[a], points[b], middle);
    };
    return {{side(1, 2), side(2, 3), side(3, 4), side(4, 1), BeforeHim(view), BeforeHim(now)},
            Around(points)};
}

// The space below the runner in which his ground is, also while he jumps. Triangles in it that face up carry
// him.
ClearSight::Space ClearSight::Below(const Vector3& runner) {
    constexpr float wide = 0.3f, above = 0.3f, deep = 4;
    const Vector3 low = runner - Vector3(wide, deep, wide), high = runner + Vector3(wide, above, wide);
    return {{Plane(1, 0, 0, -low.X), Plane(-1, 0, 0, high.X), Plane(0, 1, 0, -low.Y), Plane(0, -1, 0, high.Y),
             Plane(0, 0, 1, -low.Z), Plane(0, 0, -1, high.Z)},
            {low, high}};
}

bool ClearSight::Reaches(const Near& near, const Matrix& place, const Space& space, Side side) {
    if (!near.Mesh) {
        constexpr float radius = 0.55f;
        return std::ranges::any_of(std::array{0.4f, 0.9f, 1.4f}, [&](float height) {
            const Vector3 ball = place.Translation() + Up * height;
            return std::ranges::all_of(
                space.Planes, [&](const Plane& plane) { return plane.DotCoordinate(ball) > -radius; });
        });
    }
    std::array<Plane, 6> planes;
    std::ranges::transform(space.Planes, planes.begin(),
                           [&](const Plane& plane) { return Before(plane, place); });
    const Mesh& mesh = *near.Mesh->Mesh;
    constexpr float flattest = 0.5f;
    const Vector3 up(place.Right().Y, place.Up().Y, place.Backward().Y);
    const std::uint32_t end = near.Part.Start + near.Part.Count;
    for (std::uint32_t i = near.Part.Start; i < end;) {
        const std::uint32_t box = i / BoxIndices, boxEnd = std::min((box + 1) * BoxIndices, end);
        if (IsBehind(near.Mesh->All[box], planes)) i = boxEnd;
        for (; i < boxEnd; i += 3) {
            const auto corner = [&](std::uint32_t which) -> const Engine::Vertex& {
                return mesh.Vertices[mesh.Triangles[i + which]];
            };
            if (side == Side::Upper && Vector3::Dot(corner(0).Normal, up) < flattest) continue;
            if (Fight::Reaches({corner(0).Place, corner(1).Place, corner(2).Place}, planes)) return true;
        }
    }
    return false;
}

// ---- What is near

const std::vector<BoundingBox>& ClearSight::PartsOf(MeshRenderer& renderer) {
    std::erase_if(joined_, [](const Joined& joined) { return !joined.Renderer; });
    for (const Joined& joined : joined_)
        if (joined.Renderer.Get() == &renderer) return joined.Parts;
    Joined& joined = joined_.emplace_back(Joined{renderer, {}});
    for (const Mesh::Part& part : renderer.Mesh->Parts)
        joined.Parts.push_back(
            Engine::Renderer::Around(renderer.Mesh->BoundsOf(part), renderer.Object().Transform().ToWorld()));
    return joined.Parts;
}

const ClearSight::Boxes& ClearSight::BoxesOf(const std::shared_ptr<const Mesh>& mesh) {
    Boxes& boxes = boxes_[mesh.get()];
    if (boxes.Mesh) return boxes;
    boxes.Mesh = mesh;
    const auto count = static_cast<std::uint32_t>(mesh->Triangles.size());
    for (std::uint32_t i = 0; i < count; i += BoxIndices)
        boxes.All.push_back(mesh->BoundsOf({i, std::min(BoxIndices, count - i)}));
    return boxes;
}

void ClearSight::Add(Engine::Renderer& renderer, const Boxes* mesh, const Mesh::Part& part,
                     const BoundingBox& bounds) {
    const Matrix& place = renderer.Object().Transform().ToWorld();
    const auto last = std::ranges::find(last_, &renderer, &Near::Renderer);
    const bool isKnown = last != last_.end();
    // With a cut of the camera, things can be put elsewhere that stand.
    const bool hasMoved = lastView_ && isKnown && last->Place != place;
    near_.push_back({&renderer, mesh, part, renderer.Thing != 0 ? renderer.Thing : part.Thing, bounds, place,
                     isKnown ? last->Place : place, hasMoved || (isKnown && last->Moves)});
}

void ClearSight::FindNear(const GameObject& camera, const GameObject& runner, const View& view) {
    std::swap(near_, last_);
    near_.clear();
    // Metres that things can move in the time for which this looks ahead.
    constexpr float reach = 3;
    BoundingBox box = Between(view, view).Around;
    box = {box.Min - Vector3(reach, 2 * reach, reach), box.Max + Vector3(reach)};
    const auto isMeant = [&](const Engine::Renderer& renderer) {
        return renderer.IsOn() && renderer.Object().Studio() == camera.Studio() &&
               !renderer.SharedMaterials().empty() && !renderer.Object().Transform().IsBelow(runner);
    };
    for (Engine::Component* const component : camera.Home().FindComponents<MeshRenderer>()) {
        auto& renderer = static_cast<MeshRenderer&>(*component);
        if (!renderer.Mesh || renderer.Mesh->Parts.empty()) continue;
        const BoundingBox bounds = renderer.Bounds();
        if (!bounds.Intersects(box) || !isMeant(renderer) ||
            renderer.SharedMaterials().front()->Shader() != "World")
            continue;
        const Mesh& mesh = *renderer.Mesh;
        if (mesh.Parts.back().Thing == 0) {
            Add(renderer, &BoxesOf(renderer.Mesh), {0, static_cast<std::uint32_t>(mesh.Triangles.size())},
                bounds);
            continue;
        }
        const std::vector<BoundingBox>& parts = PartsOf(renderer);
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i].Intersects(box)) Add(renderer, &BoxesOf(renderer.Mesh), mesh.Parts[i], parts[i]);
    }
    for (Engine::Component* const component : camera.Home().FindComponents<Engine::FigureRenderer>())
        if (auto& renderer = static_cast<Engine::FigureRenderer&>(*component);
            box.Contains(renderer.Object().Transform().Position()) !=
                Varnis::Geometry::ContainmentType::Disjoint &&
            isMeant(renderer))
            Add(renderer, nullptr, {}, renderer.Bounds());
}

// ---- What is in the way

ClearSight::Whole ClearSight::WholeOf(const Near& near) {
    GameObject* top = &near.Renderer->Object();
    for (GameObject* object = top; object; object = object->Transform().Parent()) {
        if (near.Thing == 0 && object->GetComponent<EntityView>()) return {*object};
        top = object;
    }
    return near.Thing == 0 ? Whole{near.Renderer->Object()} : Whole{*top, near.Thing};
}

std::vector<ClearSight::Obstruction> ClearSight::FindInTheWay(const View& view, float seconds,
                                                              float room) const {
    struct Found {
        const Near* What;
        float Least, Time;
    };
    std::vector<Found> found;
    for (const float ahead : {0.0f, 0.1f, 0.2f}) {
        const float times = lastView_ && seconds > 0 ? ahead / seconds : 0;
        const View then = lastView_ ? View{GoesOn(lastView_->Eye, view.Eye, times),
                                           GoesOn(lastView_->Runner, view.Runner, times)}
                                    : view;
        const Space space = Between(then, view);
        for (const Near& near : near_) {
            const bool stands = near.Place == near.Last;
            if (stands && near.Mesh &&
                (!near.Bounds.Intersects(space.Around) || IsBehind(near.Bounds, space.Planes)))
                continue;
            if (Reaches(near, stands ? near.Place : GoesOn(near.Last, near.Place, times), space, Side::Any))
                found.push_back({&near, near.Mesh && near.Moves ? FaintMover : Faint,
                                 ahead == 0 ? ShortFadeTime : FadeTime});
        }
    }
    for (const Near& near : near_) {
        // Metres. A runner who is nearer to the camera would fill the picture.
        constexpr float closeBy = 5;
        const Vector3 place = near.Place.Translation();
        if (!near.Mesh && (Vector3::Distance(place + Up * Middle, view.Eye) < closeBy ||
                           Vector3::Distance(place, view.Runner) < room))
            found.push_back({&near, 0, FadeTime});
    }
    std::vector<Obstruction> wholes;
    if (found.empty()) return wholes;
    const std::vector<const Near*> grounds = FindGrounds(view.Runner);
    for (const Found& one : found) {
        Whole whole = WholeOf(*one.What);
        if (std::ranges::count(grounds, whole, [](const Near* ground) { return WholeOf(*ground); }) > 0) {
            // Things on the runner's ground fade without the ground, unless both are one mesh.
            if (one.What->Renderer->Thing != whole.Thing || std::ranges::count(grounds, one.What) > 0)
                continue;
            whole = {one.What->Renderer->Object(), whole.Thing, true};
        }
        const auto known = std::ranges::find(wholes, whole, &Obstruction::What);
        if (known == wholes.end())
            wholes.push_back({whole, one.Least, one.Time});
        else
            known->Least = std::min(known->Least, one.Least);
    }
    return wholes;
}

std::vector<const ClearSight::Near*> ClearSight::FindGrounds(const Vector3& runner) const {
    const Space below = Below(runner);
    std::vector<const Near*> grounds;
    for (const Near& near : near_)
        if (near.Mesh && near.Bounds.Intersects(below.Around) &&
            Reaches(near, near.Place, below, Side::Upper))
            grounds.push_back(&near);
    return grounds;
}

// ---- Fading

void ClearSight::Cover(const Whole& whole) {
    if (std::ranges::count(veils_, whole, &Veil::What) > 0) return;
    Veil& veil = veils_.emplace_back(Veil{.What = whole, .Renderers = {}});
    const auto add = [&](const GameObject& object) {
        for (const auto& renderer : object.FindComponents<Engine::Renderer>())
            veil.Renderers.push_back(renderer);
    };
    if (whole.IsAlone) return veil.Renderers.push_back(whole.Object->GetComponent<Engine::Renderer>());
    if (whole.Thing == 0) return add(*whole.Object);
    for (const auto& renderer : whole.Object->FindComponents<MeshRenderer>()) {
        if (renderer->Thing == whole.Thing)
            add(renderer->Object());
        else if (renderer->Mesh && std::ranges::count(renderer->Mesh->Parts, whole.Thing, &Mesh::Part::Thing))
            veil.Renderers.push_back(renderer);
    }
}

void ClearSight::ForEachOpacity(const Veil& veil, const std::function<void(float&)>& change) {
    for (const auto& handle : veil.Renderers) {
        auto* const renderer = dynamic_cast<MeshRenderer*>(handle.Get());
        if (!renderer || renderer->Thing == veil.What.Thing) {
            if (handle) change(handle->Opacity);
            continue;
        }
        const auto& parts = renderer->Mesh->Parts;
        renderer->PartOpacities.resize(parts.size(), 1);
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i].Thing == veil.What.Thing) change(renderer->PartOpacities[i]);
    }
}

void ClearSight::Lift() {
    for (const Veil& veil : veils_) ForEachOpacity(veil, [](float& opacity) { opacity = 1; });
}

void ClearSight::Update(const Engine::Camera& camera, const GameObject* runner, float seconds, float room) {
    const GameObject& eye = camera.Object();
    std::vector<Obstruction> obstructions;
    bool isNew = false;
    if (runner && Vector3::Distance(eye.Transform().Position(), runner->Transform().Position()) < Farthest) {
        const View view{eye.Transform().Position(), runner->Transform().Position()};
        // Metres. After such a jump of the camera, things are faded or back at once.
        constexpr float cut = 2;
        if (lastView_ && Vector3::Distance(lastView_->Eye, view.Eye) > cut) lastView_.reset();
        isNew = !lastView_;
        FindNear(eye, *runner, view);
        obstructions = FindInTheWay(view, seconds, room);
        lastView_ = view;
    } else {
        lastView_.reset();
        near_.clear();
    }
    for (const Obstruction& one : obstructions) Cover(one.What);
    Lift();
    for (Veil& veil : veils_) {
        const auto reason = std::ranges::find(obstructions, veil.What, &Obstruction::What);
        const bool isInTheWay = reason != obstructions.end();
        veil.Away = isInTheWay ? 0 : veil.Away + seconds;
        if (isNew)
            veil.Opacity = isInTheWay ? reason->Least : 1;
        else if (isInTheWay && veil.Opacity > reason->Least)
            veil.Opacity = std::max(veil.Opacity - seconds / reason->Time, reason->Least);
        else if (isInTheWay || veil.Away > RestTime)
            veil.Opacity = std::min(veil.Opacity + seconds / ReturnTime, isInTheWay ? reason->Least : 1.0f);
        // A part can have a veil of its own besides that of the whole.
        ForEachOpacity(veil, [&](float& opacity) { opacity = std::min(opacity, veil.Opacity); });
    }
    std::erase_if(veils_, [](const Veil& veil) { return veil.Opacity == 1; });
}

}  // namespace Fight
