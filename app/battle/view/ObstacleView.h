#pragma once

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightAudio.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "app/battle/view/ObstacleShows.h"
#include "platform/engine/scene/Component.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Base of the components that show how an obstacle acts. They belong to the object of its entity, and are
// destroyed with it.
class ObstacleView : public Engine::Component, public Varnis::ListenerOwner {
public:
    ObstacleView(Engine::GameObject& object, Lockstep::EntityRef entity, const ObstacleShow& show)
        : Component(object), entity_(entity), show_(show) {}

    // Whether the view hides what is drawn while the obstacle is away. Its object stays switched on then, so
    // that the view hears when the obstacle comes back. Other obstacles are switched off with their collider.
    static constexpr bool HidesItself = false;

protected:
    const ObstacleShow& Show() const noexcept { return show_; }
    Lockstep::EntityRef Entity() const noexcept { return entity_; }
    // Whether an event about `entity` is for this component. False while the component is off.
    bool IsMe(Lockstep::EntityRef entity) const { return entity == entity_ && IsOn(); }

    // A component of the entity in the predicted frame; null when there is none.
    template <class T>
    const T* Find() const {
        const Simulation::Frame* const frame = FightBase::PredictedFrame();
        return frame ? frame->TryGet<T>(entity_) : nullptr;
    }
    template <auto Method, class TEvent, class TView>
    static void Listen(TView& view) {
        BattleRuns::Instance().Runners().Events().Of<TEvent>().template Add<Method>(&view);
    }

    // Plays an effect once, with its sound, at a place in the world.
    static void PlayEffect(const SkillEffectSet& effect, const Engine::Vector3& position,
                           std::function<void(FightEffect&)> callback = nullptr);
    // Plays the hum of the obstacle while it is at work. Call it once a frame.
    void Hum(bool isAtWork);

private:
    const Lockstep::EntityRef entity_;
    const ObstacleShow& show_;
    Engine::Handle<FightAudio> hum_;
};

// Shows or hides an object and all below it. Their components stay on.
void SetShown(const Engine::GameObject& object, bool isShown);

}  // namespace Fight
