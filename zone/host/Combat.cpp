/*
 * Plays skills action by action and turns their key frames into blows, buffs, auras, summons and
 * spells. Launch puts a Play into the unit, Update moves it on through PlayOn, and DoKeyFrame
 * carries out whatever has come due. Strike and UpdateSpell both pick their targets through the
 * world and end in Hit, which takes the HP, tells the clients and stuns, pushes or kills. Hit can
 * start further buffs and spells, so a single key frame may change several units. The play, push,
 * buffs and auras live in the Unit and the spells in the World.
 */
#include "zone/host/Combat.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/CMath.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/data/moves/Times.h"
#include "zone/data/records/StateHelper.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

namespace Varnis::Game3D::Host {

namespace MoveHelper = Orbel::Data::Helper::MoveHelper;
using Orbel::Data::Helper::PassedMS;
using Template::SpellTemplate;

// ---- Skills

namespace {

// The time in milliseconds until a skill gives a permission, or is over.
std::int32_t TimeUntil(const Play& play, Combat::Permission permission) {
    // A null permission matches no status, so TimeUntil then runs through to the end of the last
    // action.
    const auto permits = [&](const auto& status) {
        return permission != nullptr && SkillActionFlags(status).*permission;
    };
    if (permission != nullptr && play.Flags.*permission) return 0;
    // Moments are counted from now, so the current action began at minus its passed time. With 300
    // ms passed, a permitting frame at 700 gives 400. PassMS is negative while a launch still
    // waits, which puts the begin into the future.
    std::int32_t begin = -play.PassMS;
    for (int i = play.Action; i < play.EndOfActions; ++i) {
        const Template::UnitActionData& action = *(*play.Skill->ActionQueue)[i];
        if (begin >= 0 && permits(action)) return begin;
        // Frames at or before the present moment are left out, since what they changed is already
        // in play.Flags.
        for (const auto& frame : *action.KeyFrames)
            if (begin + frame->FrameMS > 0 && frame->ChangeStatus != nullptr && permits(*frame->ChangeStatus))
                return begin + frame->FrameMS;
        begin += action.TotalTimeMS();
    }
    return std::max(begin, 0);
}

// How many milliseconds too early a request of the client may come. The time that is saved this way is added
// to the wait for the next request, so a client never gains more than this.
std::int32_t MostAheadMS(const Unit& unit) {
    return unit.Mode != Messages::SyncMode::ForceByServer && !unit.IsOnGuard ? 200 : 0;
}

}  // namespace

// The cheap refusals come first and change nothing. From CatchUp on, the skill that the unit is
// playing may be moved forward or broken off.
bool Combat::Launch(Unit& unit, std::int32_t skillID, std::uint32_t target,
                    const std::optional<Vector3>& place) {
    const auto skill =
        std::ranges::find(unit.Skills, skillID, [](const SkillClock& one) { return one.Data()->ID; });
    if (skill == unit.Skills.end() || !unit.IsAlive() || skill->Data()->ActionQueue->Count() == 0 ||
        !skill->IsPaidBy(unit.Numbers.currentHP, unit.Numbers.currentMP))
        return false;
    const std::int32_t isAheadMS = skill->LeftCDTimeMS();
    // The cooldown runs at the cast rate, so the permitted lead is converted with the same rate
    // before the two are compared.
    if (isAheadMS > PassedMS(MostAheadMS(unit), unit.Numbers.currentFCR)) return false;
    // CatchUp has to precede BreakOff: it may play the old skill up to the very frame that sets
    // the flag BreakOff asks for.
    CatchUp(unit, &SkillActionFlags::IsCancelableBySkill);
    // The state is looked at only after BreakOff, because stopping a skill sets it to Idle.
    if (!BreakOff(unit, &SkillActionFlags::IsCancelableBySkill) ||
        !Misc::StateHelper::IsControllable(unit.State))
        return false;
    const Ref<Template::SkillTemplate> data = skill->Data();
    const std::uint8_t action = skill->NextAction();
    skill->Launch(action);
    // A request that came 150 ms early starts the new cooldown at -150, so those 150 ms have to
    // pass in addition to the full wait.
    skill->SetPassTime(-isAheadMS);
    unit.SetMP(unit.Numbers.currentMP - data->CostMP);
    // The cost of a skill never kills a unit.
    unit.SetHP(std::max(unit.Numbers.currentHP - data->CostHP, 1));

    world_.Rest(unit);
    // A unit that targets itself, or a target that is not found, keeps the direction it has.
    if (const Unit* const prey = world_.Find(target); prey != nullptr && prey != &unit)
        unit.Direction = DirectionTo(unit.Place(), prey->Place());
    unit.State = UnitActionStatus::Skill;
    // This is the time that CatchUp played in advance and that has not yet really passed.
    const auto waitsMS = static_cast<std::int32_t>(std::max<Moment>(unit.PlaysUntil - world_.Now, 0));
    // The rate is fixed here for the whole play, so a later change of currentFAR only counts for
    // the next skill. A single-action skill with action 2 ends at 3; other skills run on to the
    // end of the queue.
    unit.Playing = Play{.Skill = data,
                        .Action = action,
                        .EndOfActions = data->IsSingleAction ? action + 1 : data->ActionQueue->Count(),
                        .Rate = unit.Numbers.currentFAR,
                        .Target = target,
                        .TargetPlace = place};
    world_.Untold.push_back({MakeRef<Messages::UnitLaunchSkillEvent>(
        unit.Id, *data, action, skill->FullCDTimeMS(), false, place, unit.Numbers.currentFAR, target)});
    BeginAction(*unit.Playing);
    // The new skill starts below zero to pay back the time played in advance: at rate 1 with 120
    // ms to wait, a frame at 100 comes after 220 ms. It must follow BeginAction, which sets PassMS
    // to 0.
    unit.Playing->PassMS = -PassedMS(waitsMS, unit.Playing->Rate);
    return true;
}

// Spends timeMS across as many actions as it covers. With 50 ms left in an action, a step of 130
// finishes it and gives the other 80 to the next one.
void Combat::PlayOn(Unit& unit, std::int32_t timeMS) {
    while (unit.Playing) {
        const std::int32_t passMS = std::min(timeMS, unit.Playing->EndOfActionMS - unit.Playing->PassMS);
        unit.Playing->PassMS += passMS;
        timeMS -= passMS;
        // The due frames are moved to a local list, because carrying one out may clear
        // unit.Playing and the queue inside it.
        std::vector<Ref<Template::UnitActionData_KeyFrame>> due;
        unit.Playing->Frames.PopKeyFrames(unit.Playing->PassMS, due);
        // Playing is tested again before each frame, since the one before may have ended the
        // skill. The frames that remain are then dropped.
        for (const auto& frame : due)
            if (unit.Playing) DoKeyFrame(unit, *frame);
        if (!unit.Playing || unit.Playing->PassMS < unit.Playing->EndOfActionMS) return;
        // The loop goes round again even when no time is left, so a new action gets a first pass
        // with 0 ms.
        if (++unit.Playing->Action < unit.Playing->EndOfActions)
            BeginAction(*unit.Playing);
        else
            StopPlaying(unit);
    }
}

// Expects play.Action to be a valid index already. The action's flags replace those of the
// previous action, including what key frames had changed in them.
void Combat::BeginAction(Play& play) {
    const Template::UnitActionData& action = *(*play.Skill->ActionQueue)[play.Action];
    play.PassMS = 0;
    play.EndOfActionMS = action.TotalTimeMS();
    play.Frames.AddRange(*action.KeyFrames);
    play.Flags = SkillActionFlags(action);
}

// Tells the clients nothing; BreakOff sends the stop event itself. It also clears the push and
// sets Idle, so Hit doesn't use it: a dead or stunned unit needs another state, and a stunned one
// keeps its new push.
void Combat::StopPlaying(Unit& unit) {
    unit.Playing.reset();
    unit.Pushed.reset();
    unit.State = UnitActionStatus::Idle;
}

bool Combat::BreakOff(Unit& unit, Permission permission) {
    if (!unit.Playing) return true;
    if (!(unit.Playing->Flags.*permission)) return false;
    // The event has to be filled before StopPlaying, which discards the Play that holds the
    // skill's ID.
    world_.Tell<Messages::PlayerSkillStopEvent>(unit).SkillID = unit.Playing->Skill->ID;
    StopPlaying(unit);
    return true;
}

// Does nothing if the permission is already given or lies too far ahead; the caller then finds out
// through BreakOff.
void Combat::CatchUp(Unit& unit, Permission permission) {
    if (!unit.Playing) return;
    const float rate = unit.Playing->Rate;
    const std::int32_t leftMS = TimeUntil(*unit.Playing, permission);
    if (leftMS == 0 || leftMS > PassedMS(MostAheadMS(unit), rate)) return;
    // Play time is turned back into world time by dividing by the rate: 300 ms at rate 2 really
    // last 150 ms, so PlaysUntil lies 150 ms ahead. Launch reads it to delay the next skill.
    unit.PlaysUntil = world_.Now + static_cast<Moment>(static_cast<float>(leftMS) / rate);
    PlayOn(unit, leftMS);
}

// Cooldowns run for dead units too. Buffs come before the skill, and since a buff's attack can
// kill the unit or interrupt it, life and Playing are tested only afterwards.
void Combat::Update(Unit& unit) {
    for (SkillClock& skill : unit.Skills) skill.Update(world_.IntervalMS, unit.Numbers.currentFCR);
    UpdateBuffs(unit);
    UpdateAuras(unit);
    if (unit.IsAlive() && unit.Playing) PlayOn(unit, PassedMS(world_.IntervalMS, unit.Playing->Rate));
}

// Needs unit.Playing. Strike stands last because a blow that landed on the unit itself would clear
// Playing, which the flags and the spell read.
void Combat::DoKeyFrame(Unit& unit, const Template::UnitActionData_KeyFrame& frame) {
    if (frame.ChangeStatus != nullptr) unit.Playing->Flags = SkillActionFlags(*frame.ChangeStatus);
    // The push is taken relative to where the unit faces at this frame; turning later does not
    // bend it.
    if (frame.Move != nullptr) unit.Pushed = PushOf(*frame.Move, unit.Direction);
    if (frame.Spell != nullptr)
        LaunchSpell(unit, frame.Spell, unit.Playing->Target, unit.Playing->TargetPlace);
    if (frame.SelfBuff != nullptr) AddBuff(unit, frame.SelfBuff, unit.Id);
    if (const auto& launch = frame.SelfAura; launch != nullptr && Happens(launch->LaunchPercent)) {
        if (const auto data = world_.Templates.GetAura(launch->AuraID)) {
            // An aura of the same template is replaced, not doubled, which also starts its
            // lifetime anew.
            std::erase_if(unit.Auras, [&](const Aura& aura) { return aura.Data == data; });
            // A lifetime of 0 or less means that the aura doesn't run out. The first gift is due
            // at once, so the next UpdateAuras hands it out.
            unit.Auras.push_back(
                {data, world_.Now, data->LifeTimeMS > 0 ? world_.Now + data->LifeTimeMS : Never, world_.Now});
            auto& news = world_.Tell<Messages::UnitLaunchAuraEvent>(unit);
            news.auraTemplateID = data->ID;
            news.auraTimeMS = data->LifeTimeMS;
            news.range = data->Range;
        }
    }
    if (frame.Summon != nullptr) Summon(unit, frame.Summon);
    if (frame.Effect != nullptr) world_.Tell<Messages::UnitEffectEvent>(unit).effect = frame.Effect;
    if (frame.Attack != nullptr) Strike(unit, frame.Attack);
}

// The move's own direction is an offset to the given one, so 0 pushes straight along it. The push
// carries its end as a moment, not as a duration.
Push Combat::PushOf(const Misc::StartMove& move, float direction) const {
    return {direction + move.Direction,   move.SpeedSEC,   move.SpeedAdd, move.SpeedAcc,
            world_.Now + move.KeepTimeMS, move.IsNoneTouch};
}

// Each unit gets its own random place within 2 of the master, at the master's height, and takes
// over its force and direction. Units that AddUnit refuses are skipped.
void Combat::Summon(const Unit& master, const Ref<Misc::SummonUnit>& summon) {
    for (int i = 0; i < summon->Count; ++i) {
        Vector2 place;
        CMath::RandomPosInRound(world_.Random, {master.Place().X, master.Place().Y}, 2, place);
        if (Unit* const unit = world_.AddUnit(summon->UnitTemplateID, master.Force, {place, master.Place().Z},
                                              master.Direction)) {
            // DeadUntil serves as the end of life here: Lives::Update removes a living unit once
            // that moment has come.
            if (unit->Info->LifeTimeMS > 0) unit->DeadUntil = world_.Now + unit->Info->LifeTimeMS;
            world_.Announce(*unit);
        }
    }
}

// ---- Blows

void Combat::Strike(Unit& unit, const Ref<Misc::AttackProp>& attack) {
    // Only valid while a skill is playing, since the shape, the expected targets and the chosen
    // target come from it.
    const Template::SkillTemplate& skill = *unit.Playing->Skill;
    // An action may bring its own shape; otherwise the one of the skill holds.
    const auto& own = (*skill.ActionQueue)[unit.Playing->Action]->OverrideAttackShape;
    const Template::UnitActionData_AttackShape& shape = own != nullptr ? *own : *skill.AttackShape;
    const float range = shape.AttackRange + unit.Info->BodySize;
    std::vector<Unit*> targets;
    // Targets are collected first and hit afterwards, because a hit can kill, launch spells and
    // run OnDeath, which should not happen in the middle of this search.
    world_.ForEachNear(unit.Place(), range, [&](Unit& target) {
        if (!world_.IsTarget(unit, target, skill.ExpectTarget)) return;
        const float off = CMath::GetMinRadians(unit.Direction, DirectionTo(unit.Place(), target.Place()));
        // The sideways distance from the line the unit faces along. A target 5 away and 30 degrees
        // off is 2.5 aside, so a strip 4 wide reaches it if its BodyHitSize is at least 0.5.
        const float aside = GroundDistance(unit.Place(), target.Place()) * std::abs(std::sin(off));
        // AttackAngle is the whole opening, half of it on either side: with 90 degrees, a target
        // 50 degrees off is missed.
        if (shape.IsShapeFan() && off > shape.AttackAngle / 2) return;
        // The quarter turn keeps out what is behind the unit, as the sine is the same in front and
        // behind.
        if (shape.IsShapeStrip() &&
            (off > 1.5707964F || aside > shape.StripWide / 2 + target.Info->BodyHitSize))
            return;
        targets.push_back(&target);
    });
    if (shape.IsSingle() && !targets.empty()) {
        // The target that the player has chosen or, if that is not among them, the nearest one.
        const auto best = std::ranges::min_element(targets, {}, [&](const Unit* target) {
            // False sorts before true, so the chosen target wins at any distance within the shape,
            // and distance only decides among the rest.
            return std::pair(target->Id != unit.Playing->Target,
                             GroundDistance(unit.Place(), target->Place()));
        });
        targets = {*best};
    }
    for (Unit* const target : targets) Hit(*target, attack, unit.Id, unit.Place(), unit.Direction);
}

void Combat::Hit(Unit& unit, const Ref<Misc::AttackProp>& attack, std::uint32_t attackerID,
                 const Vector3& from, float direction) {
    using Misc::AttackProp_HitMoveType;
    // An attack with IsDamageProtect has no effect at all on a unit that is still stunned from an
    // earlier blow; other attacks go through.
    if (!unit.IsAlive() || (attack->IsDamageProtect && unit.HurtUntil > world_.Now)) return;
    Unit* const attacker = world_.Find(attackerID);
    const std::int32_t before = unit.Numbers.currentHP;
    unit.SetHP(before - attack->Attack);
    // Statistics and message use the HP that SetHP really took away, which need not be the
    // attack's full number.
    const std::int32_t lost = before - unit.Numbers.currentHP;
    unit.Fights.SelfDamage += lost;
    if (attacker != nullptr) {
        attacker->Fights.TotalDamage += lost;
        if (unit.IsPlayer()) attacker->Fights.PlayerDamage += lost;
        // A unit without prey turns on its attacker. Lives::Fight keeps that prey while it is
        // valid, and Lives::Update gives no idle HP recovery meanwhile.
        if (unit.Prey == 0) unit.Prey = attackerID;
    }

    auto& news = world_.Tell<Messages::UnitHitEvent>(unit);
    news.AttackerID = attackerID;
    // The message carries the change, so a loss of 30 is sent as -30.
    news.hp = -lost;
    news.SetIsDead(!unit.IsAlive());
    news.SetEffect(attack->Effect);
    news.SetSourceAttack(attack);
    // Death ends the blow here: the attack's buff, spell, stun and push are not applied any more.
    if (!unit.IsAlive()) {
        unit.Playing.reset();
        unit.Pushed.reset();
        world_.Rest(unit);
        unit.State = UnitActionStatus::Dead;
        // Goes from the back, since StopBuff erases entries of this same list.
        for (std::size_t i = unit.Buffs.size(); i-- > 0;)
            if (const Buff buff = unit.Buffs[i]; buff.Data->IsRemoveOnOwnerDead)
                StopBuff(unit, buff.Data->ID, buff.Sender, Messages::UnitStopBuffEvent::EndResult_ByDead);
        // Comes last, so that the handler finds the unit already in the state Dead and without a
        // play or push.
        if (OnDeath) OnDeath(unit, attacker);
        return;
    }
    if (attack->Buff != nullptr) AddBuff(unit, attack->Buff, attackerID);
    // The spell belongs to the attacker and goes for the unit that was hit, so without an attacker
    // it is left out.
    if (attack->Spell != nullptr && attacker != nullptr) LaunchSpell(*attacker, attack->Spell, unit.Id, {});
    // Buff and spell above come regardless of weight, but only an attack heavier than the unit
    // stuns it; equal weight is not enough.
    if (!attack->IsDamage() || attack->Weight <= unit.Info->Weight) return;

    // The unit is stunned, and perhaps pushed.
    const int pain = attack->KnockOutTimeMS > 0    ? attack->KnockOutTimeMS
                     : unit.Info->DamageTimeMS > 0 ? unit.Info->DamageTimeMS
                                                   : world_.Settings->OBJECT_DAMAGE_TIME_MS;
    int pushed = 0;
    if (attack->IsHitMove()) {
        const Misc::StartMove& move = *attack->HitMove;
        pushed = move.KeepTimeMS;
        // Normally the unit is pushed away from where the blow came from. BySenderDirection pushes
        // along the blow instead, and the two ToSender types turn by half a circle to pull the
        // unit in.
        float where = DirectionTo(from, unit.Place());
        if (attack->HitMoveMType == AttackProp_HitMoveType::BySenderDirection) where = direction;
        if (attack->HitMoveMType == AttackProp_HitMoveType::ToSenderCenter ||
            attack->HitMoveMType == AttackProp_HitMoveType::ToSenderBodySize)
            where += CMath::PI_F;
        unit.Pushed = PushOf(move, where);
        if (move.HasFly()) unit.Body->Jump(move.ZSpeedSEC);
    }
    if (unit.Playing) {
        world_.Tell<Messages::PlayerSkillStopEvent>(unit).SkillID = unit.Playing->Skill->ID;
        unit.Playing.reset();
    }
    world_.Rest(unit);
    unit.State = UnitActionStatus::Damage;
    // The stun lasts for the pain and the push together: 400 and 300 give 700 ms. The pain is the
    // attack's time, else the unit's, else the one from the settings. Lives::Update sets the unit
    // back to Idle afterwards.
    unit.HurtUntil = world_.Now + pain + pushed;
    world_.Untold.push_back({MakeRef<Messages::UnitDamageEvent>(unit.Id, pain, pushed, attack->MaskHitFly,
                                                                attack->MaskKnockDown, attack)});
}

// ---- Buffs and auras

void Combat::AddBuff(Unit& unit, const Ref<Misc::LaunchBuff>& launch, std::uint32_t sender) {
    const Ref<Template::BuffTemplate> data = world_.Templates.GetBuff(launch->BuffID);
    if (data == nullptr || !unit.IsAlive() || !Happens(launch->LaunchPercent)) return;
    // Without an overlay ability a buff has a single layer, however often it is given.
    std::uint8_t most = 1;
    for (const auto& ability : *data->Abilities)
        if (const auto overlay = ability.As<Template::BuffOverlayAbility>()) most = overlay->MaxOverlay;
    const Moment until = data->IsEquip ? Never : world_.Now + data->LifeTimeMS;
    // A duplicating buff has one entry for each sender. Any other buff has one entry that all
    // senders share.
    const auto held = std::ranges::find_if(unit.Buffs, [&](const Buff& buff) {
        return buff.Data == data && (!data->IsDuplicating || buff.Sender == sender);
    });
    // Renewing keeps the first sender and the rhythm of the hits, so NextHit stays untouched. With
    // a maximum of 3, the layers go 1, 2, 3, 3. The sum is made as an int, so it can't wrap at
    // 255.
    if (held != unit.Buffs.end()) {
        held->Level = launch->BuffLevel;
        held->Layers = static_cast<std::uint8_t>(std::min<int>(held->Layers + 1, most));
        held->Since = world_.Now;
        held->Until = until;
        world_.Tell<Messages::UnitSyncBuffEvent>(unit).sync = {
            data->ID, held->Sender, data->IsEquip, data->LifeTimeMS, 0, held->Layers, held->Level};
    } else {
        // With FirstTimeEnable the first hit is due at once, otherwise after one interval. Without
        // an interval it is Never, so UpdateBuffs passes over it.
        unit.Buffs.push_back({data, sender, launch->BuffLevel, 1, world_.Now, until,
                              data->HitIntervalMS > 0
                                  ? world_.Now + (data->FirstTimeEnable ? 0 : data->HitIntervalMS)
                                  : Never});
        world_.Untold.push_back(
            {MakeRef<Messages::UnitLaunchBuffEvent>(unit.Id, data->ID, sender, data->LifeTimeMS,
                                                    data->IsEquip, launch->BuffLevel, std::uint8_t{1}, 0)});
    }
    UpdateRates(unit);
}

void Combat::StopBuff(Unit& unit, std::int32_t id, std::uint32_t sender, std::uint8_t reason) {
    for (std::size_t i = unit.Buffs.size(); i-- > 0;) {
        // A copy, because the entry is erased before its sender goes into the message.
        const Buff buff = unit.Buffs[i];
        if (buff.Data->ID != id || (sender != 0 && buff.Sender != sender)) continue;
        unit.Buffs.erase(unit.Buffs.begin() + static_cast<std::ptrdiff_t>(i));
        auto& news = world_.Tell<Messages::UnitStopBuffEvent>(unit);
        news.buffTemplateID = id;
        news.senderID = buff.Sender;
        news.result = reason;
    }
    UpdateRates(unit);
}

// Multiplies the changes of the present buffs from 1 each time, so an ended buff leaves no trace:
// 1.5 and 0.8 give 1.2. Layers don't count. It has to run after each change of unit.Buffs.
void Combat::UpdateRates(Unit& unit) {
    float move = 1;
    float cast = 1;
    float action = 1;
    for (const Buff& buff : unit.Buffs)
        for (const auto& ability : *buff.Data->Abilities)
            if (const auto change = ability.As<Template::BuffSpeedChangeAbility>()) {
                move *= change->FastMoveRate;
                cast *= change->FastCastRate;
                action *= change->FastActionRate;
            }
    using Fields = Unit::Fields;
    unit.Set(&Fields::currentFMR, Fields::MASK_FMR, move);
    unit.Set(&Fields::currentFCR, Fields::MASK_FCR, cast);
    unit.Set(&Fields::currentFAR, Fields::MASK_FAR, action);
}

void Combat::UpdateBuffs(Unit& unit) {
    // The attack of one buff may end other buffs.
    for (std::size_t i = unit.Buffs.size(); i-- > 0;) {
        // The list may have shrunk by more than one entry since the last round, so the index is
        // tested again.
        if (i >= unit.Buffs.size()) continue;
        // The end is tested before the hit, so a hit that falls due in the same step as the end is
        // not dealt.
        if (unit.Buffs[i].Until <= world_.Now) {
            StopBuff(unit, unit.Buffs[i].Data->ID, unit.Buffs[i].Sender,
                     Messages::UnitStopBuffEvent::EndResult_ByTimeUp);
            continue;
        }
        if (unit.Buffs[i].NextHit > world_.Now) continue;
        // Counting from the planned moment avoids drift: a hit due at 1000 but done at 1030 is
        // followed by one at 1500 for an interval of 500. It is set before Hit, which may erase
        // this entry.
        unit.Buffs[i].NextHit += unit.Buffs[i].Data->HitIntervalMS;
        // Holding the frame by its own reference keeps the attack alive even if Hit ends the buff.
        const auto frame = unit.Buffs[i].Data->HitKeyFrame;
        if (frame != nullptr && frame->Attack != nullptr)
            Hit(unit, frame->Attack, unit.Buffs[i].Sender, unit.Place(), unit.Direction);
    }
}

void Combat::UpdateAuras(Unit& unit) {
    constexpr int EveryMS = 1000;
    for (std::size_t i = unit.Auras.size(); i-- > 0;) {
        Aura& aura = unit.Auras[i];
        if (aura.Until <= world_.Now || !unit.IsAlive()) {
            // The event reads the template's ID through the reference, so it must come before the
            // erase.
            world_.Tell<Messages::UnitStopAuraEvent>(unit).auraTemplateID = aura.Data->ID;
            unit.Auras.erase(unit.Auras.begin() + static_cast<std::ptrdiff_t>(i));
            continue;
        }
        if (aura.NextGift > world_.Now) continue;
        // Unlike the hits of buffs, late gifts are not caught up. Each gift renews the buffs on
        // units in range and can add a layer; those who leave keep a buff until it runs out.
        aura.NextGift = world_.Now + EveryMS;
        const Ref<Template::AuraTemplate> data = aura.Data;
        world_.ForEachNear(unit.Place(), data->Range, [&](Unit& other) {
            if (!world_.IsTarget(unit, other, data->ExpectTarget)) return;
            for (const auto& buff : *data->BindingBuffs) AddBuff(other, buff, unit.Id);
        });
    }
}

// ---- Spells

void Combat::LaunchSpell(Unit& launcher, const Ref<Misc::LaunchSpell>& launch, std::uint32_t target,
                         const std::optional<Vector3>& place) {
    const Ref<SpellTemplate> data = world_.Templates.GetSpell(launch->SpellID);
    // The chance is drawn once for the whole volley, not for each spell.
    if (data == nullptr || !Happens(launch->LaunchPercent)) return;
    const int count = launch->MultiLaunch() ? launch->Count : 1;
    for (int i = 0; i < count; ++i) {
        const std::uint32_t id = world_.NewId();
        Spell& spell = world_.Spells[id];
        spell.Id = id;
        spell.Info = data;
        spell.Launch = launch;
        spell.Launcher = launcher.Id;
        // A target that is not found becomes 0, so a missile then flies straight on.
        spell.Target = world_.Find(target) != nullptr ? target : 0;
        spell.TargetPlace = place;
        spell.Direction = launcher.Direction + launch->StartAngle;
        // Spreads the spells evenly over Angle around the middle: three spells with 0.6 get -0.3,
        // 0 and +0.3. The test for more than one also prevents a division by zero.
        if (count > 1)
            spell.Direction += launch->Angle * (static_cast<float>(i) / static_cast<float>(count - 1) - 0.5F);
        spell.SpeedSEC = data->MSpeedSEC;
        spell.Since = spell.NextHit = world_.Now;
        spell.Frames.AddRange(*data->KeyFrames);

        // The place where the spell leaves its launcher.
        float angle = launch->LaunchSpellAngle;
        float radius = launch->LaunchSpellRadius;
        float height = launch->LaunchSpellHeight;
        if (launch->FromUnitBody && launcher.Skilled != nullptr) {
            angle = launcher.Skilled->LaunchSpellAngle;
            radius = launcher.Skilled->LaunchSpellRadius;
            height = launcher.Skilled->LaunchSpellHeight;
        }
        // The angle is relative to the launcher's facing, not to the spell's own direction, so a
        // volley starts from a single point.
        spell.Place = MovedBy(launcher.Place(), launcher.Direction + angle, radius) + Vector3(0, 0, height);

        world_.Untold.push_back({world_.InfoOf(spell)});
    }
}

void Combat::UpdateSpells() {
    for (auto& [id, spell] : world_.Spells)
        if (!spell.IsGone) UpdateSpell(spell);
}

void Combat::UpdateSpell(Spell& spell) {
    using enum Template::SpellTemplate_MotionType;
    const SpellTemplate& info = *spell.Info;
    const auto pass = static_cast<std::int32_t>(world_.Now - spell.Since);
    Unit* const launcher = world_.Find(spell.Launcher);
    Unit* const target = world_.Find(spell.Target);
    // Past this point the launcher is known to exist, and the code below dereferences it without
    // further tests.
    if (launcher == nullptr || pass >= info.LifeTimeMS ||
        (info.RemoveOnBindingSkillOver && !launcher->Playing))
        return world_.Remove(spell);

    const float step = MoveHelper::GetDistance(world_.IntervalMS, spell.SpeedSEC);
    const auto bindTo = [&](const Unit* unit) {
        if (unit != nullptr) spell.Place = unit->Place() + Vector3(0, 0, info.BindingOffsetZ);
    };
    // Never overshoots: with 10 left and a step of 2.5 it covers a quarter of the way, and within
    // one step it lands on the goal. That also covers a distance of 0, where a division would fail
    // and the direction is kept.
    const auto flyTo = [&](const Vector3& goal) {
        const float left = Vector3::Distance(spell.Place, goal);
        if (left > 0) spell.Direction = DirectionTo(spell.Place, goal);
        spell.Place = left <= step ? goal : spell.Place + (goal - spell.Place) * (step / left);
    };
    switch (info.MType) {
        case Binding:
        case AOE_Binding:
        case SelectLauncher:
            bindTo(launcher);
            break;
        case BindingTarget:
        case AOE_BindingTarget:
        case SelectTarget:
        case SeekerSelectTarget:
            bindTo(target);
            break;
        case Missile:
        case SeekerMissile:
            // Aims at half the target's height. Once the target is gone, the missile falls through
            // and flies on in its last direction.
            if (target != nullptr) {
                flyTo(target->Place() + Vector3(0, 0, target->Info->BodyHeight / 2));
                break;
            }
            [[fallthrough]];
        case Straight:
        case Forward:
            spell.Place = MovedBy(spell.Place, spell.Direction, step);
            break;
        case Cannon:
            if (spell.TargetPlace) flyTo(*spell.TargetPlace);
            break;
        case Immovability:
        case AOE:
        case Chain:
            break;
    }
    // Comes after the move, so the new speed first counts in the next step.
    MoveHelper::Accelerate(world_.IntervalMS, spell.SpeedSEC, info.MSpeedAdd, info.MSpeedAcc);

    std::vector<Ref<Template::SpellTemplate_KeyFrame>> due;
    spell.Frames.PopKeyFrames(pass, due);
    for (const auto& frame : due) {
        if (frame->Spell != nullptr) LaunchSpell(*launcher, frame->Spell, spell.Target, spell.Place);
        if (frame->Summon != nullptr) Summon(*launcher, frame->Summon);
    }
    // Without an interval, Met lets the spell hit a unit only once. With one, Met is cleared at
    // each interval, so units that stay inside are hit again.
    const bool hitsAgain = info.HitIntervalMS > 0;
    if (hitsAgain && spell.NextHit > world_.Now) return;
    if (hitsAgain) {
        spell.NextHit += info.HitIntervalMS;
        spell.Met.clear();
    }
    std::vector<Unit*> met;
    world_.ForEachNear(spell.Place, info.BodySize, [&](Unit& unit) {
        if (world_.IsTarget(*launcher, unit, info.ExpectTarget) && !spell.Met.contains(unit.Id))
            met.push_back(&unit);
    });
    for (Unit* const unit : met) {
        spell.Met.insert(unit->Id);
        SpellHits(spell, info.HitOnExplosion ? info.HitOnExplosionKeyFrame : info.HitIntervalKeyFrame, *unit);
        // An exploding spell ends with the first unit it hits. Hits is not reset between
        // intervals, so MaxHitCount holds for the spell's whole life.
        if (info.HitOnExplosion || ++spell.Hits == info.MaxHitCount) return world_.Remove(spell);
    }
    Geometry::Terrain::ITerrainBlock* wall = nullptr;
    if (info.MapBlockExplosion && world_.Ground->Terrain()->TryIntersectMapByPos(spell.Place, wall))
        world_.Remove(spell);
}

// The blow comes from the spell's place and direction, so a push leads away from the spell, while
// the launcher is named as the attacker. Without an attack nothing happens, yet UpdateSpell still
// counts the unit as hit.
void Combat::SpellHits(Spell& spell, const Ref<Template::SpellTemplate_KeyFrame>& frame, Unit& unit) {
    if (frame != nullptr && frame->Attack != nullptr)
        Hit(unit, frame->Attack, spell.Launcher, spell.Place, spell.Direction);
}

}  // namespace Varnis::Game3D::Host
