#include "framework/engine/tools/ResourceInfo.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/numbers/Trigonometry.h"
#include "framework/core/util/Format.h"
#include "framework/engine/driver/EngineHelper.h"
#include "framework/engine/tools/EngineExtensions.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D {

using ::Engine::Camera;
using ::Engine::FigureRenderer;
using ::Engine::GameObject;
using ::Engine::Handle;
using ::Engine::MeshRenderer;
using ::Engine::Search;
using ::Engine::Texture;
using Geometry::BoundingBox;
using Geometry::Vector3;

namespace {

constexpr int PreviewLayer = 21;
// A place far from everything else.
constexpr Vector3 PreviewPlace{-1000};
constexpr float Far = 99999;

template <class Renderer>
BoundingBox Around(const GameObject& object) {
    BoundingBox around{Vector3(Far), Vector3(-Far)};
    for (const Handle<Renderer>& renderer : object.FindComponents<Renderer>())
        around = BoundingBox::CreateMerged(around, renderer->Bounds());
    return around;
}

// Destroys an object at the end of the scope.
class Guest {
public:
    explicit Guest(Handle<GameObject> object) : object_(std::move(object)) {}
    ~Guest() {
        if (object_) object_->Destroy();
    }
    Guest(const Guest&) = delete;
    Guest& operator=(const Guest&) = delete;
    GameObject& operator*() const { return *object_; }
    GameObject* operator->() const { return &*object_; }

private:
    const Handle<GameObject> object_;
};

// Gives the camera a texture to draw into, until the end of the scope. The camera itself stays in memory
// until the end of the frame.
class Aim {
public:
    Aim(Camera& camera, int width, int height) : camera_(camera) {
        camera_.Target = Texture::TakeTarget(width, height);
        camera_.Target->Discard();
    }
    ~Aim() { camera_.Target = nullptr; }
    Aim(const Aim&) = delete;
    Aim& operator=(const Aim&) = delete;

private:
    Camera& camera_;
};

}  // namespace

void ResourceInfo::OnStart() {
    EngineExtensions::TryGetParticleDuration(Object(), EffectDurationTime, EffectLoop);
    EngineExtensions::TryGetAnimatorStates(Object(), OwnerAnimator, AnimateStates);
}

void ResourceInfo::Refresh() {
    info_.clear();
    if (const auto figure = Object().FindComponent<FigureRenderer>();
        figure && !figure->SharedMaterials().empty())
        OwnerMaterial = figure->SharedMaterials().front();
    OwnerParticleSystem = Object().FindComponent<::Engine::ParticleSystem>();
    if (OwnerParticleSystem) {
        std::int32_t duration = 0;
        bool loops = false;
        EngineExtensions::TryGetParticleDurationMS(Object(), duration, loops);
        info_ += Format("----EffectMS----\nduration:{0}  loop:{1}\n", duration, loops);
    }
    Handle<::Engine::Animator> animator;
    std::vector<ResourceSnap::AnimationClipInfo> clips;
    if (EngineExtensions::TryGetAnimatorStates(Object(), animator, clips)) {
        info_ += "----Animate----\n";
        for (const auto& clip : clips) info_ += Format("{0} : {1}\n", clip.name, clip.DurationMS());
    }
    if (const auto figure = Object().FindComponent<FigureRenderer>(Search::Everything)) {
        info_ += "----Bones----\n";
        for (const Handle<GameObject>& bone : figure->Bones)
            if (bone) info_ += bone->Name() + "\n";
    }
}

BoundingBox ResourceInfo::GetAssetBounds(const GameObject& object) {
    return Around<MeshRenderer>(object);
}

std::shared_ptr<Texture> ResourceInfo::GetAssetPreview(const GameObject& object, int width, int height,
                                                       const Geometry::Vector4& backColor) {
    ::Engine::Scenes& scenes = object.Home();
    const Guest clone(scenes.Copy(object));
    clone->Transform().SetPosition(PreviewPlace);
    EngineHelper::SetLayer(*clone, PreviewLayer);
    scenes.AnimateNew();
    BoundingBox bounds = GetAssetBounds(*clone);
    if (bounds.Min.X > bounds.Max.X) bounds = Around<FigureRenderer>(*clone);
    if (bounds.Min.X > bounds.Max.X) bounds = {PreviewPlace, PreviewPlace};

    const Vector3 size = bounds.Size();
    const Vector3 middle(PreviewPlace.X, (bounds.Min.Y + bounds.Max.Y) / 2, PreviewPlace.Z);
    const Guest cameraObject(scenes.Create("render camera"));
    cameraObject->Transform().SetPosition({middle.X, middle.Y, bounds.Max.Z + size.Z});
    cameraObject->Transform().LookAt(middle);
    const Handle<Camera> camera = cameraObject->AddComponent<Camera>();
    camera->SetEnabled(false);
    camera->Clears = Camera::Clear::Colour;
    camera->Background = backColor;
    camera->CullingMask = ::Engine::Layers::MaskOf(PreviewLayer);
    // An object that is wider than high has to fit as well.
    const float high = std::max(size.Y, size.X * static_cast<float>(height) / static_cast<float>(width));
    const double angle = 2 * Trigonometry::Atan2(high / 2, size.Z) * (180 / 3.1415);
    camera->FieldOfView = std::max(static_cast<float>(std::trunc(angle)), 1.0f);
    // The camera is only as far from the object as the object is deep, which is very near for a flat one.
    camera->NearDistance = std::min(camera->NearDistance, std::max(size.Z / 2, 0.01f));
    const Aim aim(*camera, width, height);
    camera->Render();
    camera->Target->ReadBack();
    const std::span<const std::byte> pixels = camera->Target->Bytes();
    return Texture::Create(width, height, ::Engine::PixelFormat::Rgba8, {pixels.begin(), pixels.end()});
}

}  // namespace Varnis::Engine3D
