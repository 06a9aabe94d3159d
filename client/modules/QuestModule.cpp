#include "client/modules/QuestModule.h"

using namespace Varnis;

namespace Kavra::Client::Modules {

Task<> QuestModule::C2S_RequestAchievementInfo() {
    const auto reply = co_await Ask(last_ClientQuestRequest, last_ClientQuestResponse);
    if (reply.IsSuccess()) QuestInfo = reply->taskinfo;
}

Task<> QuestModule::C2S_SubmitQuest(Ref<Array<std::int32_t>> id) {
    last_ClientSubmitQuestRequest->taskId = std::move(id);
    co_await Ask(last_ClientSubmitQuestRequest, last_ClientSubmitQuestResponse);
}

}  // namespace Kavra::Client::Modules
