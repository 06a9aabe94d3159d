/*
 * Joins the types of ZoneMessagesTypes with the three described by hand into one assembly, built
 * at the first call and never deleted.
 */
#include "zone/messages/ZoneMessagesAssembly.h"

#include "zone/messages/All.schema.h"
#include "zone/messages/WireTypes.h"

namespace Orbel::Data::Message {

const Varnis::Assembly& ZoneMessagesAssembly() {
    static const auto& assembly = *new Varnis::Assembly(
        "zone/messages",
        {Varnis::ZoneMessagesTypes(), Varnis::Types<OptionalVector3, RareText, Varnis::BitSet8>});
    return assembly;
}

}  // namespace Orbel::Data::Message
