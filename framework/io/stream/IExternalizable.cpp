#include "framework/io/stream/IExternalizable.h"

#include "framework/core/base/Exceptions.h"

namespace Varnis {

IO::IExternalizable& IO::AsExternalizable(Object& object) {
    auto* const externalizable = dynamic_cast<IExternalizable*>(&object);
    if (externalizable == nullptr) throw InvalidCastException();
    return *externalizable;
}

const TypeInfo& TypeEntry<IO::ISerializable>::Get() {
    static const auto& type =
        *new TypeInfo({.Kind = TypeKind::Interface, .FullName = "Varnis.IO.ISerializable"});
    return type;
}

namespace {

const TypeInfo& Serializable(std::string_view fullName) {
    return *new TypeInfo(
        {.Kind = TypeKind::Interface, .FullName = fullName, .Interfaces = Types<IO::ISerializable>});
}

}  // namespace

const TypeInfo& TypeEntry<IO::IExternalizable>::Get() {
    static const TypeInfo& type = Serializable("Varnis.IO.IExternalizable");
    return type;
}
const TypeInfo& TypeEntry<IO::IBeforeExternalizable>::Get() {
    static const TypeInfo& type = Serializable("Varnis.IO.IBeforeExternalizable");
    return type;
}
const TypeInfo& TypeEntry<IO::IAfterExternalizable>::Get() {
    static const TypeInfo& type = Serializable("Varnis.IO.IAfterExternalizable");
    return type;
}

}  // namespace Varnis
