#include "framework/io/stream/IExternalizable.h"

#include "framework/core/base/Exceptions.h"

namespace Varnis {

IO::IExternalizable& IO::AsExternalizable(Object& object) {
    auto* const externalizable = dynamic_cast<IExternalizable*>(&object);
    if (externalizable == nullptr) throw InvalidCastException();
    return *externalizable;
}

namespace {

const TypeInfo& Interface(std::string_view fullName, std::span<const TypeFunction> bases = {}) {
    return *new TypeInfo({.Kind = TypeKind::Interface, .FullName = fullName, .Interfaces = bases});
}

}  // namespace

const TypeInfo& TypeEntry<IO::ISerializable>::Get() {
    static const TypeInfo& type = Interface("Varnis.IO.ISerializable");
    return type;
}
const TypeInfo& TypeEntry<IO::IExternalizable>::Get() {
    static const TypeInfo& type = Interface("Varnis.IO.IExternalizable", Types<IO::ISerializable>);
    return type;
}
const TypeInfo& TypeEntry<IO::IBeforeExternalizable>::Get() {
    static const TypeInfo& type = Interface("Varnis.IO.IBeforeExternalizable", Types<IO::ISerializable>);
    return type;
}
const TypeInfo& TypeEntry<IO::IAfterExternalizable>::Get() {
    static const TypeInfo& type = Interface("Varnis.IO.IAfterExternalizable", Types<IO::ISerializable>);
    return type;
}
const TypeInfo& TypeEntry<IO::IRpcNoneSerializable>::Get() {
    static const TypeInfo& type = Interface("Varnis.IO.IRpcNoneSerializable");
    return type;
}
const TypeInfo& TypeEntry<IO::IDataComponent>::Get() {
    static const TypeInfo& type = Interface("Varnis.IO.IDataComponent");
    return type;
}

}  // namespace Varnis
