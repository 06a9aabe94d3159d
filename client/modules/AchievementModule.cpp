#include "client/modules/AchievementModule.h"

using namespace Varnis;

namespace Kavra::Client::Modules {

Task<std::int64_t> AchievementModule::GetAchievementPoint() {
    using Answer = Data::Info::AchievementData_CL_GetAchieveMentPointRsp;
    co_return (co_await Ask<Answer>(last_CL_GetAchieveMentPointReq)).Data(&Answer::AchievePoint);
}

}  // namespace Kavra::Client::Modules
