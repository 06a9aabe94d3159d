#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/Progress.schema.h"

namespace Kavra::Client::Modules {

// The points for what the player has achieved.
class AchievementModule : public ServiceModule {
public:
    explicit AchievementModule(KavraClient& client) : ServiceModule(client) {}

    // 0 when the server refuses.
    Varnis::Task<std::int64_t> GetAchievementPoint();

    Varnis::Ref<Data::Info::AchievementData_CL_GetAchieveMentPointReq> last_CL_GetAchieveMentPointReq =
        Varnis::MakeRef<Data::Info::AchievementData_CL_GetAchieveMentPointReq>();

protected:
    void Disposing() override { Drop(last_CL_GetAchieveMentPointReq); }
};

}  // namespace Kavra::Client::Modules
