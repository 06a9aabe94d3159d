/*
 * Lets a player unlock skills and choose the active one that goes into races. The state of a skill
 * is a flag of the player, which StateOf reads and SetState writes, so the handlers share nothing
 * else. A skill has to be unlocked before it can be taken along or left at home.
 */
#include "gate/server/Skills.h"

#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Progress.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::Skill;

namespace Gate::Server {

using namespace Skills;
using namespace Kavra::Data::SkillStates;
using Kavra::Data::SkillTypes::kActive;

namespace {

void SetState(Player& player, std::int32_t id, std::int32_t state) {
    Flags::Set(player, GameDataManager::GetSkillFlagKey(id), state);
}

std::int32_t Unlock(Player& player, const CLUnLockSkillReq& request, CLUnLockSkillRsp& answer) {
    const GameDataManager& tables = player.Lobby().Tables();
    const Ref<Skill> skill = tables.GetSkillById(request.Id);
    if (skill == nullptr || StateOf(player, request.Id) != kLocked) return answer.CODE_ERROR;
    if (tables.GetLevelAndExpByExp(player.Role->exp).Level < skill->LockLevel)
        return answer.CODE_LEVEL_TOO_LOW;
    // The price is taken after all checks, so a refused or repeated request costs nothing, and the
    // state changes only once the skill is paid.
    if (!Bags::Take(player, Goods(skill->UnLockSpendItemId, skill->UnLockSpend), ItemSourceEnum::CostNone))
        return answer.CODE_NOTHING_TO_PAY_WITH;
    // Only active skills can be chosen for races, so those of another type work from here on.
    SetState(player, request.Id, skill->Type == kActive ? kAtHome : kWorks);
    return OK;
}

bool IsActive(const Player& player, std::int32_t id) {
    const Ref<Skill> skill = player.Lobby().Tables().GetSkillById(id);
    return skill != nullptr && skill->Type == kActive && StateOf(player, id) != kLocked;
}

// Takes a skill into races, in place of the one before.
std::int32_t TakeAlong(Player& player, const CLTakeOnSkillReq& request, CLTakeOnSkillRsp& answer) {
    if (!IsActive(player, request.Id)) return answer.CODE_CANNOT_TAKE_ALONG;
    // This has to run before the new state is set, or it would send the chosen skill home again.
    // Afterwards that skill is the only active one that works.
    for (const auto& [id, skill] : player.Lobby().Tables().SkillTemplates)
        if (skill->Type == kActive && StateOf(player, id) == kWorks) SetState(player, id, kAtHome);
    SetState(player, request.Id, kWorks);
    return OK;
}

std::int32_t LeaveAtHome(Player& player, const CLTakeOffSkillReq& request, CLTakeOffSkillRsp& answer) {
    if (!IsActive(player, request.Id)) return answer.CODE_CANNOT_TAKE_ALONG;
    SetState(player, request.Id, kAtHome);
    return OK;
}

}  // namespace

void AddSkills(Services& services) {
    services.Handle(Unlock);
    services.Handle(TakeAlong);
    services.Handle(LeaveAtHome);
}

}  // namespace Gate::Server
