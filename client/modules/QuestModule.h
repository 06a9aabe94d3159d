#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/task/Tasks.schema.h"

namespace Kavra::Client::Modules {

// Keeps the last list of tasks, and the last answers. The game uses the TaskModule; this module is for
// programs that make it themselves.
class QuestModule : public ServiceModule {
public:
    explicit QuestModule(KavraClient& client) : ServiceModule(client) {}

    // Asks for the tasks that last_ClientQuestRequest describes.
    Varnis::Task<> C2S_RequestAchievementInfo();
    Varnis::Task<> C2S_SubmitQuest(Varnis::Ref<Varnis::Array<std::int32_t>> id);

    // The tasks of the last successful answer.
    Varnis::Ref<Varnis::Array<Varnis::Ref<Data::Info::TaskInfo>>> QuestInfo;

    Varnis::Ref<Data::Info::ClientQuestInfoRequest> last_ClientQuestRequest =
        Varnis::MakeRef<Data::Info::ClientQuestInfoRequest>();
    Varnis::Ref<Data::Info::ClientQuestInfoResponse> last_ClientQuestResponse;
    Varnis::Ref<Data::Info::ClientSubmitQuestRequest> last_ClientSubmitQuestRequest =
        Varnis::MakeRef<Data::Info::ClientSubmitQuestRequest>();
    Varnis::Ref<Data::Info::ClientSubmitQuestResponse> last_ClientSubmitQuestResponse;

protected:
    void Disposing() override {
        Drop(last_ClientQuestRequest, last_ClientQuestResponse, last_ClientSubmitQuestRequest,
             last_ClientSubmitQuestResponse);
    }
};

}  // namespace Kavra::Client::Modules
