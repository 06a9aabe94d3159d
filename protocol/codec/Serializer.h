#pragma once

#include "framework/core/types/TypeInfo.h"
#include "framework/io/codec/MessageFactoryGenerator.h"

namespace Kavra::Gen::Client {

// The codec of the game protocol: everything that the client exchanges with the gate and the lobby. A
// configuration names it, so it can be made through its TypeInfo.
class Serializer : public Varnis::Object, public Varnis::IO::MessageFactoryGenerator {
public:
    Serializer();

    using MessageFactoryGenerator::GetType;

    const Varnis::TypeInfo& GetType() const override { return Varnis::TypeOf<Serializer>(); }
};

}  // namespace Kavra::Gen::Client

DESCRIBE_TYPE(Kavra::Gen::Client::Serializer);
