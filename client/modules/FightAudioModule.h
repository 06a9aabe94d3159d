#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/Progress.schema.h"

namespace Kavra::Client::Modules {

// A voice that players can choose.
struct FightAudioData {
    std::int32_t TemplateId = 0;
    bool IsUse = false;
};

// The voice that the player has in a race.
class FightAudioModule : public ServiceModule {
public:
    explicit FightAudioModule(KavraClient& client) : ServiceModule(client) {}

    static constexpr std::int32_t defalutUseId = 10002;
    std::int32_t FightUseAudioId = defalutUseId;
    // All voices. Empty until the first RefreshAudioData.
    std::vector<Modules::FightAudioData> FightAudioData;

    // Asks for the voice in use. Always returns true.
    Varnis::Task<bool> RefreshAudioData();
    Varnis::Task<bool> ModifyFightAudio(std::int32_t templateId);

    Varnis::Ref<Data::Info::GetUseFightAudioReq> last_GetUseFightAudioReq =
        Varnis::MakeRef<Data::Info::GetUseFightAudioReq>();
    Varnis::Ref<Data::Info::ModifytUseFightAudioReq> last_ModifytUseFightAudioReq =
        Varnis::MakeRef<Data::Info::ModifytUseFightAudioReq>();
};

}  // namespace Kavra::Client::Modules
