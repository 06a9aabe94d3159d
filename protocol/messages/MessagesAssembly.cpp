/*
 * Gathers the message types into one assembly at the first call; later calls return the same.
 */
#include "protocol/messages/MessagesAssembly.h"

#include "protocol/messages/All.schema.h"

namespace Kavra {

const Varnis::Assembly& MessagesAssembly() {
    static const auto& assembly =
        *new Varnis::Assembly("protocol/messages", {Varnis::ProtocolMessagesTypes()});
    return assembly;
}

}  // namespace Kavra
