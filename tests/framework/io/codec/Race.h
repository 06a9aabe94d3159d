#pragma once

#include <string>

#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Hex.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "tests/framework/io/codec/Race.schema.h"

namespace Samples::Race {

class RaceCodec : public Varnis::IO::MessageFactoryGenerator {
public:
    RaceCodec() { RegistCodeGenFields({Varnis::RaceCodecs()}); }
};

inline const Varnis::Ref<const RaceCodec>& Codec() {
    static const auto& codec = *new Varnis::Ref<const RaceCodec>([] {
        static const auto& race = *new Varnis::Assembly("race", {Varnis::RaceTypes()});
        Varnis::ReflectionUtil::RegistAssembly(race);
        return Varnis::MakeRef<RaceCodec>();
    }());
    return codec;
}

// Returns what the function writes.
template <class Write>
std::vector<std::uint8_t> BytesOf(Write write) {
    Varnis::IO::MemoryOutputStream output(Codec());
    write(output);
    return output.Buffer()->ToArray();
}

// A reader that owns its bytes.
class Input : public Varnis::IO::MemoryInputStream {
public:
    explicit Input(std::vector<std::uint8_t> bytes)
        : MemoryInputStream(Varnis::MakeRef<Varnis::IO::MemoryStream>(), Codec()) {
        Buffer()->Write(bytes);
        Reset();
    }
    bool IsAtEnd() const { return Position() == Length(); }
};

// Returns the message of the Error that the action throws. Another error, or none, returns a text that says
// so.
template <class Error, class Action>
std::string MessageOf(Action action) {
    try {
        action();
    } catch (const Error& error) {
        return error.Message();
    } catch (const std::exception& error) {
        return std::string("another error: ") + error.what();
    }
    return "no error";
}

}  // namespace Samples::Race
