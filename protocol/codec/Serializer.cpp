/*
 * Registers the codecs of the protocol's data and messages when a serializer is made, and
 * describes its class so that it can be created by name.
 */
#include "protocol/codec/Serializer.h"

#include "framework/core/types/Generated.h"
#include "protocol/data/All.schema.h"
#include "protocol/messages/All.schema.h"

namespace Kavra::Gen::Client {

Serializer::Serializer() {
    RegistCodeGenFields({Varnis::ProtocolDataCodecs(), Varnis::ProtocolMessagesCodecs()});
}

}  // namespace Kavra::Gen::Client

namespace Varnis {

const TypeInfo& TypeEntry<Kavra::Gen::Client::Serializer>::Get() {
    using Kavra::Gen::Client::Serializer;
    // Made once, so every caller gets the same object.
    static const auto& type =
        *new TypeInfo({.FullName = "Kavra.Gen.Client.Serializer", .Create = &NewClass<Serializer>});
    return type;
}

}  // namespace Varnis
