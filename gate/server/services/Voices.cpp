#include "gate/server/Flags.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Progress.schema.h"

using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

constexpr std::string_view kVoice = "fVoice";

// The answer is 0 for a player who has never chosen a voice.
std::int32_t GetVoice(Player& player, const GetUseFightAudioReq&, GetUseFightAudioRsp& answer) {
    answer.TemplateId = Flags::Get(player, kVoice);
    return OK;
}

std::int32_t ChooseVoice(Player& player, const ModifytUseFightAudioReq& request,
                         ModifyUseFightAudioRsp& answer) {
    if (player.Lobby().Tables().GetSpeechFight(request.TemplateId) == nullptr)
        return answer.CODE_ERROR_TEMPLATE;
    Flags::Set(player, kVoice, request.TemplateId);
    return OK;
}

}  // namespace

void AddVoices(Services& services) {
    services.Handle(GetVoice);
    services.Handle(ChooseVoice);
}

}  // namespace Gate::Server
