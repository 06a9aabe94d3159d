#pragma once

#include <vector>

#include "app/battle/view/FightEffectCtrl.h"
#include "base/events/Event.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/view/Renderers.h"
#include "platform/lockstep/entities/EntityRef.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Adds the effects of a whole course: splashes and rings on its water, and balls that appear and melt.
// `course` is its root object.
void AddCourseEffects(Engine::GameObject& course);
// Lets the water notice this object, by an upright capsule. Lengths are in metres.
void AddSwimmer(Engine::GameObject& object, const Engine::Vector3& centre, float height, float width);

// Keeps its object, from which the sea is heard, right below the listener.
class Surf final : public Engine::Component {
public:
    using Component::Component;

private:
    void OnUpdate() override;
};

// Plays an effect where something enters the trigger of its object, `height` metres above that object.
class FightTriggerEnterEffect final : public Engine::Component {
public:
    FightTriggerEnterEffect(Engine::GameObject& object, SkillEffectSet effect, float height)
        : Component(object), fightEffect_(std::move(effect)), height_(height) {}

private:
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;

    const SkillEffectSet fightEffect_;
    const float height_;  // in metres
};

// Lets an effect follow whatever is in the trigger of its object, `height` metres above that object. After
// two seconds the effect ends, since things sink.
class FightTriggerStayEffect final : public Engine::Component {
public:
    FightTriggerStayEffect(Engine::GameObject& object, SkillEffectSet effect, float height)
        : Component(object), fightEffect_(std::move(effect)), height_(height) {}

private:
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;
    void OnDestroyed() override;
    void Begin(const Engine::Collider* who, FightEffect& effect);
    static void End(FightEffect& effect);

    const SkillEffectSet fightEffect_;
    const float height_;
    struct Swimmer {
        const Engine::Collider* Who;
        Engine::Handle<FightEffect> Effect;
        float Left = 2;  // seconds until the effect ends
    };
    std::vector<Swimmer>::iterator Find(const Engine::Collider* who);
    std::vector<Swimmer> colliderEffects_;
};

// Plays an effect when its object first touches something, and then scales the object to nothing.
class WeakOutEnterWater final : public Engine::Component {
public:
    WeakOutEnterWater(Engine::GameObject& object, SkillEffectSet effect)
        : Component(object), fightEffect_(std::move(effect)) {}

private:
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;

    const SkillEffectSet fightEffect_;
};

// Plays an effect at each EventShowEffect of one type.
class DetsimEventTriggerEffect final : public Engine::Component, public Varnis::ListenerOwner {
public:
    DetsimEventTriggerEffect(Engine::GameObject& object, Simulation::EffectType type, SkillEffectSet effect)
        : Component(object), effectType_(type), fightEffect_(std::move(effect)) {}

private:
    void OnCreated() override;
    void OnShowEffect(Simulation::EventShowEffect& event);

    const Simulation::EffectType effectType_;
    const SkillEffectSet fightEffect_;
};

// Plays an effect at each new ball, a tenth of a second after its event. A ball gets its object only after
// the event, so this component belongs to the course.
class EntityComponentItemIceBall final : public Engine::Component, public Varnis::ListenerOwner {
public:
    EntityComponentItemIceBall(Engine::GameObject& object, SkillEffectSet effect)
        : Component(object), fightEffect_(std::move(effect)) {}

private:
    struct NewBall {
        Lockstep::EntityRef Entity;
        float Left;  // seconds
    };

    void OnCreated() override;
    void OnUpdate() override;
    void OnShowIceBall(Simulation::EventShowIceBall& event);

    static constexpr float delayTime = 0.1f;
    const SkillEffectSet fightEffect_;
    std::vector<NewBall> balls_;
};

// The light on the best player of a round.
class FightEffectBestLight final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<Engine::GameObject> effectGo;
    void Show() { SetActive(true); }
    void Hide() { SetActive(false); }

private:
    void SetActive(bool active) {
        if (effectGo) effectGo->SetActive(active);
    }
};

}  // namespace Fight
