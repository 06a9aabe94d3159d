#pragma once

#include <string>

#include "app/core/ClientFollower.h"

namespace Quen {

// The server's last reason for refusing something, until the player has been told anything. What he asks for
// by a tap ends with Tell, see ScreenPart::OnTap.
class Refusals : public Singleton<Refusals>, public Varnis::ListenerOwner {
public:
    // He knows, or it was about something else.
    void Forget() { reason_.clear(); }
    void Tell();

protected:
    void Init() override;

private:
    void OnAnswer(const std::string& route, const Varnis::WireClient::WireException* error,
                  const Varnis::Ref<Varnis::Object>& answer, const Varnis::Value& state);

    std::string reason_;
    ClientFollower client_;
};

}  // namespace Quen
