#pragma once

#include <chrono>

#include "framework/core/base/Text.h"
#include "framework/core/threading/Task.h"
#include "framework/net/http/WebClient.h"

namespace Quen {

// What a web service replies, while frames go on. Null for another answer than a good one. Whatever it is
// doing when the time is over ends with an error, and so does a reply of more than 64 KiB.
Varnis::Task<Varnis::Text> AskInTime(Varnis::Ref<Varnis::Http::WebClient> client,
                                     std::chrono::milliseconds longest);

}  // namespace Quen
