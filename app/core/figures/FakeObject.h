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

// Shows a figure or another model in a window. ModelManager makes it, draws it in each frame in which
// somebody sees it, and takes it back:
//
//     const auto view = co_await ModelManager::Instance().GetFakeAvatar(worn, 512, 512);
//     graph->Show(view->KuiImage());
//     …
//     ModelManager::Instance().RemoveFakeObject(view);
//
// Its model stands at the origin of the world, in a studio of its own, where nobody else sees it; so does all
// that is put below the model. All views look at it from +Z, and see it from 0.32 below the ground to 2.18
// above.
class FakeObject final : public Code::System::Pool::IPoolable {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    // Of the picture, in pixels. They count from the next Create on.
    int w = 0;
    int h = 512;
    // By which ModelManager knows it; -1 for none.
    int ID = -1;

    // A model of ModelManager by its name. One that is missing is an error in the log, and the view stays
    // empty.
    Varnis::Task<> Create(std::string modelName, bool autoDestroyModel);
    // Null for a view without a model. `autoDestroyModel`: the model ends with this use of the view.
    void Create(const ObjectHandle& model, bool autoDestroyModel);

    const ObjectHandle& Model() const noexcept { return model_; }
    // Null before Create. Its pivot is in the middle of its lower edge.
    const Kui::Ref<Kui::Image>& KuiImage() const noexcept { return image_; }
    // Looks as described above at first. A window may move it and let it see further.
    const Engine::Handle<Engine::Camera>& Camera() const noexcept { return camera_; }
    // On the object of the camera, which it can move. It has no controller at first.
    const Engine::Handle<Engine::Animator>& CameraAnimator() const noexcept { return cameraAnimator_; }

    // Draws one frame, if somebody sees it.
    void Update();

    // What is behind the picture shows around the model. Otherwise it covers all of it.
    void SetNoBgMode();

    // What these images show behind the picture now shows around the model, and moves no more. The second one
    // lies over the first.
    void SetBackground(const Kui::Image& first, const Kui::Image* second = nullptr);

    // Another outfit for the model. The old one stays until the new one stands, and for good when that cannot
    // be made. The last wish counts. Whether the model wears this now.
    Varnis::Task<bool> ChangeAvatar(Varnis::Ref<PartMap> worn);

    // About its own Y, in degrees: by so much, or to there.
    void RotationModelY(float angle);
    void SetRotationY(float angle);

    void Clear() override;
    void Dispose() override;

private:
    void MakeRoot();
    void AimCamera();
    void Take(const ObjectHandle& model);

    int wish_ = 0;  // of outfits
    bool autoDestroyModel_ = false;
    ObjectHandle root_;
    ObjectHandle model_;
    Engine::Handle<Engine::MeshRenderer> background_;
    Engine::Handle<Engine::Camera> camera_;
    Engine::Handle<Engine::Animator> cameraAnimator_;
    Kui::Ref<Kui::Image> image_;
};

}  // namespace Quen
