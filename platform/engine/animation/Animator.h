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

// Moves the objects below its own as a controller says: those that its clips name, but none that stands below
// another animator. A bone without a name is its own object, as for a camera. Without a controller, all calls
// do nothing.
//
// What code plays counts at once for the next question. Its time goes on while nobody sees the figure. States
// and parameters are named by NameHash, states also with their layer: NameHash("Base.Walk").
class Animator final : public Component {
public:
    using Component::Component;
    ~Animator() override;

    const std::shared_ptr<AnimatorController>& Controller() const noexcept { return controller_; }
    // Begins anew, with all bones at rest. std::invalid_argument for one that AnimatorController::Check
    // refuses.
    void SetController(std::shared_ptr<AnimatorController> controller);

    float Speed = 1;  // 0 halts it

    // ---- Parameters. Unknown ones are 0 and stay so. A switch is 0 or 1.

    float Get(std::int32_t parameter) const noexcept;
    void Set(std::int32_t parameter, float value) noexcept;
    float Get(std::string_view parameter) const noexcept { return Get(NameHash(parameter)); }
    void Set(std::string_view parameter, float value) noexcept { Set(NameHash(parameter), value); }

    // ---- States. An unknown one changes nothing and is an error in the log.

    struct StateInfo {
        std::int32_t Hash = 0;  // 0 for none
        std::int32_t PathHash = 0;
        float Time = 0;    // in lengths of the state; grows beyond 1, whether it loops or not
        float Length = 0;  // in seconds, at the present mix and speed
    };

    void Play(std::int32_t state, int layer = 0, float time = 0);
    void Play(std::string_view state, int layer = 0, float time = 0) { Play(NameHash(state), layer, time); }
    // From the pose that shows, in so many seconds or in a share of the new state's length. During a fade,
    // the state that is left stays the current one, and the new one takes the place of the target.
    void CrossFade(std::int32_t state, float seconds, int layer = 0, float time = 0);
    void CrossFadeByLength(std::int32_t state, float share, int layer = 0, float time = 0);

    StateInfo Current(int layer = 0) const;
    // The one to which it fades.
    StateInfo Next(int layer = 0) const;
    bool IsFading(int layer = 0) const { return Next(layer).Hash != 0; }

    // Looks for the bones again, by their names, after some have come or gone. New ones are at rest where
    // they stand.
    void Rebind();
    // Puts all bones back where they were before anything moved them, until the next drawing. Who takes bind
    // poses from them does this first.
    void PutAtRest();
    // Goes on by so many seconds and moves the bones. Every frame does this by itself.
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
        double Time = 0;  // goes on for hours
    };
    struct Layer {
        Playing Now;
        Playing Next{-1, 0};  // -1 when it does not fade
        float Faded = 0;      // in seconds
        float FadeSeconds = 0;
        bool IsFromFrozen = false;  // the fade began in the middle of another one
        std::vector<BonePose> Frozen;
        std::vector<BonePose> Shown;
        std::vector<bool> Moves;  // bones; empty for all
    };
    // A clip and how much it counts.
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
    // Adds what a state shows now to `parts_`.
    void CollectParts(const Playing& playing, int layer) const;
    // Changes `poses`, which are those of the layers below.
    void Pose(const Playing& playing, int layer, std::vector<BonePose>& poses) const;
    void Show(Layer& layer, int number);
    void MoveBones() const;

    std::shared_ptr<AnimatorController> controller_;
    std::shared_ptr<const AnimatorPlan> plan_;
    std::vector<float> parameters_;
    std::vector<Layer> layers_;
    std::vector<Bone> bones_;
    std::vector<std::vector<int>> bonesOfClips_;  // -1 for one that is missing
    bool isBound_ = false;
    bool hasMoved_ = false;

    // Room that is used again.
    std::vector<BonePose> poses_;
    std::vector<BonePose> from_;
    std::vector<BonePose> to_;
    mutable std::vector<BonePose> sampled_;
    mutable std::vector<Part> parts_;
};

}  // namespace Engine
