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

// Small things that are often wanted of the objects of a scene, beyond what they do by themselves, and an
// object that works for those who have none. Main thread only.
namespace Varnis::Engine3D::EngineHelper {

using Engine::Component;
using Engine::GameObject;
using Engine::Handle;
using Engine::Transform;

// ---- An object of its own that stays across scenes, and is made when somebody needs it

EngineTotalComponent& HelperComponent();
// Below this one everything is switched off.
Transform& DisableParent();

// Calls `cb` after so many seconds of game time, or at the end of the frame.
Engine::StepRoutine WaitForSeconds(float sec, std::function<void()> cb);
Engine::StepRoutine WaitForEndOfFrame(std::function<void()> cb);
// Runs it for somebody without a component.
Engine::StepRoutine StartCoroutine(Engine::StepRoutine routine);
// With the next update. Other threads call EngineMainThreadDispatcher::Enqueue.
void MainThreadInvoke(std::function<void()> act);

// ---- Components

// The object's T, which is added when there is none.
template <class T>
Handle<T> GetOrAddComponent(GameObject& go) {
    const Handle<T> found = go.GetComponent<T>();
    return found ? found : go.AddComponent<T>();
}
// The same by the name under which its class is listed (Scenes::Kinds). Null for an unknown one.
Component* GetOrAddComponent(GameObject& go, std::string_view type);
template <class T>
Handle<T> GetOrAddGlobalComponent() {
    return GetOrAddComponent<T>(HelperComponent().Object());
}

// ---- Objects

// After so many seconds of game time. An object that is gone already is an error in the log.
void Destroy(const Handle<GameObject>& o, float t = 0);

// The first object of that name below this one. On each level all are compared before those below them.
GameObject* FindRecursive(const Transform& transform, std::string_view name, bool ignoreCase = false);

// From the root of the scene down to the object itself; as text with "/" between the names.
std::vector<GameObject*> GetPath(GameObject& go);
std::string GetStringPath(GameObject& go);

void SetLocalPositionZ(Transform& trans, float posZ);
// Of all objects above this one together.
float GetParentLocalPositionZ(const Transform& trans);

// Of the object and all below it, also those that are switched off. A layer that does not exist is
// std::out_of_range.
void SetLayer(GameObject& go, int layer);
void SetLayer(GameObject& go, std::string_view layerName);
void SetSortingOrder(GameObject& obj, int sortingOrder);

// ---- Views

// Of an Area, from its lower left corner to the upper right one; depth does not count. Two of them overlap
// when they share more than an edge.
Geometry::RectangleF GetWorldRect(const Engine::Area& area);
bool RectOverlaps(const Engine::Area& self, const Engine::Area& other);

// The cameras that are on and show the layer of the object; the first of them, or null.
std::vector<Handle<Engine::Camera>> GetAllRenderCameras(const GameObject& go);
Handle<Engine::Camera> GetFirstRenderCamera(const GameObject& go);

// How much of the present state has been played, above 0 and up to 1. One that loops begins anew.
float GetCurrentPlayLayerAnimatorTime(const Engine::Animator& animator, int layer);

// ---- Numbers

// Rules count directions in radians, from X towards -Z; the engine turns about the axis up.
Engine::Quaternion LogicRad2Quaternion(float direct);
float Quaternion2LogicRad(const Engine::Quaternion& rot);

// 1, 2, 3 … and never 0, also after the last one.
std::int32_t GenIntID();
std::uint32_t GenUIntID();

}  // namespace Varnis::Engine3D::EngineHelper
