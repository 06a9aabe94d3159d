/*
 * Draws a model with a camera of its own into a texture, which an image shows in a window. Create
 * builds the root object with its camera once, resets it for each new user, and adopts the model;
 * Update then draws, and Clear lets go of image and model but keeps the root for the next Create.
 * ID must be set before Create, since the studio follows from it. Loads may end after the view was
 * given back, so the coroutines check a pooled handle, and ChangeAvatar also checks wish_.
 */
#include "app/core/figures/FakeObject.h"

#include <algorithm>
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

Task<> FakeObject::Create(std::string modelName, bool autoDestroyModel) {
    // Tells after the wait whether the view was given back meanwhile. In that case nobody else
    // would destroy the loaded model, so it is done here.
    const View self(*this);
    try {
        const ObjectHandle model = co_await ModelManager::Instance().LoadModel(modelName);
        if (self)
            Create(model, autoDestroyModel);
        else if (model)
            model->Destroy();
    } catch (const std::exception& error) {
        Log().Error("There is no model for a view", error);
    }
}

void FakeObject::Create(const ObjectHandle& model, bool autoDestroyModel) {
    autoDestroyModel_ = autoDestroyModel;
    if (!root_) MakeRoot();
    root_->SetName(Varnis::Format("FakeObject_{0}", ID));
    // ID 0 gets studio 1, and ID 4 gets studio 5, so views with different IDs are kept apart. Take
    // copies the number to the model, so it must be set before.
    root_->SetStudio(ID + 1);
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
    // The camera draws only in Update, when the view is seen.
    camera_->SetEnabled(false);
    camera_->Clears = Engine::Camera::Clear::Depth;
    camera_->Depth = -1;
}

// Sets everything, since the former user of the view may have changed it.
void FakeObject::AimCamera() {
    camera_->FieldOfView = 45;
    camera_->NearDistance = 0.01f;
    camera_->FarDistance = 8;
    cameraAnimator_->SetController(nullptr);
    // The turn by 180 degrees makes the camera look back at the origin, and the 6 degrees tilt it
    // down. With 22.5 degrees to each side of its axis, the upper edge rises by 16.5 degrees and
    // meets the model's axis at 1.3 + 3 * tan(16.5°), about 2.2 metres; the lower edge falls by
    // 28.5 degrees, to about 0.3 metres below the ground.
    root_->Transform().SetLocal({0, 1.3f, 3}, Engine::Space::Euler({6, 180, 0}), Engine::Vector3(1));
}

void FakeObject::Take(const ObjectHandle& model) {
    model_ = model;
    if (!model_) return;
    Varnis::Engine3D::EngineHelper::SetLayer(*model_, Engine::Layers::Default);
    model_->SetStudio(root_->Studio());
    // From now on the model belongs to the view.
    model_->Transform().SetParent(nullptr);
    model_->KeepAcrossScenes();
}

// ---- Frames

void FakeObject::Update() {
    // Without a model nothing is drawn, not even a background.
    if (!model_ || !model_->IsActiveInScene() || !image_ || !image_->IsOnScreen()) return;
    camera_->Target->Discard();
    camera_->Render();
}

// SetBackground sets the mix back to Copy, so the later of the two calls decides. Before Create,
// this does nothing.
void FakeObject::SetNoBgMode() {
    if (image_) image_->SetMix(Engine::Overlay::Mix::Premultiplied);
}

namespace {

// The texture coordinates of what an image shows at `point`, also for images whose corners do not stretch.
Kui::Vector2 TextureAt(const Kui::Image& image, const Kui::Vector2& point) {
    const Kui::Picture& picture = *image.Picture();
    // Works along one axis. Example: a picture 40 long with corners of 10 and nothing outside is
    // shown at a length of 100. Place 50 lies in the stretched middle and gives 10 + 40 / 80 * 20
    // = 20, a share of 0.5; place 95 lies in the last corner and gives 40 - 5 = 35, a share of
    // 0.875.
    const auto share = [](float place, float length, float before, float first, float last, float after,
                          float own) {
        place = std::clamp(place, 0.0f, length);
        const float middle = length - first - last;
        const float drawn = place < first           ? place
                            : place > length - last ? own - (length - place)
                                                    : first + (place - first) / middle * (own - first - last);
        // The coordinates of the picture span its outside margins too, so these count in the whole
        // length.
        return (before + drawn) / (before + own + after);
    };
    const Kui::Sides& corners = picture.Corners;
    const Kui::Sides& outside = picture.Outside;
    return picture.UpperLeft + (picture.LowerRight - picture.UpperLeft) *
                                   Kui::Vector2(share(point.X, image.Size().X, outside.Left, corners.Left,
                                                      corners.Right, outside.Right, picture.Size.X),
                                                share(point.Y, image.Size().Y, outside.Top, corners.Top,
                                                      corners.Bottom, outside.Bottom, picture.Size.Y));
}

}  // namespace

void FakeObject::SetBackground(const Kui::Image& first, const Kui::Image* second) {
    if (!image_) return;
    if (!background_) {
        const ObjectHandle object = root_->Home().Create("background", *root_);
        // Any place that the camera sees will do.
        object->Transform().SetLocalPosition({0, 0, 1});
        background_ = object->AddComponent<Engine::MeshRenderer>();
        background_->CastsShadow = background_->ReceivesShadow = false;
    }
    const auto mesh = std::make_shared<Engine::Mesh>();
    for (const Kui::Vector2& corner : {Kui::Vector2(0, 1), {0, 0}, {1, 0}, {1, 1}}) {
        // Each corner is carried from this picture into the other image, so both must have their
        // final place and size before the call.
        const Kui::Vector2 point = corner * image_->Size();
        const auto at = [&](const Kui::Image& image) { return TextureAt(image, image_->To(image)(point)); };
        // Corners run from 0 to 1 with Y down, places from -1 to 1 with Y up: corner (0, 1)
        // becomes (-1, -1), and (1, 0) becomes (1, 1).
        mesh->Vertices.push_back({.Place = {corner.X * 2 - 1, 1 - corner.Y * 2, 0},
                                  .Texture = at(first),
                                  .Texture2 = second ? at(*second) : Kui::Vector2()});
    }
    mesh->Triangles = {0, 1, 2, 2, 3, 0};
    mesh->Parts = {{0, 6}};
    mesh->CalculateBounds();
    const auto material = std::make_shared<Engine::Material>("Game/FullScreen");
    const auto textureOf = [](const Kui::Image& image) {
        return std::const_pointer_cast<Engine::Texture>(image.Picture()->Sheet->Texture);
    };
    material->SetTexture(Engine::Material::MainTexture, textureOf(first));
    if (second) material->SetTexture("_Tex2", textureOf(*second));
    background_->Mesh = mesh;
    background_->SetMaterials({material});
    background_->Object().SetActive(true);
    image_->SetMix(Engine::Overlay::Mix::Copy);
}

// ---- The model

Task<bool> FakeObject::ChangeAvatar(Ref<PartMap> worn) {
    const View self(*this);
    // Two quick calls get, say, 1 and 2. When the first load ends, 1 is no longer wish_, so its
    // figure is destroyed and the call gives false.
    const int wish = ++wish_;
    const ObjectHandle figure = co_await ModelManager::Instance().LoadAvatar(
        std::to_string(ID), worn, AvatarModeType::h_, [=, this] { return self && wish == wish_; });
    if (!self || wish != wish_) {
        if (figure) figure->Destroy();
        co_return false;
    }
    if (!figure) co_return false;
    // The old figure goes even without autoDestroyModel_, which counts only in Clear.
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
    // Makes a ChangeAvatar that is still loading drop its figure.
    ++wish_;
    if (const auto image = std::exchange(image_, nullptr)) image->Dispose();
    if (camera_) camera_->Target = nullptr;
    // Without autoDestroyModel_ the model lives on, and whoever passed it in has to destroy it.
    if (const ObjectHandle model = std::exchange(model_, nullptr); model && autoDestroyModel_)
        model->Destroy();
    if (background_) {
        // Lets go of the material, and so of its hold on the textures of the window, while the
        // object waits for the next SetBackground.
        background_->SetMaterials({});
        background_->Object().SetActive(false);
    }
    if (root_) root_->SetActive(false);
    ID = -1;
}

void FakeObject::Dispose() {
    Clear();
    Code::System::Pool::ObjectPool<FakeObject>::Release(*this);
}

}  // namespace Quen
