/*
 * Plays the states of a controller and writes the resulting poses to the bones. OnAnimate leads to
 * Advance, which binds the bones when needed, moves each layer's time on, lets Show lay the layer
 * over the result of those before it, and finally moves the objects. Play, CrossFade and Set only
 * change what the next pass reads. The entries of poses_, from_, to_ and a layer's Moves follow
 * the order of bones_, so Bind discards what was recorded by index. parts_ and sampled_ are
 * scratch buffers that the next call overwrites.
 */
#include "platform/engine/animation/Animator.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/Application.h"
#include "platform/engine/animation/AnimatorPlan.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

// The weight of a motion in a mix, from 0 to 1: 1 at its own place, and 0 at the place of any other motion.
float WeightOf(const std::vector<AnimatorPlan::Motion>& mixed, std::size_t index, const Vector2& place) {
    // Each other motion lowers the weight along the line towards it. With motions at (0, 0) and
    // (1, 0) and the place (0.25, 0), gone is 0.25 for the first and 0.75 for the second, which
    // gives the weights 0.75 and 0.25.
    float weight = 1;
    for (std::size_t i = 0; i < mixed.size(); ++i) {
        const Vector2 way = mixed[i].Place - mixed[index].Place;
        const float square = way.LengthSquared();
        // Motions at the same place would divide by zero; they do not limit each other.
        if (i == index || square == 0) continue;
        const float gone = Vector2::Dot(place - mixed[index].Place, way) / square;
        weight = std::min(weight, std::clamp(1 - gone, 0.0f, 1.0f));
    }
    return weight;
}

bool Holds(const AnimatorPlan::Condition& condition, float value) {
    using enum AnimatorController::Test;
    switch (condition.Test) {
        case Above:
            return value > condition.Value;
        case Below:
            return value < condition.Value;
        case Equal:
            return value == condition.Value;
        case Unequal:
            return value != condition.Value;
        case On:
            return value != 0;
        case Off:
            return value == 0;
    }
    return false;
}

// Starts and ends a fade without a jerk, since the slope is 0 at both ends: 0.25 gives 0.156 and
// 0.5 gives 0.5.
float Soft(float share) {
    return share * share * (3 - 2 * share);
}

}  // namespace

Animator::~Animator() = default;

void Animator::SetController(std::shared_ptr<AnimatorController> controller) {
    // Made first, so that an exception leaves the old controller in place. PutAtRest then needs
    // the old bones_, and clearing them makes Bind record the rest poses afresh from objects that
    // are at rest.
    auto plan = controller ? std::make_shared<const AnimatorPlan>(*controller) : nullptr;
    PutAtRest();
    bones_.clear();
    controller_ = std::move(controller);
    plan_ = std::move(plan);
    Begin();
}

void Animator::OnCreated() {
    // This may be a copy, whose original had already moved its bones. The copy's own object is left out,
    // since it has its own place.
    std::erase_if(bones_, [&](const Bone& bone) { return bone.Object.Get() == &Object(); });
    PutAtRest();
    // Describe carries the controller but not the plan, so a copy has to build its own.
    if (controller_ && !plan_) SetController(controller_);
}

void Animator::Begin() {
    parameters_.clear();
    layers_.clear();
    isBound_ = hasMoved_ = false;
    if (!plan_) return;
    for (const auto& parameter : controller_->Parameters) parameters_.push_back(parameter.Value);
    layers_.resize(plan_->Layers.size());
}

// ---- Bones

void Animator::Rebind() {
    isBound_ = hasMoved_ = false;
    AnimateBeforeDrawing();
}

void Animator::PutAtRest() {
    for (const Bone& bone : bones_)
        if (bone.Object)
            bone.Object->Transform().SetLocal(bone.Rest.Position, bone.Rest.Rotation, bone.Rest.Scale);
    hasMoved_ = false;
    AnimateBeforeDrawing();
}

void Animator::Bind() {
    isBound_ = true;
    // Has to come before AddBone, since FindBone follows the object of each entry and a destroyed
    // one would be null. Objects moved out from under the animator are dropped as well.
    std::erase_if(bones_, [&](const Bone& bone) {
        return !bone.Object ||
               (bone.Object.Get() != &Object() && !bone.Object->Transform().IsBelow(Object()));
    });
    AddBone(Object());
    FindBones(Object());
    // Reserved now, so that no later frame allocates memory.
    from_.reserve(bones_.size());
    to_.reserve(bones_.size());
    parts_.reserve(plan_->Clips.size());
    bonesOfClips_.clear();
    for (const auto& clip : plan_->Clips) {
        // Maps a clip's bones to bones_: the names a, b, c with no object called b may give 0, -1,
        // 1. The -1 keeps the positions in step with the clip's poses.
        std::vector<int>& bones = bonesOfClips_.emplace_back();
        for (const std::string& name : clip->Bones) {
            const std::size_t bone = FindBone(name);
            bones.push_back(bone < bones_.size() ? static_cast<int>(bone) : -1);
        }
    }
    for (std::size_t i = 0; i < layers_.size(); ++i) {
        const std::vector<std::string>& names = controller_->Layers[i].Bones;
        Layer& layer = layers_[i];
        // Both recorded poses follow the old order of bones_; a fade under way goes on from the
        // state in Now instead.
        layer.Shown.clear();
        layer.Frozen.reserve(bones_.size());
        layer.IsFromFrozen = false;
        layer.Moves.clear();
        for (std::size_t bone = 0; !names.empty() && bone < bones_.size(); ++bone) {
            // Naming an object in a layer includes everything below it: the search climbs from the
            // bone to the animator's object and stops at the first listed name. Without names,
            // Moves stays empty and the layer moves every bone.
            const GameObject* object = bones_[bone].Object.Get();
            while (object && std::ranges::find(names, object->Name()) == names.end())
                object = object == &Object() ? nullptr : object->Transform().Parent();
            layer.Moves.push_back(object != nullptr);
        }
    }
}

void Animator::FindBones(GameObject& object) {
    for (GameObject* const child : object.Transform().Children()) {
        if (child->GetComponent<Animator>()) continue;
        AddBone(*child);
        FindBones(*child);
    }
}

// Adds an object if some clip moves it. Bones that were known before keep their pose at rest. Of two bones
// with the same name, only the first is moved.
void Animator::AddBone(GameObject& object) {
    const std::string_view name = NameOf(object);
    const bool isMoved = std::ranges::any_of(plan_->Clips, [&](const auto& clip) {
        return std::ranges::find(clip->Bones, name) != clip->Bones.end();
    });
    if (!isMoved || FindBone(name) < bones_.size()) return;
    const Transform& place = object.Transform();
    bones_.push_back({object, {place.LocalPosition(), place.LocalRotation(), place.LocalScale()}});
}

std::string_view Animator::NameOf(const GameObject& bone) const {
    return &bone == &Object() ? std::string_view() : bone.Name();
}

std::size_t Animator::FindBone(std::string_view name) const {
    const auto found =
        std::ranges::find(bones_, name, [&](const Bone& bone) { return NameOf(*bone.Object); });
    return static_cast<std::size_t>(found - bones_.begin());
}

// ---- Questions and orders

float Animator::Get(std::int32_t parameter) const noexcept {
    if (!plan_) return 0;
    const auto found = std::ranges::find(plan_->Parameters, parameter);
    return found != plan_->Parameters.end()
               ? parameters_[static_cast<std::size_t>(found - plan_->Parameters.begin())]
               : 0;
}

void Animator::Set(std::int32_t parameter, float value) noexcept {
    if (!plan_) return;
    const auto found = std::ranges::find(plan_->Parameters, parameter);
    if (found != plan_->Parameters.end())
        parameters_[static_cast<std::size_t>(found - plan_->Parameters.begin())] = value;
}

const Animator::Layer* Animator::LayerAt(int layer) const noexcept {
    const auto index = static_cast<std::size_t>(layer);
    return layer >= 0 && index < layers_.size() ? &layers_[index] : nullptr;
}

int Animator::FindState(std::int32_t state, int layer) const {
    if (!plan_) return -1;
    if (LayerAt(layer)) {
        const auto& states = plan_->Layers[static_cast<std::size_t>(layer)].States;
        for (std::size_t i = 0; i < states.size(); ++i)
            if (states[i].Hash == state || states[i].PathHash == state) return static_cast<int>(i);
    }
    Application::Current().Log().Error("The animator of " + Object().Name() + " has no such state on layer " +
                                       std::to_string(layer));
    return -1;
}

void Animator::Play(std::int32_t state, int layer, float time) {
    const int found = FindState(state, layer);
    if (found < 0) return;
    Layer& played = layers_[static_cast<std::size_t>(layer)];
    played.Now = {found, std::isfinite(time) ? time : 0};
    played.Next.State = -1;
    played.IsFromFrozen = false;
}

void Animator::CrossFade(std::int32_t state, float seconds, int layer, float time) {
    const int found = FindState(state, layer);
    if (found >= 0) Fade(found, seconds, layer, time);
}

void Animator::CrossFadeByLength(std::int32_t state, float share, int layer, float time) {
    const int found = FindState(state, layer);
    // The share refers to the target: 0.25 of a motion of 2 seconds fades for 0.5 seconds,
    // whatever the state's speed.
    if (found >= 0) Fade(found, share * LengthOf({found, 0}, layer), layer, time);
}

void Animator::Fade(int state, float seconds, int layer, float time) {
    Layer& fading = layers_[static_cast<std::size_t>(layer)];
    if (!std::isfinite(time)) time = 0;
    // Catches NaN too, and keeps FadeSeconds above 0, since Show divides by it.
    if (!(seconds > 0)) {
        fading.Now = {state, time};
        fading.Next.State = -1;
        fading.IsFromFrozen = false;
        return;
    }
    // A fade that interrupts another starts from the mix last shown, held still, so the bones do
    // not jump. After a Bind nothing has been shown yet, and the fade starts from Now.
    if (fading.Next.State >= 0 && !fading.Shown.empty()) {
        fading.Frozen = fading.Shown;
        fading.IsFromFrozen = true;
    }
    fading.Next = {state, time};
    fading.Faded = 0;
    fading.FadeSeconds = seconds;
}

Animator::StateInfo Animator::Current(int layer) const {
    const Layer* const asked = LayerAt(layer);
    return asked ? InfoOf(asked->Now, layer) : StateInfo();
}

Animator::StateInfo Animator::Next(int layer) const {
    const Layer* const asked = LayerAt(layer);
    return asked && asked->Next.State >= 0 ? InfoOf(asked->Next, layer) : StateInfo();
}

Animator::StateInfo Animator::InfoOf(const Playing& playing, int layer) const {
    const auto& state =
        plan_->Layers[static_cast<std::size_t>(layer)].States[static_cast<std::size_t>(playing.State)];
    const float speed = std::abs(SpeedOf(playing, layer));
    return {state.Hash, state.PathHash, static_cast<float>(playing.Time),
            LengthOf(playing, layer) / (speed > 0 ? speed : 1)};
}

// ---- Time

void Animator::OnAnimate() {
    // The first pass after a start or a rest shows the beginning without adding time.
    const bool isFirst = !std::exchange(hasMoved_, true);
    Advance(isFirst ? 0 : static_cast<float>(Application::Current().Loop().FrameSeconds()) * Speed);
}

void Animator::Advance(float seconds) {
    if (!plan_) return;
    if (!isBound_) Bind();
    poses_.resize(bones_.size());
    // Starts from rest each frame, so that a bone no layer moves returns there and added layers do
    // not pile up.
    std::ranges::transform(bones_, poses_.begin(), &Bone::Rest);
    for (std::size_t i = 0; i < layers_.size(); ++i) {
        Advance(layers_[i], static_cast<int>(i), seconds);
        Show(layers_[i], static_cast<int>(i));
    }
    MoveBones();
}

void Animator::Advance(Layer& layer, int number, float seconds) {
    const auto goOn = [&](Playing& playing) {
        // Time counts in lengths: 0.1 seconds at speed 2 in a motion of 0.5 seconds add 0.4. A
        // step that is NaN or infinite is skipped, since it would spoil Time for good.
        const float way = seconds * SpeedOf(playing, number) / LengthOf(playing, number);
        if (std::isfinite(way)) playing.Time += way;
    };
    goOn(layer.Now);
    if (layer.Next.State < 0) return TakeTransitions(layer, number);
    goOn(layer.Next);
    // Also with a negative Speed, where time runs backwards, a fade has to end.
    layer.Faded += std::abs(seconds);
    if (layer.Faded < layer.FadeSeconds) return;
    layer.Now = std::exchange(layer.Next, {-1, 0});
    layer.IsFromFrozen = false;
}

void Animator::TakeTransitions(Layer& layer, int number) {
    const AnimatorPlan::Layer& plan = plan_->Layers[static_cast<std::size_t>(number)];
    const auto take = [&](const std::vector<AnimatorPlan::Transition>& transitions, bool mayStay) {
        for (const AnimatorPlan::Transition& transition : transitions) {
            // Time is not wrapped, so an After of 0.9 is also passed at 1.4, in the second round
            // of a loop. Transitions from anywhere must not lead to the current state, or they
            // would restart it while their conditions hold.
            if (layer.Now.Time < transition.After || (!mayStay && transition.Target == layer.Now.State))
                continue;
            const auto holds = [&](const AnimatorPlan::Condition& condition) {
                return Holds(condition, parameters_[static_cast<std::size_t>(condition.Parameter)]);
            };
            if (!std::ranges::all_of(transition.Conditions, holds)) continue;
            // Triggers are used up only by the transition that is taken; one whose other
            // conditions fail stays set. Layers share parameters_, so an earlier layer can use up
            // a trigger before a later layer sees it.
            for (const auto& condition : transition.Conditions) {
                const auto parameter = static_cast<std::size_t>(condition.Parameter);
                if (controller_->Parameters[parameter].Kind == AnimatorController::Kind::Trigger)
                    parameters_[parameter] = 0;
            }
            Fade(transition.Target, transition.Seconds, number, 0);
            return true;
        }
        return false;
    };
    if (!take(plan.FromAnywhere, false))
        take(plan.States[static_cast<std::size_t>(layer.Now.State)].Transitions, true);
}

float Animator::SpeedOf(const Playing& playing, int layer) const {
    const auto& state =
        plan_->Layers[static_cast<std::size_t>(layer)].States[static_cast<std::size_t>(playing.State)];
    return state.SpeedParameter < 0
               ? state.Speed
               : state.Speed * parameters_[static_cast<std::size_t>(state.SpeedParameter)];
}

float Animator::LengthOf(const Playing& playing, int layer) const {
    CollectParts(playing, layer);
    // Clips of 1 and 2 seconds with weights 0.75 and 0.25 give 1.25. A state without clips counts
    // as 1 second, since Advance divides by the result.
    float length = 0;
    for (const Part& part : parts_)
        length += part.Weight * plan_->Clips[static_cast<std::size_t>(part.Clip)]->Length;
    return length > 0 ? length : 1;
}

// ---- Poses

void Animator::CollectParts(const Playing& playing, int layer) const {
    parts_.clear();
    const auto collect = [&](const auto& self, const AnimatorPlan::Motion& motion, float weight) -> void {
        if (motion.Clip >= 0) parts_.push_back({motion.Clip, weight});
        if (motion.Mixed.empty()) return;
        const auto value = [&](int parameter) {
            return parameter >= 0 ? parameters_[static_cast<std::size_t>(parameter)] : 0;
        };
        const Vector2 place{value(motion.Parameters[0]), value(motion.Parameters[1])};
        // The weights of three or more motions need not add up to 1, so they are divided by their
        // sum: 0.75 of a sum of 1.5 inside a branch of weight 0.5 becomes 0.25. If no motion has
        // weight, nothing is collected.
        float sum = 0;
        for (std::size_t i = 0; i < motion.Mixed.size(); ++i) sum += WeightOf(motion.Mixed, i, place);
        for (std::size_t i = 0; i < motion.Mixed.size() && sum > 0; ++i)
            if (const float own = WeightOf(motion.Mixed, i, place); own > 0)
                self(self, motion.Mixed[i], weight * own / sum);
    };
    collect(
        collect,
        plan_->Layers[static_cast<std::size_t>(layer)].States[static_cast<std::size_t>(playing.State)].Motion,
        1);
}

void Animator::Pose(const Playing& playing, int layer, std::vector<BonePose>& poses) const {
    CollectParts(playing, layer);
    float weight = 0;
    for (const Part& part : parts_) {
        const AnimationClip& clip = *plan_->Clips[static_cast<std::size_t>(part.Clip)];
        const std::vector<int>& bones = bonesOfClips_[static_cast<std::size_t>(part.Clip)];
        sampled_.resize(std::max(sampled_.size(), bones.size()));
        clip.Sample(playing.Time, sampled_.data());
        weight += part.Weight;
        for (std::size_t i = 0; i < bones.size(); ++i) {
            if (bones[i] < 0) continue;
            BonePose& pose = poses[static_cast<std::size_t>(bones[i])];
            // Keeps a running average: weights 0.5, 0.25 and 0.25 are mixed in with 1, 1/3 and
            // 1/4. The first clip thus replaces the starting pose, which remains only in bones
            // that it does not move.
            pose = BonePose::Mix(pose, sampled_[i], part.Weight / weight);
        }
    }
}

void Animator::Show(Layer& layer, int number) {
    const AnimatorController::Layer& description = controller_->Layers[static_cast<std::size_t>(number)];
    // Bones that no clip moves keep the result of the layers before. An added layer starts from
    // rest instead, so that such bones add nothing.
    const auto startFrom = [&](std::vector<BonePose>& poses) {
        poses = poses_;
        if (description.IsAdded) std::ranges::transform(bones_, poses.begin(), &Bone::Rest);
    };
    if (layer.IsFromFrozen && layer.Next.State >= 0) {
        from_ = layer.Frozen;
    } else {
        startFrom(from_);
        Pose(layer.Now, number, from_);
    }
    if (layer.Next.State >= 0) {
        startFrom(to_);
        Pose(layer.Next, number, to_);
        const float share = Soft(std::clamp(layer.Faded / layer.FadeSeconds, 0.0f, 1.0f));
        for (std::size_t i = 0; i < from_.size(); ++i) from_[i] = BonePose::Mix(from_[i], to_[i], share);
    }
    // Recorded before Moves and Weight are applied, since a frozen pose passes through them again
    // in later frames.
    layer.Shown = from_;
    for (std::size_t i = 0; i < poses_.size(); ++i) {
        if (!layer.Moves.empty() && !layer.Moves[i]) continue;
        const BonePose shown =
            description.IsAdded ? BonePose::Add(poses_[i], bones_[i].Rest, from_[i]) : from_[i];
        poses_[i] = description.Weight < 1 ? BonePose::Mix(poses_[i], shown, description.Weight) : shown;
    }
}

void Animator::MoveBones() const {
    for (std::size_t i = 0; i < bones_.size(); ++i)
        if (GameObject* const bone = bones_[i].Object.Get())
            bone->Transform().SetLocal(poses_[i].Position, poses_[i].Rotation, poses_[i].Scale);
}

void Animator::Bone::Describe(Fields& fields) {
    fields("object", Object);
    fields("position", Rest.Position);
    fields("rotation", Rest.Rotation);
    fields("scale", Rest.Scale);
}

void Animator::Describe(Fields& fields) {
    fields("controller", controller_);
    fields("speed", Speed);
    // The rest poses go along because a copy may be made while the bones are displaced; OnCreated
    // puts them back.
    fields("bones", bones_);
}

}  // namespace Engine
