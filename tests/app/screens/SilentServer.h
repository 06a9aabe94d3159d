#pragma once

#include "app/core/GameGlobal.h"
#include "app/game/HomeServer.h"

namespace Quen {

// From the client's next request of this type on, the server does what it is asked but does not answer. It
// answers again when this object ends.
class SilentServer {
public:
    SilentServer(HomeServer& home, std::string request)
        : server_(home.Server()),
          asked_(GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
              [this, request = std::move(request)](const std::string& route, auto&&...) {
                  if (!isAsked_ && route.ends_with(request)) Set(isAsked_ = true);
              })) {}
    ~SilentServer() { Set(false); }
    SilentServer(const SilentServer&) = delete;
    SilentServer& operator=(const SilentServer&) = delete;

    bool IsAsked() const { return isAsked_; }

private:
    void Set(bool isSilent) {
        server_.Change([&](Gate::Server::LobbyServer::Rules& rules) { rules.Faults.NoAnswers = isSilent; });
    }

    Gate::Server::LobbyServer& server_;
    bool isAsked_ = false;
    const Varnis::Subscription asked_;
};

}  // namespace Quen
