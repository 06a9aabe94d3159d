#pragma once

#include <functional>
#include <string_view>

#include "framework/core/types/Value.h"
#include "framework/data/functions/Functions.schema.h"

namespace Varnis::FuncTableUtil {

// "+" for ADD, "-" for SUB, empty for SET.
std::string_view ToShortString(FieldOperation op);

// Whether the object has a list of functions. The list may be empty.
bool HasFuncID(const Ref<IFuncData>& func);
// Gives the first function in the object's list. False, and null in `first`, when there is none.
bool TryGetFirstFuncFields(const Ref<IFuncData>& func, Ref<FuncTable::FuncFields>& first);

// For objects whose way into a stream is written by hand. In schemas, `as Optional` does the same.
void WriteFuncID(IO::IOutputStream& output, Ref<FuncTable> table);
Ref<FuncTable> ReadFuncID(IO::IInputStream& input);

// Calls `predicate` for `owner`, or for each element when `owner` is a list, until it returns true. Objects
// without a FuncTable are skipped. Gives whether `predicate` has returned true.
bool ForEachFillFromFuncIDAttribute(const Value& owner,
                                    const std::function<bool(const Ref<IFuncData>& func)>& predicate);
// The same for each function that these objects name.
bool ForEachFillFromFuncIDAttribute(
    const Value& owner,
    const std::function<bool(const Ref<IFuncData>& func, const Ref<FuncTable::FuncFields>& fields)>&
        predicate);

}  // namespace Varnis::FuncTableUtil
