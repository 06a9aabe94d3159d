/*
 * Describes the type, and lets an archive over the given stream write or read the object's body.
 */
#include "framework/io/codec/AutoExternalizable.h"

#include "framework/io/stream/InputArchive.h"
#include "framework/io/stream/OutputArchive.h"

namespace Varnis {

const TypeInfo& TypeEntry<IO::AutoExternalizable>::Get() {
    // Allocated once and not deleted, so the reference stays valid even while static objects are
    // destroyed.
    static const auto& type =
        *new TypeInfo({.FullName = "Varnis.IO.AutoExternalizable", .Interfaces = Types<IO::IExternalizable>});
    return type;
}

namespace IO {

void AutoExternalizable::WriteExternal(IOutputStream& output) {
    OutputArchive(output).Body(*this);
}

void AutoExternalizable::ReadExternal(IInputStream& input) {
    InputArchive(input).Body(*this);
}

}  // namespace IO

}  // namespace Varnis
