#pragma once

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/net/wire/ProtocolMessage.h"

namespace Varnis::Wire {

// Decides how packages are written and read. A program that compresses bodies installs a derived factory
// before it makes the first message.
class WireFactory {
public:
    virtual ~WireFactory() = default;

    static const Ref<WireFactory>& Instance();
    static void SetInstance(Ref<WireFactory> factory);

    virtual Ref<IO::IInputStream> CreateInputStream(Ref<IO::MemoryStream> buffer,
                                                    Ref<const IO::IExternalizableFactory> codec);
    virtual Ref<IO::IOutputStream> CreateOutputStream(Ref<IO::MemoryStream> buffer,
                                                      Ref<const IO::IExternalizableFactory> codec);

    // Change the body of a package in place; the heads stay. Return false if nothing was changed, as these
    // two do. DecompressStream is only called for bodies that were compressed.
    virtual bool CompressStream(IO::MemoryStream& buffer, const IProtocolMessage& msg);
    virtual bool DecompressStream(IO::MemoryStream& buffer, const IProtocolMessage& msg);
};

}  // namespace Varnis::Wire
