#include "framework/net/wire/WireFactory.h"

#include <utility>

#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

namespace Varnis::Wire {

namespace {

Ref<WireFactory>& Current() {
    static auto& current = *new Ref<WireFactory>(MakeRef<WireFactory>());
    return current;
}

}  // namespace

const Ref<WireFactory>& WireFactory::Instance() {
    return Current();
}
void WireFactory::SetInstance(Ref<WireFactory> factory) {
    Current() = std::move(factory);
}

Ref<IO::IInputStream> WireFactory::CreateInputStream(Ref<IO::MemoryStream> buffer,
                                                     Ref<const IO::IExternalizableFactory> codec) {
    return MakeRef<IO::MemoryInputStream>(std::move(buffer), std::move(codec));
}

Ref<IO::IOutputStream> WireFactory::CreateOutputStream(Ref<IO::MemoryStream> buffer,
                                                       Ref<const IO::IExternalizableFactory> codec) {
    return MakeRef<IO::MemoryOutputStream>(std::move(buffer), std::move(codec));
}

bool WireFactory::CompressStream(IO::MemoryStream&, const IProtocolMessage&) {
    return false;
}
bool WireFactory::DecompressStream(IO::MemoryStream&, const IProtocolMessage&) {
    return false;
}

}  // namespace Varnis::Wire
