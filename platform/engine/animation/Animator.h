#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/engine/animation/AnimatorController.h"
#include "platform/engine/animation/NameHash.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

struct AnimatorPlan;

// Moves the objects below its own as a controller says: those that the clips name, except below another
// animator. In a clip, a bone without a name is the animator's own object, as for a camera. Without a
// controller, all calls do nothing.
//
// After Play, Current() returns the new state at once. Time also passes while the figure is not visible.
// States and parameters are identified by NameHash, states also with their layer: NameHash("Base.Walk").
class Animator final : public Component {
public:
    using Component::Component;
    ~Animator() override;

    const std::shared_ptr<AnimatorController>& Controller() const noexcept { return controller_; }
    // Starts the controller from its first states, with all bones at rest. Throws std::invalid_argument for a
    // controller that AnimatorController::Check refuses.
    void SetController(std::shared_ptr<AnimatorController> controller);

    float Speed = 1;  // a factor; 0 halts all motions

    // ---- Parameters. Unknown ones are 0 and stay so. A switch is 0 or 1.

    float Get(std::int32_t parameter) const noexcept;
    void Set(std::int32_t parameter, float value) noexcept;
    float Get(std::string_view parameter) const noexcept { return Get(NameHash(parameter)); }
    void Set(std::string_view parameter, float value) noexcept { Set(NameHash(parameter), value); }

    // ---- States. An unknown one changes nothing and is an error in the log.

    struct StateInfo {
        std::int32_t Hash = 0;  // 0 for no state
        std::int32_t PathHash = 0;
        float Time = 0;    // in lengths of the state; grows beyond 1, also without a loop
        float Length = 0;  // in seconds, at the current mix and speed
    };

    void Play(std::int32_t state, int layer = 0, float time = 0);
    void Play(std::string_view state, int layer = 0, float time = 0) { Play(NameHash(state), layer, time); }
    // Fades from the visible pose to a state, in seconds or in a share of the new state's length. During the
    // fade, Current() is still the old state and Next() the new one.
    void CrossFade(std::int32_t state, float seconds, int layer = 0, float time = 0);
    void CrossFadeByLength(std::int32_t state, float share, int layer = 0, float time = 0);

    StateInfo Current(int layer = 0) const;
    // The state to which the layer fades. Its Hash is 0 when there is no fade.
    StateInfo Next(int layer = 0) const;
    bool IsFading(int layer = 0) const { return Next(layer).Hash != 0; }

    // Looks for the bones again, by their names. Call it after objects below the animator have been added or
    // removed. The current place of a new bone is its place at rest.
    void Rebind();
    // Puts all bones back where they were before the animator moved them, until the next drawing. Call it
    // before bind poses are computed from the bones.
    void PutAtRest();
    // Advances all motions by some seconds and moves the bones. Called by every frame.
    void Advance(float seconds);

    void Describe(Fields& fields) override;

private:
    struct Bone {
        Handle<GameObject> Object;
        BonePose Rest;

        void Describe(Fields& fields);
    };
    struct Playing {
        int State = 0;
        double Time = 0;  // in lengths of the state; a double, since it can grow for hours
    };
    struct Layer {
        Playing Now;
        Playing Next{-1, 0};  // State is -1 without a fade
        float Faded = 0;      // in seconds
        float FadeSeconds = 0;
        bool IsFromFrozen = false;  // the fade began during another one, from the pose in Frozen
        std::vector<BonePose> Frozen;
        std::vector<BonePose> Shown;
        std::vector<bool> Moves;  // by bone, whether the layer moves it; empty for all
    };
    // A clip and its weight in the current mix.
    struct Part {
        int Clip;
        float Weight;
    };

    void OnCreated() override;
    void OnAnimate() override;

    void Begin();
    void Bind();
    void FindBones(GameObject& object);
    void AddBone(GameObject& object);
    std::string_view NameOf(const GameObject& bone) const;
    std::size_t FindBone(std::string_view name) const;
    const Layer* LayerAt(int layer) const noexcept;
    int FindState(std::int32_t state, int layer) const;
    void Fade(int state, float seconds, int layer, float time);
    StateInfo InfoOf(const Playing& playing, int layer) const;
    float LengthOf(const Playing& playing, int layer) const;
    float SpeedOf(const Playing& playing, int layer) const;
    void Advance(Layer& layer, int number, float seconds);
    void TakeTransitions(Layer& layer, int number);
    // Fills `parts_` with the clips that a state mixes now.
    void CollectParts(const Playing& playing, int layer) const;
    // Applies a state to `poses`, which hold the result of the layers below.
    void Pose(const Playing& playing, int layer, std::vector<BonePose>& poses) const;
    void Show(Layer& layer, int number);
    void MoveBones() const;

    std::shared_ptr<AnimatorController> controller_;
    std::shared_ptr<const AnimatorPlan> plan_;
    std::vector<float> parameters_;
    std::vector<Layer> layers_;
    std::vector<Bone> bones_;
    std::vector<std::vector<int>> bonesOfClips_;  // for each clip, the indices of its bones; -1 if missing
    bool isBound_ = false;
    bool hasMoved_ = false;

    // Kept for their memory only.
    std::vector<BonePose> poses_;
    std::vector<BonePose> from_;
    std::vector<BonePose> to_;
    mutable std::vector<BonePose> sampled_;
    mutable std::vector<Part> parts_;
};

}  // namespace Engine
