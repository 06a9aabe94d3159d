#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>
#include <vector>

#include "framework/core/types/CreateInstance.h"
#include "framework/core/types/TypeRegistry.h"

// Makes objects, arrays and collections by the names or the descriptions of their types. For the types and
// their names see TypeRegistry.h; for the way in which a type makes an object, CreateInstance.h.
namespace Varnis::ReflectionUtil {

// The types of an assembly that can stand in a place of type `base`, in the assembly's order. The second
// function returns the first of them, or null.
std::vector<const TypeInfo*> FindTypesFromAssembly(const Assembly& assembly, const TypeInfo& base);
const TypeInfo* FindTypeFromAssembly(const Assembly& assembly, const TypeInfo& base);
// The types for which `accept` returns true.
template <class Accept>
std::vector<const TypeInfo*> FindTypesFromAssembly(const Assembly& assembly, Accept accept) {
    std::vector<const TypeInfo*> types;
    std::copy_if(assembly.Types().begin(), assembly.Types().end(), std::back_inserter(types),
                 [&](const TypeInfo* type) { return accept(*type); });
    return types;
}

// Makes an object by the name of its type. An unknown name raises an Exception. Use this only for names that
// the program or its configuration gives; for names in data, ask GetDataType first.
Value CreateInstance(std::string_view typeName, const std::vector<Value>& arguments = {});

// The same as a Ref<T>, by name or by type. An object of another class raises InvalidCastException.
template <class T, class Type>
Ref<T> CreateInterface(const Type& type, const std::vector<Value>& arguments = {}) {
    return CreateInstance(type, arguments).template As<Ref<T>>();
}

// Takes the full name of a generic definition, such as "Varnis.ArrayList`1", and its type arguments.
Value CreateGenericInstance(std::string_view definition, const std::vector<const TypeInfo*>& arguments);
template <class T>
Ref<T> CreateGenericInstance(std::string_view definition, const std::vector<const TypeInfo*>& arguments) {
    return CreateGenericInstance(definition, arguments).template As<Ref<T>>();
}

// An empty ArrayList or HashMap, to be filled through its type's ContainerAccess.
Value CreateGenericArrayList(const TypeInfo& element);
Value CreateGenericHashMap(const TypeInfo& key, const TypeInfo& value);

// Makes an object for a place of the given type. For an interface or an abstract class, makes an object of
// the first concrete class that fits. Null if that fails.
Value CreateDefaultInstance(const TypeInfo& type);

// Finds a static method by text: "Game.Tools;Run" or, with the types of its parameters,
// "Game.Tools;Run(int,string)". Null if there is none.
const RoutineInfo* GetStaticMethod(std::string_view text);

// Calls the static method and returns its result; null if there is no such method. Errors of the method reach
// the caller.
Value CallStaticMethod(std::string_view text, const std::vector<Value>& arguments);
// The same with the result as a T.
template <class T>
T CallStaticMethod(std::string_view text, const std::vector<Value>& arguments) {
    return CallStaticMethod(text, arguments).template As<T>();
}

}  // namespace Varnis::ReflectionUtil
