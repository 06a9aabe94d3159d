#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/Progress.schema.h"

namespace Kavra::Client::Modules {

// The player's skills. The server keeps their states, and is asked each time.
class SkillModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    template <class T>
    using Task = Varnis::Task<T>;
    using States = Varnis::Ref<Varnis::HashMap<Varnis::Text, Int32>>;

    using ServiceModule::ServiceModule;

    // These return the code of the answer. The class of the answer names the reasons of refusals.
    Task<Int32> UnLockSkill(Int32 id);
    Task<Int32> TakeOnSkill(Int32 id);
    Task<Int32> TakeOffSkill(Int32 id);

    // The state of each skill, a value of SkillStates, by the id written as text. This and the next two raise
    // NullReferenceException when the server refuses.
    Task<States> GetSkillsState(std::vector<Int32> skillId);
    // The id of the skill that can be used in a race, or 0.
    Task<Int32> GetTaskOnActiveSkill();
    // The sum of Skill::Additional over all working skills of this type.
    Task<float> GetNotActiveSkillAdditionalSumByType(Int32 type);

    Varnis::Ref<Data::Info::CLUnLockSkillReq> last_CLUnLockSkillReq =
        Varnis::MakeRef<Data::Info::CLUnLockSkillReq>();
    Varnis::Ref<Data::Info::CLTakeOnSkillReq> last_CLTakeOnSkillReq =
        Varnis::MakeRef<Data::Info::CLTakeOnSkillReq>();
    Varnis::Ref<Data::Info::CLTakeOffSkillReq> last_CLTakeOffSkillReq =
        Varnis::MakeRef<Data::Info::CLTakeOffSkillReq>();

private:
    // The ids of working skills of this type, in the server's order.
    Task<std::vector<Int32>> GetWorkingSkills(Int32 type);
};

}  // namespace Kavra::Client::Modules
