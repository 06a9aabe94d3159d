#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "framework/engine/driver/EngineHelperComponents.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/scene/Area.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/Camera.h"

// Helpers for the objects of a scene, and an object that runs routines for code without a component. Main
// thread only.
namespace Varnis::Engine3D::EngineHelper {

using Engine::Component;
using Engine::GameObject;
using Engine::Handle;
using Engine::Transform;

// ---- The helper object, which is made on first use and stays across scenes

EngineTotalComponent& HelperComponent();
// Everything below this object is switched off.
Transform& DisableParent();

// Calls `cb` after `sec` seconds of game time, or at the end of the frame.
Engine::StepRoutine WaitForSeconds(float sec, std::function<void()> cb);
Engine::StepRoutine WaitForEndOfFrame(std::function<void()> cb);
// Runs the routine for code that has no component.
Engine::StepRoutine StartCoroutine(Engine::StepRoutine routine);
// Calls `act` at the next update. Other threads call EngineMainThreadDispatcher::Enqueue.
void MainThreadInvoke(std::function<void()> act);

// ---- Components

// The object's component of class T, which is added when there is none.
template <class T>
Handle<T> GetOrAddComponent(GameObject& go) {
    const Handle<T> found = go.GetComponent<T>();
    return found ? found : go.AddComponent<T>();
}
// The same for a class by the name under which it is listed (Scenes::Kinds). Null for an unknown name.
Component* GetOrAddComponent(GameObject& go, std::string_view type);
template <class T>
Handle<T> GetOrAddGlobalComponent() {
    return GetOrAddComponent<T>(HelperComponent().Object());
}

// ---- Objects

// Destroys the object after `t` seconds of game time. An object that no longer exists is an error in the log.
void Destroy(const Handle<GameObject>& o, float t = 0);

// The first object of that name below this one. All children are compared before those below them.
GameObject* FindRecursive(const Transform& transform, std::string_view name, bool ignoreCase = false);

// The objects from the root of the scene down to `go`. GetStringPath gives their names with "/" between them.
std::vector<GameObject*> GetPath(GameObject& go);
std::string GetStringPath(GameObject& go);

void SetLocalPositionZ(Transform& trans, float posZ);
// The sum for all objects above this one.
float GetParentLocalPositionZ(const Transform& trans);

// The next three functions change the object and everything below it, switched on or off. A layer that does
// not exist raises std::out_of_range.
void SetLayer(GameObject& go, int layer);
void SetLayer(GameObject& go, std::string_view layerName);
void SetSortingOrder(GameObject& obj, int sortingOrder);

// ---- Views

// The rectangle of an Area in the world, from its lower left corner to the upper right one, without depth.
// Two areas overlap when they share more than an edge.
Geometry::RectangleF GetWorldRect(const Engine::Area& area);
bool RectOverlaps(const Engine::Area& self, const Engine::Area& other);

// The cameras that are on and show the object's layer. GetFirstRenderCamera gives the first of them, or null.
std::vector<Handle<Engine::Camera>> GetAllRenderCameras(const GameObject& go);
Handle<Engine::Camera> GetFirstRenderCamera(const GameObject& go);

// How much of the present state has been played: above 0, and up to 1. A state that loops begins again.
float GetCurrentPlayLayerAnimatorTime(const Engine::Animator& animator, int layer);

// ---- Numbers

// The rules of the game count directions in radians, from X towards -Z. In the engine, a direction is a
// rotation about the axis that points up.
Engine::Quaternion LogicRad2Quaternion(float direct);
float Quaternion2LogicRad(const Engine::Quaternion& rot);

// The numbers 1, 2, 3 and so on. They never become 0, not even after the largest one.
std::int32_t GenIntID();
std::uint32_t GenUIntID();

}  // namespace Varnis::Engine3D::EngineHelper
