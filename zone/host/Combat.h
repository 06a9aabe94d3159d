#pragma once

#include "zone/host/World.h"

namespace Varnis::Game3D::Host {

// Skills, blows, buffs, auras and spells: what units do to each other.
class Combat {
public:
    explicit Combat(World& world) : world_(world) {}

    // One step of a unit, and one of all spells.
    void Update(Unit& unit);
    void UpdateSpells();

    // Lets the unit use a skill. False if it cannot use that skill now.
    bool Launch(Unit& unit, std::int32_t skill, std::uint32_t target, const std::optional<Vector3>& place);
    // A flag of a skill that allows something else to break it off. Null for things that have to wait until
    // the skill is over.
    using Permission = bool SkillActionFlags::*;
    // Breaks off the skill that the unit plays, if there is one. False if the skill does not permit it.
    bool BreakOff(Unit& unit, Permission permission);
    // A client plays the skills of its unit first, and its messages take varying time. If the skill gives
    // this permission very soon, the unit plays on to that moment at once, since it has probably come for the
    // client.
    void CatchUp(Unit& unit, Permission permission);

    void AddBuff(Unit& unit, const Ref<Misc::LaunchBuff>& launch, std::uint32_t sender);
    // With the sender 0, ends the buffs of all senders.
    void StopBuff(Unit& unit, std::int32_t buff, std::uint32_t sender, std::uint8_t reason);
    void LaunchSpell(Unit& launcher, const Ref<Misc::LaunchSpell>& launch, std::uint32_t target,
                     const std::optional<Vector3>& place);
    void Summon(const Unit& master, const Ref<Misc::SummonUnit>& summon);

    // Called when a unit has died. `killer` may be null.
    std::function<void(Unit& unit, Unit* killer)> OnDeath;

private:
    // Whether something with a chance of so many percent happens this time.
    bool Happens(float percent) { return percent >= 100 || world_.Random.NextDouble() * 100 < percent; }
    void PlayOn(Unit& unit, std::int32_t timeMS);
    static void BeginAction(Play& play);
    static void StopPlaying(Unit& unit);
    void DoKeyFrame(Unit& unit, const Template::UnitActionData_KeyFrame& frame);
    Push PushOf(const Misc::StartMove& move, float direction) const;
    void Strike(Unit& unit, const Ref<Misc::AttackProp>& attack);
    // The attack comes from the place `from`, in `direction`. The attacker may be gone by now.
    void Hit(Unit& unit, const Ref<Misc::AttackProp>& attack, std::uint32_t attacker, const Vector3& from,
             float direction);
    void UpdateBuffs(Unit& unit);
    void UpdateRates(Unit& unit);
    void UpdateAuras(Unit& unit);
    void UpdateSpell(Spell& spell);
    void SpellHits(Spell& spell, const Ref<Template::SpellTemplate_KeyFrame>& frame, Unit& unit);

    World& world_;
};

}  // namespace Varnis::Game3D::Host
