#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// Questions about types, and their names as source code writes them.
namespace Varnis::ReflectionExt {

// "int", "string", "object" …; empty for a type that is not built in.
std::string_view ToPrimitiveName(const TypeInfo& type);

// The built-in name or the type's own, without its type arguments: "ArrayList".
std::string_view ToNoGenericName(const TypeInfo& type);
std::string_view ToNoGenericFullName(const TypeInfo& type);

// The name with its type arguments: "HashMap<string, ArrayList<int>>". The full form also names namespaces
// and outer classes, all joined by '.'.
std::string ToTypeDefineName(const TypeInfo& type);
std::string ToTypeDefineFullName(const TypeInfo& type);
// The name of a code module without the version details that follow its first comma.
std::string_view ToTypeDefineFullName(std::string_view moduleName);

// A first value for a new place of this type: an empty text, zero, the current time, the first member of an
// enumeration, an empty array, a new object.
Value ToDefaultValue(const TypeInfo& type);

// True for enumerations, booleans, characters, integers, floats, texts, date-times and time spans.
bool IsPrimitiveData(const TypeInfo& type);

// True when the type implements that interface, directly or through its bases.
bool IsInterfaceOf(const TypeInfo& type, const TypeInfo& interfaceType);

// When these functions return false, their out parameters are null or empty.
bool IsGenericList(const TypeInfo& type);
bool IsGenericList(const TypeInfo& type, const TypeInfo*& etype);
bool IsGenericMap(const TypeInfo& type);
bool IsGenericMap(const TypeInfo& type, const TypeInfo*& ktype, const TypeInfo*& vtype);

bool IsGenericType(const TypeInfo& type, const TypeInfo*& etype);
bool IsGenericTypeArgs(const TypeInfo& type, std::vector<const TypeInfo*>& etype);
// `genericType` is the full name of a definition, "Varnis.HashMap`2".
bool IsGenericTypeOf(const TypeInfo& type, std::string_view genericType);
bool IsGenericArgumentsOf(const TypeInfo& type, const std::vector<const TypeInfo*>& genericArgs);
bool IsGenericInterfaceOf(const TypeInfo& type, const TypeInfo& interfaceType,
                          const std::vector<const TypeInfo*>& genericArgs);

}  // namespace Varnis::ReflectionExt
