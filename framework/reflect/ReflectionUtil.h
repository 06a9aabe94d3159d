#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>
#include <vector>

#include "framework/core/types/CreateInstance.h"
#include "framework/core/types/TypeRegistry.h"

// Objects, arrays and collections by the names or the descriptions of their types. The types themselves and
// their names: TypeRegistry.h; how a type makes an object: CreateInstance.h.
namespace Varnis::ReflectionUtil {

// The types of an assembly that a place of type `base` can hold, in its order; the first of them or null.
std::vector<const TypeInfo*> FindTypesFromAssembly(const Assembly& assembly, const TypeInfo& base);
const TypeInfo* FindTypeFromAssembly(const Assembly& assembly, const TypeInfo& base);
// Those that `accept` takes.
template <class Accept>
std::vector<const TypeInfo*> FindTypesFromAssembly(const Assembly& assembly, Accept accept) {
    std::vector<const TypeInfo*> types;
    std::copy_if(assembly.Types().begin(), assembly.Types().end(), std::back_inserter(types),
                 [&](const TypeInfo* type) { return accept(*type); });
    return types;
}

// By the name of the type. An unknown one raises an Exception. For names that the program or its
// configuration gives; readers of data ask GetDataType first.
Value CreateInstance(std::string_view typeName, const std::vector<Value>& arguments = {});

// The same as a T, by name or by type. An object of another class raises InvalidCastException.
template <class T, class Type>
Ref<T> CreateInterface(const Type& type, const std::vector<Value>& arguments = {}) {
    return CreateInstance(type, arguments).template As<Ref<T>>();
}

// By the full name of a generic definition, "Varnis.ArrayList`1", and its type arguments.
Value CreateGenericInstance(std::string_view definition, const std::vector<const TypeInfo*>& arguments);
template <class T>
Ref<T> CreateGenericInstance(std::string_view definition, const std::vector<const TypeInfo*>& arguments) {
    return CreateGenericInstance(definition, arguments).template As<Ref<T>>();
}

// An empty ArrayList or HashMap, to be filled through its type's ContainerAccess.
Value CreateGenericArrayList(const TypeInfo& element);
Value CreateGenericHashMap(const TypeInfo& key, const TypeInfo& value);

// An object for a place of that type: for an interface or an abstract class one of the first class that fits.
// Null when that fails.
Value CreateDefaultInstance(const TypeInfo& type);

// A routine by text: "Game.Tools;Run" or, with the types of its parameters, "Game.Tools;Run(int,string)".
// Null when there is none.
const RoutineInfo* GetStaticMethod(std::string_view text);

// Calls the routine and gives its result, or null when there is none. Its own errors reach the caller.
Value CallStaticMethod(std::string_view text, const std::vector<Value>& arguments);
// The result as the C++ type of a place.
template <class T>
T CallStaticMethod(std::string_view text, const std::vector<Value>& arguments) {
    return CallStaticMethod(text, arguments).template As<T>();
}

}  // namespace Varnis::ReflectionUtil
