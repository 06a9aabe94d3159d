#pragma once

#include "zone/host/World.h"

namespace Varnis::Game3D::Host {

// Skills, blows, buffs, auras and spells: what units do to each other.
class Combat {
public:
    explicit Combat(World& world) : world_(world) {}

    // One step of a unit that is alive, and of all spells.
    void Update(Unit& unit);
    void UpdateSpells();

    // False when it cannot use that skill now.
    bool Launch(Unit& unit, std::int32_t skill, std::uint32_t target, const std::optional<Vector3>& place);
    // What lets a step or a skill break off another one. Null for what only a skill that is over allows.
    using Permission = bool SkillActionFlags::*;
    // Breaks off what it plays. False when it has to go on.
    bool BreakOff(Unit& unit, Permission permission);
    // A client plays its skills first, and what it sends needs now more time, now less. When it may just have
    // got this permission, the unit plays on until it has it, too.
    void CatchUp(Unit& unit, Permission permission);

    void AddBuff(Unit& unit, const Ref<Misc::LaunchBuff>& launch, std::uint32_t sender);
    // 0 ends those of all senders.
    void StopBuff(Unit& unit, std::int32_t buff, std::uint32_t sender, std::uint8_t reason);
    void LaunchSpell(Unit& launcher, const Ref<Misc::LaunchSpell>& launch, std::uint32_t target,
                     const std::optional<Vector3>& place);
    void Summon(const Unit& master, const Ref<Misc::SummonUnit>& summon);

    // Who fell, and by whom; the latter may be null.
    std::function<void(Unit& unit, Unit* killer)> OnDeath;

private:
    // Whether the chance of so many percent comes.
    bool Happens(float percent) { return percent >= 100 || world_.Random.NextDouble() * 100 < percent; }
    void PlayOn(Unit& unit, std::int32_t timeMS);
    static void BeginAction(Play& play);
    static void StopPlaying(Unit& unit);
    void DoKeyFrame(Unit& unit, const Template::UnitActionData_KeyFrame& frame);
    Push PushOf(const Misc::StartMove& move, float direction) const;
    void Strike(Unit& unit, const Ref<Misc::AttackProp>& attack);
    // The attacker may be gone; the blow comes from that place, in that direction.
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
