#pragma once

#include "app/core/YiDunManager.h"
#include "framework/net/http/server/HttpServer.h"
#include "tables/sheets/UnkindWords.h"

namespace Quen {

// Takes the place of the service that YiDunManager asks, on this machine: it refuses texts with ban
// words. Whoever signs with another key gets an error.
class ModerationServer {
public:
    ModerationServer();

    // For YiDunManager.
    YiDunManager::Settings Service() const;

private:
    void Answer(const Varnis::Http::HttpServer::Request& request);

    const Kavra::Data::UnkindWords words_;
    const std::string key_;
    Varnis::Http::HttpServer server_;
};

}  // namespace Quen
