#pragma once

#include <concepts>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/engine/tools/ResourceSnap.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/Camera.h"

// Helpers for the objects of a scene. SetActive, FindComponent and FindComponents are functions of GameObject
// itself, SetParent and Find are functions of its Transform. Main thread only.
namespace Varnis::Engine3D::EngineExtensions {

using ::Engine::Animator;
using ::Engine::Camera;
using ::Engine::GameObject;
using ::Engine::Handle;
using ::Engine::ParticleSystem;
using ::Engine::Search;
using Geometry::Vector3;

using Objects = std::span<GameObject* const>;  // for example the roots of a scene

// ---- Searches through an object and all below it, switched on or off. Each object comes before its
// children. Several objects are searched one after another, each with all below it. The first hit ends the
// search.

// The first object for which `ask` returns true. If `ask` returns something else than a bool, the first
// answer that is not null.
template <std::invocable<GameObject&> Question>
auto FindDeep(GameObject& object, const Question& ask) {
    using Answer = std::invoke_result_t<const Question&, GameObject&>;
    if constexpr (std::same_as<Answer, bool>) {
        return FindDeep(object, [&](GameObject& one) { return ask(one) ? &one : nullptr; });
    } else {
        if (Answer found = ask(object)) return found;
        const std::vector<GameObject*>& children = object.Transform().Children();
        for (std::size_t i = 0; i < children.size(); ++i)
            if (Answer found = FindDeep(*children[i], ask)) return found;
        return Answer();
    }
}
template <std::invocable<GameObject&> Question>
auto FindDeep(Objects objects, const Question& ask) {
    using Answer = decltype(FindDeep(*objects.front(), ask));
    for (GameObject* const object : objects)
        if (Answer found = FindDeep(*object, ask)) return found;
    return Answer();
}
// The first object of that name, which can be `object` itself. A name with "/" is a path below the object.
// Null for an empty name.
GameObject* FindDeep(GameObject& object, std::string_view name);

template <std::invocable<GameObject&> Action>
void ForEachDeep(GameObject& object, const Action& action) {
    object.Visit(Search::Everything, action);
}
template <std::invocable<GameObject&> Action>
void ForEachDeep(Objects objects, const Action& action) {
    for (GameObject* const object : objects) ForEachDeep(*object, action);
}

// The components of class T on the object itself and on those above it, the nearest first. False when there
// are none.
template <class T>
bool TryGetComponentsInParent(GameObject& object, std::vector<Handle<T>>& found,
                              Search search = Search::Active) {
    found.clear();
    for (GameObject* one = &object; one != nullptr; one = one->Transform().Parent()) {
        if (search == Search::Active && !one->IsActiveInScene()) continue;
        for (const auto& component : one->Components())
            if (T* const hit = dynamic_cast<T*>(component.get()); hit && hit->Exists()) found.push_back(*hit);
    }
    return !found.empty();
}
template <class T>
bool TryGetComponentInParent(GameObject& object, Handle<T>& found, Search search = Search::Active) {
    std::vector<Handle<T>> all;
    found = TryGetComponentsInParent(object, all, search) ? all.front() : nullptr;
    return found != nullptr;
}

// ---- How long animations and effects take. Milliseconds are cut to whole ones.

// The length of the first clip of that name, in seconds; 0 when the animator has none.
float GetAnimatorStateDuriation(const Animator& animator, std::string_view stateName);
std::int32_t GetAnimatorStateDuriationMS(const Animator& animator, std::string_view stateName);
// The same for the animator of the object itself. False, with 0, when it has none.
bool TryGetAnimatorStateDuriation(const GameObject& object, std::string_view stateName, float& length);
bool TryGetAnimatorStateDuriationMS(const GameObject& object, std::string_view stateName, std::int32_t& ms);

// The clips of the first animator that is on in the object and below it, in the order of its controller.
// False when there is none, or it has no controller.
bool TryGetAnimatorStates(const GameObject& object, Handle<Animator>& animator,
                          std::vector<ResourceSnap::AnimationClipInfo>& ret);

// In seconds: the longest delay, and then the time of the emission or the life of a particle, whichever is
// longer. 0 for a system that emits nothing; `loop` is then false. A system that loops gives -1 unless
// `allowLoop` is set.
float GetParticleDuration(const ParticleSystem& particleSystem, bool& loop, bool allowLoop);
std::int32_t GetParticleDurationMS(const ParticleSystem& particleSystem, bool& loop);

enum class Effects { OfObject, OfAllBelow };
// The longest duration of several particle systems. `loop` tells whether the last one loops. False when
// nothing takes time; the duration is then -1 or 0.
bool TryGetParticleDuration(const GameObject& object, float& duration, bool& loop,
                            Effects effects = Effects::OfAllBelow, Search search = Search::Everything,
                            bool allowLoop = true);
// The same for all particle systems in the object and below it, in milliseconds. False, with -1, when nothing
// takes time.
bool TryGetParticleDurationMS(const GameObject& object, std::int32_t& ms, bool& loop);

// Switches all particle systems in the object and below it.
void SetParticleEmission(GameObject& object, bool enable);

// ---- Views

// Whether the place of the object is within the camera's view.
bool IsInCamera(const Camera& camera, const GameObject& object);

// Where an object of the screen has to be to stand over an object of the world, in pixels from the middle of
// the screen. If the pivot of the screen object's Area is at an edge, the place moves by half its size.
Vector3 World2Mivu(const Camera& camera, const GameObject& worldObj, const GameObject& uiObj);
// The point of the world behind an object of the screen, as far from the camera as `worldObj`.
Vector3 Mivu2World(const Camera& camera, const GameObject& worldObj, const GameObject& uiObj);

// Writes a PNG file. IOException when that fails; see Texture::ToPng for the pictures that it takes.
void SaveTextureToFile(const ::Engine::Texture& texture, const std::filesystem::path& file);

}  // namespace Varnis::Engine3D::EngineExtensions
