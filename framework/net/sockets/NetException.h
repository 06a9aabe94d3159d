#pragma once

#include "framework/core/base/Exceptions.h"

namespace Varnis::Net {

// What a session reports about its connection.
DEFINE_EXCEPTION(NetException, IOException, "The session has failed.");

}  // namespace Varnis::Net
