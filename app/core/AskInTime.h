#pragma once

#include <chrono>

#include "framework/core/base/Text.h"
#include "framework/core/threading/Task.h"
#include "framework/net/http/WebClient.h"

namespace Quen {

// Asks a web service while frames go on. Gives the body of its reply, or null when the status is not 200.
// Ends with an error when `longest` is over, and for a reply of more than 64 KiB.
Varnis::Task<Varnis::Text> AskInTime(Varnis::Ref<Varnis::Http::WebClient> client,
                                     std::chrono::milliseconds longest);

}  // namespace Quen
