/*
 * Gives game code helpers for delayed calls, object trees, cameras, angles and ids. Waiting,
 * coroutines and calls for the main thread rest on Objects(), which keeps a helper component and a
 * switched-off node among the application's singletons and makes either again when its handle is
 * empty. WaitForEndOfFrame and a delayed Destroy both go through WaitForSeconds to the helper's
 * DelayInvoke. The other functions work directly on the objects passed in, except for the ids,
 * which come from static counters.
 */
#include "framework/engine/driver/EngineHelper.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D::EngineHelper {

using Engine::Application;
using Engine::Camera;
using Engine::Quaternion;
using Engine::Search;

namespace {

struct HelperObjects {
    // Clears the dispatcher together with the helper objects, so that queued calls are not kept
    // beyond them.
    ~HelperObjects() { EngineMainThreadDispatcher::Clear(); }

    Handle<EngineTotalComponent> sHelper;
    Handle<GameObject> sCacheNode;
};

HelperObjects& Objects() {
    auto* objects = Engine::Singletons::Find<HelperObjects>();
    if (objects == nullptr) objects = &Application::Current().Singletons().Add<HelperObjects>();
    // Tested on each call and not only on creation, because the object behind a handle can be
    // destroyed while the singleton lives on.
    if (!objects->sHelper) {
        const auto object = Application::Current().Scenes().Create("EngineHelperObject");
        objects->sHelper = object->AddComponent<EngineTotalComponent>();
        object->KeepAcrossScenes();
    }
    if (!objects->sCacheNode) {
        objects->sCacheNode = Application::Current().Scenes().Create("_CacheNode_");
        objects->sCacheNode->KeepAcrossScenes();
        objects->sCacheNode->SetActive(false);
    }
    return *objects;
}

// This is 180 divided by pi.
constexpr float kDegreesPerRadian = 57.29578f;

// Counts from 1 and leaves out 0.
template <class Number>
Number NextId() {
    // Each Number type has its own counter, so GenIntID and GenUIntID can give out the same value.
    // Signed ids go on with negative numbers after 2147483647.
    static std::uint32_t next = 1;
    // After 4294967295 the counter wraps to 0, and this step moves it on to 1, from where ids
    // repeat.
    if (next == 0) ++next;
    return static_cast<Number>(next++);
}

}  // namespace

// ---- The helper object

EngineTotalComponent& HelperComponent() {
    return *Objects().sHelper;
}
Transform& DisableParent() {
    return Objects().sCacheNode->Transform();
}

Engine::StepRoutine WaitForSeconds(float sec, std::function<void()> cb) {
    return HelperComponent().DelayInvoke->Delay(sec, std::move(cb));
}
Engine::StepRoutine WaitForEndOfFrame(std::function<void()> cb) {
    return WaitForSeconds(0, std::move(cb));
}
Engine::StepRoutine StartCoroutine(Engine::StepRoutine routine) {
    return HelperComponent().DelayInvoke->Routines().Start(std::move(routine));
}

void MainThreadInvoke(std::function<void()> act) {
    // Called only for its effect: it makes sure that the helper objects exist before something is
    // queued.
    HelperComponent();
    EngineMainThreadDispatcher::Enqueue(std::move(act));
}

// ---- Components and objects

Component* GetOrAddComponent(GameObject& go, std::string_view type) {
    const Engine::ComponentKinds& kinds = go.Home().Kinds();
    const Engine::ComponentKind* const kind = kinds.Find(type);
    // A type name that is not registered gives null, and nothing is added.
    if (kind == nullptr) return nullptr;
    // Kinds are compared by identity, so a component registered under another kind does not count,
    // even if its class derives from the wanted one.
    for (const auto& component : go.Components())
        if (component->Exists() && kinds.KindOf(*component) == kind) return component.get();
    return &go.AddComponent(*kind);
}

void Destroy(const Handle<GameObject>& o, float t) {
    if (!o) return Application::Current().Log().Error("Try to destroy a not exists object");
    if (t <= 0) return o->Destroy();
    // The callback holds a handle and tests it again, because the object may be gone by the time
    // the delay ends.
    WaitForSeconds(t, [o] {
        if (o) o->Destroy();
    });
}

// Looks at all direct children first, then searches below one child after the other. A deep match
// under the first child therefore wins over a shallower one below the second. The starting object
// itself is not compared.
GameObject* FindRecursive(const Transform& transform, std::string_view name, bool ignoreCase) {
    const auto& children = transform.Children();
    const auto found = std::ranges::find_if(children, [&](const GameObject* child) {
        return ignoreCase ? EqualsIgnoreCase(child->Name(), name) : child->Name() == name;
    });
    if (found != children.end()) return *found;
    for (const GameObject* const child : children)
        if (GameObject* const below = FindRecursive(child->Transform(), name, ignoreCase)) return below;
    return nullptr;
}

std::vector<GameObject*> GetPath(GameObject& go) {
    std::vector<GameObject*> path;
    // Collected from the object up to its root and then reversed, so the root comes first and go
    // last.
    for (GameObject* one = &go; one != nullptr; one = one->Transform().Parent()) path.push_back(one);
    std::ranges::reverse(path);
    return path;
}

std::string GetStringPath(GameObject& go) {
    std::string text;
    for (const GameObject* const one : GetPath(go)) text += (text.empty() ? "" : "/") + one->Name();
    return text;
}

void SetLocalPositionZ(Transform& trans, float posZ) {
    const Engine::Vector3& place = trans.LocalPosition();
    trans.SetLocalPosition({place.X, place.Y, posZ});
}

float GetParentLocalPositionZ(const Transform& trans) {
    float sum = 0;
    // Starts at the parent, so the object's own Z is left out. It is a plain sum that ignores the
    // rotation and scale of the parents: 5 and -2 give 3.
    for (const GameObject* one = trans.Parent(); one != nullptr; one = one->Transform().Parent())
        sum += one->Transform().LocalPosition().Z;
    return sum;
}

void SetLayer(GameObject& go, int layer) {
    go.Visit(Search::Everything, [&](GameObject& one) { one.SetLayer(layer); });
}
void SetLayer(GameObject& go, std::string_view layerName) {
    SetLayer(go, Engine::Layers::Find(layerName));
}

void SetSortingOrder(GameObject& obj, int sortingOrder) {
    for (const auto& renderer : obj.FindComponents<Engine::Renderer>(Search::Everything))
        renderer->SortingOrder = sortingOrder;
}

// ---- Views

Geometry::RectangleF GetWorldRect(const Engine::Area& area) {
    const auto corners = area.Corners();
    // Corners 0 and 2 are taken as opposite ones, and Z is dropped. Corners at (1, 2) and (4, 6)
    // give a rectangle at (1, 2) with size 3 by 4.
    const Engine::Vector3 size = corners[2] - corners[0];
    return {corners[0].X, corners[0].Y, size.X, size.Y};
}
bool RectOverlaps(const Engine::Area& self, const Engine::Area& other) {
    return GetWorldRect(self).Intersects(GetWorldRect(other));
}

std::vector<Handle<Camera>> GetAllRenderCameras(const GameObject& go) {
    std::vector<Handle<Camera>> cameras;
    for (Component* const component : go.Home().FindComponents<Camera>()) {
        auto& camera = static_cast<Camera&>(*component);
        // A camera counts when it is on and its mask contains the bit of the object's layer.
        if (camera.IsOn() && (camera.CullingMask & Engine::Layers::MaskOf(go.Layer())) != 0)
            cameras.emplace_back(camera);
    }
    return cameras;
}

Handle<Camera> GetFirstRenderCamera(const GameObject& go) {
    const auto cameras = GetAllRenderCameras(go);
    // First means first in the order in which FindComponents lists the cameras; they are not
    // sorted here.
    return cameras.empty() ? nullptr : cameras.front();
}

float GetCurrentPlayLayerAnimatorTime(const Engine::Animator& animator, int layer) {
    const float time = animator.Current(layer).Time;
    // Keeps the part of the time within the current round, above 0 and up to 1: 2.25 gives 0.25,
    // while 2.0 gives 1. A time of exactly 0 gives 1 as well.
    return time - std::ceil(time) + 1;
}

// ---- Numbers

Quaternion LogicRad2Quaternion(float direct) {
    // A direction of 0 is a turn of 90 degrees about Y, and half of pi is 180. Quaternion2LogicRad
    // takes off the same 90 degrees, so both offsets must change together.
    return Engine::Space::Euler({0, direct * kDegreesPerRadian + 90, 0});
}
float Quaternion2LogicRad(const Quaternion& rot) {
    return (Engine::Space::Angles(rot).Y - 90) / kDegreesPerRadian;
}

std::int32_t GenIntID() {
    return NextId<std::int32_t>();
}
std::uint32_t GenUIntID() {
    return NextId<std::uint32_t>();
}

}  // namespace Varnis::Engine3D::EngineHelper
