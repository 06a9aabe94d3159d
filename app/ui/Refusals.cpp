#include "app/ui/Refusals.h"

#include "app/core/AudioMixerManager.h"
#include "app/ui/tips/FloatingTipsManager.h"

namespace Quen {

void Refusals::Init() {
    client_.Register<&Refusals::OnAnswer>(
        [](auto& client) -> auto& { return client.GameSession().OnRequestEnd; }, this);
    // Requests that are refused during a reconnect are not the player's.
    client_.Register(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { Forget(); });
}

void Refusals::OnAnswer(const std::string&, const Varnis::WireClient::WireException*,
                        const Varnis::Ref<Varnis::Object>& answer, const Varnis::Value&) {
    const auto response = answer.As<Varnis::Protocol::Response>();
    if (response && !response->IsSuccess()) reason_ = response->s2c_msg.Str();
}

bool Refusals::Tell() {
    const std::string reason = std::exchange(reason_, {});
    if (reason.empty()) return false;
    AudioMixerManager::Instance().PlayActiveEffectAudio("Refusal");
    FloatingTipsManager::Instance().Fire(reason);
    return true;
}

}  // namespace Quen
