#include "client/modules/SkillModule.h"

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/NumberText.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;

namespace Kavra::Client::Modules {

Task<std::int32_t> SkillModule::UnLockSkill(Int32 id) {
    last_CLUnLockSkillReq->Id = id;
    co_return (co_await Ask<CLUnLockSkillRsp>(last_CLUnLockSkillReq)).Code();
}

Task<std::int32_t> SkillModule::TakeOnSkill(Int32 id) {
    last_CLTakeOnSkillReq->Id = id;
    co_return (co_await Ask<CLTakeOnSkillRsp>(last_CLTakeOnSkillReq)).Code();
}

Task<std::int32_t> SkillModule::TakeOffSkill(Int32 id) {
    last_CLTakeOffSkillReq->Id = id;
    co_return (co_await Ask<CLTakeOffSkillRsp>(last_CLTakeOffSkillReq)).Code();
}

Task<SkillModule::States> SkillModule::GetSkillsState(std::vector<Int32> skillId) {
    std::vector<Text> keys;
    for (const Int32 id : skillId) keys.emplace_back(GameDataManager::GetSkillFlagKey(id));
    const auto flags = co_await Client.CharacterModule->GetFlag(ArrayOf(keys));
    auto states = MakeRef<HashMap<Text, Int32>>();
    for (const auto& [key, state] : *flags)
        states->Put(GameDataManager::GetOriginIdByFlagKey(key.View()), state);
    co_return states;
}

// Does not ask the server when there are no such skills.
Task<std::vector<std::int32_t>> SkillModule::GetWorkingSkills(Int32 type) {
    std::vector<Int32> skills;
    for (const auto& [id, skill] : GameDataManager::Instance().SkillTemplates)
        if (skill->Type == type) skills.push_back(id);
    if (skills.empty()) co_return skills;
    const States states = co_await GetSkillsState(std::move(skills));
    std::vector<Int32> working;
    for (const auto& [id, state] : *states)
        if (state == Data::SkillStates::kWorks) working.push_back(ParseNumber<Int32>(id.View()));
    co_return working;
}

Task<std::int32_t> SkillModule::GetTaskOnActiveSkill() {
    const std::vector<Int32> working = co_await GetWorkingSkills(Data::SkillTypes::kActive);
    co_return working.empty() ? 0 : working.front();
}

Task<float> SkillModule::GetNotActiveSkillAdditionalSumByType(Int32 type) {
    float sum = 0;
    for (const Int32 id : co_await GetWorkingSkills(type))
        sum += GameDataManager::Instance().GetSkillById(id)->Additional;
    co_return sum;
}

}  // namespace Kavra::Client::Modules
