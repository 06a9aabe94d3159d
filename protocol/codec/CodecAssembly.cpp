/*
 * Lists the codec's types in one assembly, made at the first call and never deleted.
 */
#include "protocol/codec/CodecAssembly.h"

#include "protocol/codec/Serializer.h"

namespace Kavra {

const Varnis::Assembly& CodecAssembly() {
    using namespace Varnis;
    static const auto& assembly = *new Assembly("protocol/codec", {Types<Gen::Client::Serializer>});
    return assembly;
}

}  // namespace Kavra
