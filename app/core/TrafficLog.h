#pragma once

#include "framework/net/wire/WireClient.h"

namespace Quen {

// Writes the messages between a session and its server into the log, and how long each heartbeat takes. Call
// it before the session connects.
void LogTraffic(Varnis::WireClient::WireClient& session);

}  // namespace Quen
