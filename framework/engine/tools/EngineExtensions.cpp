#include "framework/engine/tools/EngineExtensions.h"

#include <algorithm>
#include <cmath>

#include "framework/io/files/CFiles.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Area.h"

namespace Varnis::Engine3D::EngineExtensions {

namespace {

std::int32_t Milliseconds(float seconds) {
    return TruncateTo<std::int32_t>(seconds * 1000);
}

// How far a place has to move when the pivot is at an edge.
float Shift(float pivot, float size) {
    return pivot == 1 ? size / 2 : pivot == 0 ? -size / 2 : 0;
}

}  // namespace

GameObject* FindDeep(GameObject& object, std::string_view name) {
    if (name.empty()) return nullptr;
    if (name.find('/') != std::string_view::npos) return object.Transform().Find(name);
    return FindDeep(object, [&](GameObject& one) { return one.Name() == name; });
}

float GetAnimatorStateDuriation(const Animator& animator, std::string_view stateName) {
    if (animator.Controller() == nullptr) return 0;
    for (const auto& clip : animator.Controller()->Clips())
        if (clip->Name() == stateName) return clip->Length;
    return 0;
}

std::int32_t GetAnimatorStateDuriationMS(const Animator& animator, std::string_view stateName) {
    return Milliseconds(GetAnimatorStateDuriation(animator, stateName));
}

bool TryGetAnimatorStateDuriation(const GameObject& object, std::string_view stateName, float& length) {
    const Handle<Animator> animator = object.GetComponent<Animator>();
    length = animator ? GetAnimatorStateDuriation(*animator, stateName) : 0;
    return animator != nullptr;
}

bool TryGetAnimatorStateDuriationMS(const GameObject& object, std::string_view stateName, std::int32_t& ms) {
    float length = 0;
    const bool isFound = TryGetAnimatorStateDuriation(object, stateName, length);
    ms = Milliseconds(length);
    return isFound;
}

bool TryGetAnimatorStates(const GameObject& object, Handle<Animator>& animator,
                          std::vector<ResourceSnap::AnimationClipInfo>& ret) {
    ret.clear();
    animator = object.FindComponent<Animator>();
    if (!animator || animator->Controller() == nullptr) {
        animator = nullptr;
        return false;
    }
    for (const auto& clip : animator->Controller()->Clips())
        if (!clip->Name().empty()) ret.push_back({clip->Name(), clip->Length});
    return true;
}

float GetParticleDuration(const ParticleSystem& particleSystem, bool& loop, bool allowLoop) {
    loop = particleSystem.Emits && particleSystem.Loops;
    if (!particleSystem.Emits) return 0;
    if (loop && !allowLoop) return -1;
    const float delay = particleSystem.Delay.Most, lifetime = particleSystem.Lifetime.Most;
    return delay + (particleSystem.Rate.Least <= 0 ? lifetime : std::max(particleSystem.Duration, lifetime));
}

std::int32_t GetParticleDurationMS(const ParticleSystem& particleSystem, bool& loop) {
    return Milliseconds(GetParticleDuration(particleSystem, loop, true));
}

bool TryGetParticleDuration(const GameObject& object, float& duration, bool& loop, Effects effects,
                            Search search, bool allowLoop) {
    loop = false;
    duration = -1;
    const auto look = [&](const ::Engine::Component& component) {
        const auto* const system = dynamic_cast<const ParticleSystem*>(&component);
        if (system != nullptr && system->Exists())
            duration = std::max(duration, GetParticleDuration(*system, loop, allowLoop));
    };
    if (effects == Effects::OfObject) {
        for (const auto& component : object.Components()) look(*component);
    } else {
        for (const auto& system : object.FindComponents<ParticleSystem>(search)) look(*system);
    }
    return duration > 0;
}

bool TryGetParticleDurationMS(const GameObject& object, std::int32_t& ms, bool& loop) {
    float duration = 0;
    const bool isFound = TryGetParticleDuration(object, duration, loop);
    ms = isFound ? Milliseconds(duration) : -1;
    return isFound;
}

void SetParticleEmission(GameObject& object, bool enable) {
    for (const auto& system : object.FindComponents<ParticleSystem>(Search::Everything))
        system->Emits = enable;
}

bool IsInCamera(const Camera& camera, const GameObject& object) {
    const Vector3 place = camera.WorldToViewport(object.Transform().Position());
    const auto isWithin = [](float value, float most) { return value >= 0 && value <= most; };
    return isWithin(place.Z, camera.FarDistance) && isWithin(place.X, 1) && isWithin(place.Y, 1);
}

Vector3 World2Mivu(const Camera& camera, const GameObject& worldObj, const GameObject& uiObj) {
    const Vector3 pixel = camera.WorldToScreen(worldObj.Transform().Position());
    const Geometry::Vector2 screen = ::Engine::Application::Current().ScreenSize();
    Vector3 place(pixel.X - std::floor(screen.X / 2), pixel.Y - std::floor(screen.Y / 2), 0);
    if (const auto area = uiObj.GetComponent<::Engine::Area>()) {
        place.X += Shift(area->Pivot.X, area->Size.X);
        place.Y += Shift(area->Pivot.Y, area->Size.Y);
    }
    return place;
}

Vector3 Mivu2World(const Camera& camera, const GameObject& worldObj, const GameObject& uiObj) {
    const Vector3 pixel = camera.WorldToScreen(uiObj.Transform().Position());
    const float ahead =
        std::abs(camera.Object().Transform().Position().Z - worldObj.Transform().Position().Z);
    return camera.ScreenToWorld({pixel.X, pixel.Y, ahead});
}

void SaveTextureToFile(const ::Engine::Texture& texture, const std::filesystem::path& file) {
    IO::CFiles::WriteAllBytes(file, texture.ToPng());
}

}  // namespace Varnis::Engine3D::EngineExtensions
