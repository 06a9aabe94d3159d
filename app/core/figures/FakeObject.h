#pragma once

#include <memory>
#include <string>

#include "app/core/figures/Outfit.h"
#include "framework/core/threading/Task.h"
#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Image.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Renderers.h"

namespace Quen {

// Shows a figure or another model in a window. ModelManager creates the view, draws it in each frame in which
// it is seen, and takes it back:
//
//     const auto view = co_await ModelManager::Instance().GetFakeAvatar(worn, 512, 512);
//     graph->Show(view->KuiImage());
//     …
//     ModelManager::Instance().RemoveFakeObject(view);
//
// The model stands at the origin of the world, in a studio of its own, which no other camera sees. This
// includes everything that is put below the model. The camera looks at it from +Z, and sees it from 0.32
// metres below the ground to 2.18 metres above.
class FakeObject final : public Code::System::Pool::IPoolable {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    // Size of the picture, in pixels. A change counts from the next Create on.
    int w = 0;
    int h = 512;
    // The number by which ModelManager knows the view; -1 for none.
    int ID = -1;

    // Shows a model of ModelManager by its name. If it is missing, the view stays empty, and the log gets an
    // error.
    Varnis::Task<> Create(std::string modelName, bool autoDestroyModel);
    // `model` is null for a view without one. With `autoDestroyModel`, the model is destroyed when the view
    // is cleared.
    void Create(const ObjectHandle& model, bool autoDestroyModel);

    const ObjectHandle& Model() const noexcept { return model_; }
    // Null before Create. Its pivot is in the middle of its lower edge.
    const Kui::Ref<Kui::Image>& KuiImage() const noexcept { return image_; }
    // Looks as described above at first. A window may move it, and change how far it sees.
    const Engine::Handle<Engine::Camera>& Camera() const noexcept { return camera_; }
    // An animator on the object of the camera, which can move it. It has no controller at first.
    const Engine::Handle<Engine::Animator>& CameraAnimator() const noexcept { return cameraAnimator_; }

    // Draws the picture, if it is seen at the moment.
    void Update();

    // Lets the window show around the model. Otherwise the picture covers it.
    void SetNoBgMode();

    // Shows around the model what these images now show behind the picture. It does not follow their later
    // changes. The second image lies over the first.
    void SetBackground(const Kui::Image& first, const Kui::Image* second = nullptr);

    // Dresses the model in another outfit. The old one stays until the new one is ready, and for good when
    // that cannot be made. Only the last call counts. Gives whether the model wears `worn` now.
    Varnis::Task<bool> ChangeAvatar(Varnis::Ref<PartMap> worn);

    // Turn the model about its Y axis, in degrees: the first by an angle, the second to an angle.
    void RotationModelY(float angle);
    void SetRotationY(float angle);

    void Clear() override;
    void Dispose() override;

private:
    void MakeRoot();
    void AimCamera();
    void Take(const ObjectHandle& model);

    int wish_ = 0;  // counts the calls of ChangeAvatar
    bool autoDestroyModel_ = false;
    ObjectHandle root_;
    ObjectHandle model_;
    Engine::Handle<Engine::MeshRenderer> background_;
    Engine::Handle<Engine::Camera> camera_;
    Engine::Handle<Engine::Animator> cameraAnimator_;
    Kui::Ref<Kui::Image> image_;
};

}  // namespace Quen
