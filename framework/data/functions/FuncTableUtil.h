#pragma once

#include <functional>
#include <string_view>

#include "framework/core/types/Value.h"
#include "framework/data/functions/Functions.schema.h"

namespace Varnis::FuncTableUtil {

// "+", "-", or nothing.
std::string_view ToShortString(FieldOperation op);

// Whether it has a list of functions, be it empty.
bool HasFuncID(const Ref<IFuncData>& func);
// False, and null, when it has none.
bool TryGetFirstFuncFields(const Ref<IFuncData>& func, Ref<FuncTable::FuncFields>& first);

// For bodies written by hand; in schemas it is `as Optional`.
void WriteFuncID(IO::IOutputStream& output, Ref<FuncTable> table);
Ref<FuncTable> ReadFuncID(IO::IInputStream& input);

// Visits the object itself, or those in a list, as long as they have a FuncTable, until the predicate answers
// true. Then the answer is true.
bool ForEachFillFromFuncIDAttribute(const Value& owner,
                                    const std::function<bool(const Ref<IFuncData>& func)>& predicate);
// Each of their functions.
bool ForEachFillFromFuncIDAttribute(
    const Value& owner,
    const std::function<bool(const Ref<IFuncData>& func, const Ref<FuncTable::FuncFields>& fields)>&
        predicate);

}  // namespace Varnis::FuncTableUtil
