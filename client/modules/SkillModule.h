#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/Progress.schema.h"

namespace Kavra::Client::Modules {

// What the player has learned. The server keeps it, and is asked each time.
class SkillModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    template <class T>
    using Task = Varnis::Task<T>;
    using States = Varnis::Ref<Varnis::HashMap<Varnis::Text, Int32>>;

    using ServiceModule::ServiceModule;

    // These give the code of the answer, which stands in its class.
    Task<Int32> UnLockSkill(Int32 id);
    Task<Int32> TakeOnSkill(Int32 id);
    Task<Int32> TakeOffSkill(Int32 id);

    // One of SkillStates for each, by the digits of its id. NullReferenceException when the server does not
    // tell; so for the next two.
    Task<States> GetSkillsState(std::vector<Int32> skillId);
    // The one that can be used in a race, or 0.
    Task<Int32> GetTaskOnActiveSkill();
    // What all skills of this type that work give together.
    Task<float> GetNotActiveSkillAdditionalSumByType(Int32 type);

    Varnis::Ref<Data::Info::CLUnLockSkillReq> last_CLUnLockSkillReq =
        Varnis::MakeRef<Data::Info::CLUnLockSkillReq>();
    Varnis::Ref<Data::Info::CLTakeOnSkillReq> last_CLTakeOnSkillReq =
        Varnis::MakeRef<Data::Info::CLTakeOnSkillReq>();
    Varnis::Ref<Data::Info::CLTakeOffSkillReq> last_CLTakeOffSkillReq =
        Varnis::MakeRef<Data::Info::CLTakeOffSkillReq>();

private:
    // In the server's order.
    Task<std::vector<Int32>> GetWorkingSkills(Int32 type);
};

}  // namespace Kavra::Client::Modules
