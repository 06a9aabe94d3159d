#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// The full name of a type, split into its parts. Names of modules, which may follow the type's name and each
// of its arguments after a comma, are left out.
struct TypeName {
    // What stands before the last pair of outer brackets, or the whole name when it ends in none.
    std::string_view Head;
    // Of a generic type: "Varnis.HashMap`2[[string],[Game.Item, Game.Data]]" has "string" and "Game.Item,
    // Game.Data". An argument that cannot be read is empty.
    std::vector<std::string_view> Arguments = {};
    // Of an array: "int[,]" has 2 dimensions.
    std::size_t Rank = 0;

    static TypeName Of(std::string_view text);

    // "Varnis.HashMap`2[[string],[int]]" of the definition "Varnis.HashMap`2".
    static std::string OfGeneric(std::string_view definition, const std::vector<const TypeInfo*>& arguments);
};

}  // namespace Varnis
