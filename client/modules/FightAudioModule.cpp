/*
 * Keeps the voices that can be chosen and the id of the one in use.
 */
#include "client/modules/FightAudioModule.h"

#include "tables/sheets/GameDataManager.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

Task<bool> FightAudioModule::RefreshAudioData() {
    // The tables are read only while the list is empty; otherwise each refresh would add every
    // voice again.
    if (FightAudioData.empty())
        for (const std::int32_t id : Data::GameDataManager::Instance().SpeechFightTemplate.Keys())
            FightAudioData.push_back({.TemplateId = id});
    const auto reply = co_await Ask<GetUseFightAudioRsp>(last_GetUseFightAudioReq);
    // A template id of 0 in the reply selects the default, 10002.
    FightUseAudioId = reply->TemplateId != 0 ? reply->TemplateId : defalutUseId;
    co_return true;
}

Task<bool> FightAudioModule::ModifyFightAudio(std::int32_t templateId) {
    last_ModifytUseFightAudioReq->TemplateId = templateId;
    const auto reply = co_await Ask<ModifyUseFightAudioRsp>(last_ModifytUseFightAudioReq);
    // A refusal leaves the former voice in use.
    if (reply.IsSuccess()) FightUseAudioId = templateId;
    co_return reply.IsSuccess();
}

}  // namespace Kavra::Client::Modules
