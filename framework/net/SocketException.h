#pragma once

#include "framework/core/base/Exceptions.h"

namespace Varnis::Net {

// A connection or the look-up of a host name has failed. The message is the one of the operating system.
DEFINE_EXCEPTION(SocketException, IOException, "The connection has failed.");

}  // namespace Varnis::Net
