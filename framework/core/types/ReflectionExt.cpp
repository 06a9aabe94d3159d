#include "framework/core/types/ReflectionExt.h"

#include <algorithm>

#include "framework/core/types/DateTime.h"

namespace Varnis::ReflectionExt {

namespace {

bool IsGeneric(const TypeInfo& type) {
    return !type.Definition().empty();
}

// Null when the type has fewer arguments.
const TypeInfo* Argument(const TypeInfo& type, std::size_t index) {
    return index < type.Arguments().size() ? type.Arguments()[index] : nullptr;
}

std::string_view WithoutArguments(const TypeInfo& type, std::string_view name) {
    const std::string_view builtIn = ToPrimitiveName(type);
    if (!builtIn.empty()) return builtIn;
    return IsGeneric(type) ? name.substr(0, name.find('`')) : name;
}

template <class ToName>
std::string WithArguments(const TypeInfo& type, std::string_view name, ToName toName) {
    std::string text(WithoutArguments(type, name));
    if (!IsGeneric(type)) return text;
    text += '<';
    for (std::size_t index = 0; index < type.Arguments().size(); ++index) {
        if (index > 0) text += ", ";
        text += toName(*Argument(type, index));
    }
    return text + '>';
}

}  // namespace

std::string_view ToPrimitiveName(const TypeInfo& type) {
    const bool isBuiltIn = type.Kind() <= TypeKind::Text;
    return isBuiltIn ? std::string_view(type.FullName()) : std::string_view();
}

std::string_view ToNoGenericName(const TypeInfo& type) {
    return WithoutArguments(type, type.Name());
}

std::string_view ToNoGenericFullName(const TypeInfo& type) {
    return WithoutArguments(type, type.FullName());
}

std::string ToTypeDefineName(const TypeInfo& type) {
    return WithArguments(type, type.Name(),
                         [](const TypeInfo& argument) { return ToTypeDefineName(argument); });
}

std::string ToTypeDefineFullName(const TypeInfo& type) {
    std::string text = WithArguments(type, type.FullName(),
                                     [](const TypeInfo& argument) { return ToTypeDefineFullName(argument); });
    std::replace(text.begin(), text.end(), '+', '.');
    return text;
}

std::string_view ToTypeDefineFullName(std::string_view moduleName) {
    return moduleName.substr(0, moduleName.find(','));
}

Value ToDefaultValue(const TypeInfo& type) {
    if (type.Kind() == TypeKind::DateTime) return DateTime::Now();
    if (type.Kind() == TypeKind::Enum) {
        return Value::OfEnum(type, type.Members().empty() ? 0 : type.Members().front().Number);
    }
    return type.Create();
}

bool IsPrimitiveData(const TypeInfo& type) {
    const TypeKind kind = type.Kind();
    return (kind >= TypeKind::Bool && kind <= TypeKind::Char) || kind == TypeKind::Text ||
           kind == TypeKind::DateTime || kind == TypeKind::TimeSpan || kind == TypeKind::Enum;
}

bool IsInterfaceOf(const TypeInfo& type, const TypeInfo& interfaceType) {
    return interfaceType.Kind() == TypeKind::Interface && type != interfaceType &&
           interfaceType.IsAssignableFrom(type);
}

bool IsGenericList(const TypeInfo& type) {
    return IsGeneric(type) && type.Kind() == TypeKind::List;
}

bool IsGenericList(const TypeInfo& type, const TypeInfo*& etype) {
    etype = IsGenericList(type) ? Argument(type, 0) : nullptr;
    return etype != nullptr;
}

bool IsGenericMap(const TypeInfo& type) {
    return IsGeneric(type) && type.Kind() == TypeKind::Map;
}

bool IsGenericMap(const TypeInfo& type, const TypeInfo*& ktype, const TypeInfo*& vtype) {
    ktype = IsGenericMap(type) ? Argument(type, 0) : nullptr;
    vtype = IsGenericMap(type) ? Argument(type, 1) : nullptr;
    return ktype != nullptr && vtype != nullptr;
}

bool IsGenericType(const TypeInfo& type, const TypeInfo*& etype) {
    etype = IsGeneric(type) ? Argument(type, 0) : nullptr;
    return etype != nullptr;
}

bool IsGenericTypeArgs(const TypeInfo& type, std::vector<const TypeInfo*>& etype) {
    etype.clear();
    if (!IsGeneric(type)) return false;
    etype.assign(type.Arguments().begin(), type.Arguments().end());
    return true;
}

bool IsGenericTypeOf(const TypeInfo& type, std::string_view genericType) {
    return IsGeneric(type) && type.Definition() == genericType;
}

bool IsGenericArgumentsOf(const TypeInfo& type, const std::vector<const TypeInfo*>& genericArgs) {
    std::vector<const TypeInfo*> arguments;
    return IsGenericTypeArgs(type, arguments) && arguments == genericArgs;
}

bool IsGenericInterfaceOf(const TypeInfo& type, const TypeInfo& interfaceType,
                          const std::vector<const TypeInfo*>& genericArgs) {
    return IsInterfaceOf(type, interfaceType) && IsGenericArgumentsOf(type, genericArgs);
}

}  // namespace Varnis::ReflectionExt
