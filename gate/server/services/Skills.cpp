#include "gate/server/Skills.h"

#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Progress.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::Skill;

namespace Gate::Server {

using namespace Skills;

namespace {

constexpr std::int32_t kNothingToPayWith = 1001;
constexpr std::int32_t kCannotTakeAlong = 1002;
constexpr std::int32_t kLevelTooLow = 1005;

void SetState(Player& player, std::int32_t id, State state) {
    Flags::Set(player, GameDataManager::GetSkillFlagKey(id), state);
}

std::int32_t Unlock(Player& player, const CLUnLockSkillReq& request, CLUnLockSkillRsp& answer) {
    const GameDataManager& tables = player.Lobby().Tables();
    const Ref<Skill> skill = tables.GetSkillById(request.Id);
    if (skill == nullptr || StateOf(player, request.Id) != kLocked) return answer.CODE_ERROR;
    if (tables.GetLevelAndExpByExp(player.Role->exp).Level < skill->LockLevel) return kLevelTooLow;
    if (!Bags::Take(player, Goods(skill->UnLockSpendItemId, skill->UnLockSpend), ItemSourceEnum::CostNone))
        return kNothingToPayWith;
    SetState(player, request.Id, skill->Type == kActive ? kAtHome : kWorks);
    return OK;
}

bool IsActive(const Player& player, std::int32_t id) {
    const Ref<Skill> skill = player.Lobby().Tables().GetSkillById(id);
    return skill != nullptr && skill->Type == kActive && StateOf(player, id) != kLocked;
}

// Takes a skill into races, in place of the one before.
std::int32_t TakeAlong(Player& player, const CLTakeOnSkillReq& request, CLTakeOnSkillRsp&) {
    if (!IsActive(player, request.Id)) return kCannotTakeAlong;
    for (const auto& [id, skill] : player.Lobby().Tables().SkillTemplates)
        if (skill->Type == kActive && StateOf(player, id) == kWorks) SetState(player, id, kAtHome);
    SetState(player, request.Id, kWorks);
    return OK;
}

std::int32_t LeaveAtHome(Player& player, const CLTakeOffSkillReq& request, CLTakeOffSkillRsp&) {
    if (!IsActive(player, request.Id)) return kCannotTakeAlong;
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
