#pragma once

#include "framework/core/base/Exceptions.h"

namespace Varnis::Net {

// What the machine says about connections and names of hosts.
DEFINE_EXCEPTION(SocketException, IOException, "The connection has failed.");

}  // namespace Varnis::Net
