#pragma once

#include <string>

#include "app/core/ClientFollower.h"

namespace Quen {

// The reason of the server's last refusal, kept until the player is told anything. An action that a tap has
// started ends with Tell, see ScreenPart::OnTap.
class Refusals : public Singleton<Refusals>, public Varnis::ListenerOwner {
public:
    // The player has been told something already, or a new action begins.
    void Forget() { reason_.clear(); }
    // False when there is nothing to tell.
    bool Tell();

protected:
    void Init() override;

private:
    void OnAnswer(const std::string& route, const Varnis::WireClient::WireException* error,
                  const Varnis::Ref<Varnis::Object>& answer, const Varnis::Value& state);

    std::string reason_;
    ClientFollower client_;
};

}  // namespace Quen
