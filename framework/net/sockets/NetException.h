#pragma once

#include "framework/core/base/Exceptions.h"

namespace Varnis::Net {

// The error that a session reports if its connection fails.
DEFINE_EXCEPTION(NetException, IOException, "The session has failed.");

}  // namespace Varnis::Net
