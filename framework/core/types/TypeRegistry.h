#pragma once

#include <string_view>
#include <vector>

#include "framework/core/types/TypeInfo.h"

// Every type that can be found by its name. Filled by explicit calls at program start, in a fixed order,
// which is the order of All. The built-in types are there from the beginning.
namespace Varnis::TypeRegistry {

// A type registered before stays as it is; another type of the same name raises DuplicateKeyException.
void Add(const TypeInfo& type);

// By full name; null when there is none. Lists, arrays and maps of registered types are found as well:
// "Varnis.ArrayList`1[[int]]", "Varnis.HashMap`2[[string],[Varnis.Item]]", "int[]", "int[,]".
const TypeInfo* Find(std::string_view fullName);

std::vector<const TypeInfo*> All();

// Every registered class that a place of type `base` can hold, `base` itself included.
std::vector<const TypeInfo*> SubTypes(const TypeInfo& base, bool abstractToo);

}  // namespace Varnis::TypeRegistry
