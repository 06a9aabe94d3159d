#pragma once

#include "framework/core/types/Assembly.h"

namespace Orbel::Data::Message {

// The types of zone/messages.
const Varnis::Assembly& ZoneMessagesAssembly();

}  // namespace Orbel::Data::Message
