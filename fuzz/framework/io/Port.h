/*
 * Gives the stream tests one way to read bytes into a value and write that value back to bytes.
 * The codec registers the types and codecs of the port schema when it is made, and both streams of
 * a rewriting use the same codec. Errors from reading or writing pass on to the caller.
 */
#pragma once

#include <string>
#include <string_view>

#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "fuzz/framework/io/Port.schema.h"
#include "fuzz/framework/reflect/Rewriting.h"

namespace Samples::Port {

class PortCodec : public Varnis::IO::MessageFactoryGenerator {
public:
    PortCodec() {
        static const auto& port = *new Varnis::Assembly("port", {Varnis::PortTypes()});
        Varnis::ReflectionUtil::RegistAssembly(port);
        RegistCodeGenFields({Varnis::PortCodecs()});
    }
};

// Returns the bytes of write(output, read(input)).
template <class Read, class Write>
std::string Rewritten(std::string_view bytes, Read read, Write write) {
    // Made at the first call and never freed, so the registration in its constructor is not
    // repeated for each input.
    static const auto& codec = *new Varnis::Ref<const PortCodec>(Varnis::MakeRef<PortCodec>());
    Varnis::IO::MemoryInputStream input(codec);
    input.Buffer()->Write(Varnis::BytesOf(bytes));
    // The bytes went straight into the input's buffer, so the stream is reset before reading
    // begins.
    input.Reset();
    Varnis::IO::MemoryOutputStream output(codec);
    write(output, read(input));
    const std::vector<std::uint8_t> written = output.Buffer()->ToArray();
    return {written.begin(), written.end()};
}

}  // namespace Samples::Port
