#pragma once

#include <string_view>
#include <vector>

#include "framework/core/types/Assembly.h"
#include "framework/core/types/TypeInfo.h"

// The types that the libraries of the program describe. Explicit calls register the libraries at program
// start; their order shows in every list of types. The built-in types are there from the beginning. Any
// thread may call these functions.
namespace Varnis::ReflectionUtil {

// Registering an assembly again changes nothing. A type with the name of another one raises
// DuplicateKeyException, and then nothing is registered.
void RegistAssembly(const Assembly& assembly);

std::vector<const Assembly*> CurrentAssembies();
// In the order in which their assemblies were registered.
std::vector<const TypeInfo*> GetAllTypes();

// By full name in any letter case; null when there is none. A nested class follows its outer one after '+',
// the arguments of a generic type stand in brackets, and the name of a module may follow a type's name:
// "int", "int[,]", "Game.Lobby+Room", "Varnis.HashMap`2[[string],[Game.Item, Game.Data]]".
const TypeInfo* GetType(std::string_view name);
// Like GetType, for names that come from outside: null also for types whose objects data must not create.
const TypeInfo* GetDataType(std::string_view name);

// The array type of these elements; null when there is none.
const TypeInfo* GetArrayType(const TypeInfo& element, std::int32_t rank = 1);
// A generic type by the full name of its definition, "Varnis.ArrayList`1".
const TypeInfo* GetGenericType(std::string_view definition, const std::vector<const TypeInfo*>& arguments);

// The classes that a place of type `base` can hold, `base` itself included; sorted by full name or in the
// order of GetAllTypes.
std::vector<const TypeInfo*> GetSubTypes(const TypeInfo& base, bool sort = false);
// The sub-types that are not abstract; with an assembly, only those that it describes.
std::vector<const TypeInfo*> GetNoneVirtualSubTypes(const TypeInfo& base, bool sort = false);
std::vector<const TypeInfo*> GetNoneVirtualSubTypes(const Assembly& assembly, const TypeInfo& base,
                                                    bool sort = false);

}  // namespace Varnis::ReflectionUtil
