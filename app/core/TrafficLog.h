#pragma once

#include "framework/net/wire/WireClient.h"

namespace Quen {

// From now on the log tells what travels between the session and its server, and how long a heartbeat takes
// there. Before it connects.
void LogTraffic(Varnis::WireClient::WireClient& session);

}  // namespace Quen
