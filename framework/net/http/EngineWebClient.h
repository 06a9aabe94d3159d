#pragma once

#include <string>

#include "platform/engine/IWebClient.h"

namespace Varnis::Http {

// Connects the web requests of the engine to the web:
//
//     Engine::Application application({.webClient = std::make_shared<Http::EngineWebClient>()});
class EngineWebClient : public Engine::IWebClient {
public:
    int Get(const std::string& address, const Receiver& receive) override;
};

}  // namespace Varnis::Http
