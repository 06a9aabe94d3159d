#pragma once

#include <vector>

#include "app/battle/view/FightEffectCtrl.h"
#include "base/events/Event.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/view/Renderers.h"
#include "platform/lockstep/entities/EntityRef.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Adds what a whole course shows by itself: splashes and rings on its water, balls that come and melt.
// `course` is the object that all of it stands below.
void AddCourseEffects(Engine::GameObject& course);
// Lets the water notice this object. It is round, and stands upright.
void AddSwimmer(Engine::GameObject& object, const Engine::Vector3& centre, float height, float width);

// Keeps its object, and the loop on it, right below the listener: the sea is everywhere.
class Surf final : public Engine::Component {
public:
    using Component::Component;

private:
    void OnUpdate() override;
};

// Plays an effect wherever something comes into the trigger of its object, at the height of that.
class FightTriggerEnterEffect final : public Engine::Component {
public:
    FightTriggerEnterEffect(Engine::GameObject& object, SkillEffectSet effect, float height)
        : Component(object), fightEffect_(std::move(effect)), height_(height) {}

private:
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;

    const SkillEffectSet fightEffect_;
    const float height_;  // above its object
};

// Lets an effect follow whoever is in the trigger of its object, at the height of that. Who stays for long
// has sunk.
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
        float Left = 2;  // seconds until he has sunk
    };
    std::vector<Swimmer>::iterator Find(const Engine::Collider* who);
    std::vector<Swimmer> colliderEffects_;
};

// The same as the first one for the stands of those who are out: it happens once, and then the object is as
// good as gone.
class WeakOutEnterWater final : public Engine::Component {
public:
    WeakOutEnterWater(Engine::GameObject& object, SkillEffectSet effect)
        : Component(object), fightEffect_(std::move(effect)) {}

private:
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;

    const SkillEffectSet fightEffect_;
};

// Plays an effect where the rules want one of that type.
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

// Shows new balls, a moment after they have come in. A ball gets its object only after that event, so this
// belongs to the course.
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

// The light of whoever is the best of a round.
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
