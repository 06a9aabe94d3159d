#pragma once

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/net/wire/ProtocolMessage.h"

namespace Varnis::Wire {

// How packages are written and read. A program that compresses bodies installs a derived factory before it
// makes the first message.
class WireFactory {
public:
    virtual ~WireFactory() = default;

    static const Ref<WireFactory>& Instance();
    static void SetInstance(Ref<WireFactory> factory);

    virtual Ref<IO::IInputStream> CreateInputStream(Ref<IO::MemoryStream> buffer,
                                                    Ref<const IO::IExternalizableFactory> codec);
    virtual Ref<IO::IOutputStream> CreateOutputStream(Ref<IO::MemoryStream> buffer,
                                                      Ref<const IO::IExternalizableFactory> codec);

    // Change a package's body in place; the heads stay. False when nothing was done, as here. Only bodies
    // that were compressed are given back to be decompressed.
    virtual bool CompressStream(IO::MemoryStream& buffer, const IProtocolMessage& msg);
    virtual bool DecompressStream(IO::MemoryStream& buffer, const IProtocolMessage& msg);
};

}  // namespace Varnis::Wire
