#pragma once

#include <vector>

#include "framework/core/types/TypeRegistry.h"
#include "framework/io/IOAssembly.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "protocol/codec/Serializer.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

// The codec that the game uses.
inline const Varnis::Ref<const Kavra::Gen::Client::Serializer>& Codec() {
    static const auto& codec = *new Varnis::Ref<const Kavra::Gen::Client::Serializer>([] {
        for (const Varnis::Assembly* assembly :
             {&Varnis::IO::IOAssembly(), &Kavra::DataAssembly(), &Kavra::MessagesAssembly()})
            Varnis::ReflectionUtil::RegistAssembly(*assembly);
        return Varnis::MakeRef<Kavra::Gen::Client::Serializer>();
    }());
    return codec;
}

// The bytes of an object, beginning with the id of its type.
inline std::vector<std::uint8_t> BytesOf(const Varnis::Ref<Varnis::Object>& object) {
    Varnis::IO::MemoryOutputStream output(Codec());
    output.PutObj(object);
    return output.Buffer()->ToArray();
}

class Input : public Varnis::IO::MemoryInputStream {
public:
    explicit Input(const std::vector<std::uint8_t>& bytes)
        : MemoryInputStream(Varnis::MakeRef<Varnis::IO::MemoryStream>(), Codec()) {
        Buffer()->Write(bytes);
        Reset();
    }
    bool IsAtEnd() const { return Position() == Length(); }
};
