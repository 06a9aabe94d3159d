#include "app/core/figures/FakeObject.h"

#include <utility>

#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "framework/core/util/Format.h"
#include "framework/engine/driver/EngineHelper.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;
using View = Code::System::Pool::Pooled<FakeObject>;

// ---- Set-up

Task<> FakeObject::Create(std::string modelName, int id, bool autoDestroyModel) {
    const View self(*this);
    try {
        const ObjectHandle model = co_await ModelManager::Instance().LoadModel(modelName);
        if (self)
            Create(model, id, autoDestroyModel);
        else if (model)
            model->Destroy();
    } catch (const std::exception& error) {
        Log().Error("There is no model for a view", error);
    }
}

void FakeObject::Create(const ObjectHandle& model, int id, bool autoDestroyModel) {
    id_ = id;
    autoDestroyModel_ = autoDestroyModel;
    if (!root_) MakeRoot();
    root_->SetName(Varnis::Format("FakeObject_{0}", id));
    root_->SetStudio(id + 1);
    root_->SetActive(true);
    AimCamera();
    Take(model);

    camera_->Target = Engine::Texture::TakeTarget(w, h);
    image_ = Kui::MakeRef<Kui::Image>();
    image_->SetPicture(Kui::PictureOf(camera_->Target));
    image_->SetSize({static_cast<float>(w), static_cast<float>(h)});
    image_->SetPivot({0.5f, 1});
    image_->SetMix(Engine::Overlay::Mix::Copy);
}

void FakeObject::MakeRoot() {
    root_ = Engine::Application::Current().Scenes().Create("FakeObject");
    root_->KeepAcrossScenes();
    cameraAnimator_ = root_->AddComponent<Engine::Animator>();
    camera_ = root_->AddComponent<Engine::Camera>();
    // It draws when somebody sees the view.
    camera_->SetEnabled(false);
    camera_->Clears = Engine::Camera::Clear::Depth;
    camera_->Depth = -1;
}

// Whoever had the view before may have changed all of it.
void FakeObject::AimCamera() {
    camera_->FieldOfView = 45;
    camera_->NearDistance = 0.01f;
    camera_->FarDistance = 8;
    cameraAnimator_->SetController(nullptr);
    root_->Transform().SetLocal({0, 1.3f, 3}, Engine::Space::Euler({6, 180, 0}), Engine::Vector3(1));
}

void FakeObject::Take(const ObjectHandle& model) {
    model_ = model;
    if (!model_) return;
    Varnis::Engine3D::EngineHelper::SetLayer(*model_, Engine::Layers::Default);
    model_->SetStudio(root_->Studio());
    if (!model_->Transform().Parent()) model_->KeepAcrossScenes();
}

// ---- Frames

void FakeObject::Update() {
    if (!model_ || !model_->IsActiveInScene() || !image_ || !image_->IsOnScreen()) return;
    camera_->Target->Discard();
    camera_->Render();
}

void FakeObject::SetNoBgMode() {
    if (image_) image_->SetMix(Engine::Overlay::Mix::Premultiplied);
}

// ---- The model

Task<bool> FakeObject::ChangeAvatar(Ref<PartMap> worn) {
    const View self(*this);
    const int wish = ++wish_;
    const ObjectHandle figure = co_await ModelManager::Instance().LoadAvatar(
        std::to_string(id_), worn, AvatarModeType::h_, [=, this] { return self && wish == wish_; });
    if (!self || wish != wish_) {
        if (figure) figure->Destroy();
        co_return false;
    }
    if (!figure) co_return false;
    if (const ObjectHandle former = std::exchange(model_, nullptr)) former->Destroy();
    Take(figure);
    co_return true;
}

void FakeObject::RotationModelY(float angle) {
    if (model_) model_->Transform().Rotate({0, angle, 0});
}

void FakeObject::SetRotationY(float angle) {
    if (model_) model_->Transform().SetLocalAngles({0, angle, 0});
}

// ---- The end

void FakeObject::Clear() {
    ++wish_;
    if (const auto image = std::exchange(image_, nullptr)) image->Dispose();
    if (camera_) camera_->Target = nullptr;
    if (const ObjectHandle model = std::exchange(model_, nullptr); model && autoDestroyModel_)
        model->Destroy();
    if (root_) root_->SetActive(false);
    id_ = -1;
}

void FakeObject::Dispose() {
    Clear();
    Code::System::Pool::ObjectPool<FakeObject>::Release(*this);
}

}  // namespace Quen
