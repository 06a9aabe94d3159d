#include "framework/data/functions/FuncTableUtil.h"

#include <algorithm>

#include "framework/core/collections/ObjectParts.h"
#include "framework/data/functions/Functions.schema.io.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::FuncTableUtil {

std::string_view ToShortString(FieldOperation op) {
    return op == FieldOperation::ADD ? "+" : op == FieldOperation::SUB ? "-" : "";
}

bool HasFuncID(const Ref<IFuncData>& func) {
    return func != nullptr && func->GetFuncID() != nullptr && func->GetFuncID()->FuncID != nullptr;
}

bool TryGetFirstFuncFields(const Ref<IFuncData>& func, Ref<FuncTable::FuncFields>& first) {
    const bool isThere = HasFuncID(func) && !func->GetFuncID()->References().empty();
    first = isThere ? func->GetFuncID()->References().front() : nullptr;
    return isThere;
}

void WriteFuncID(IO::IOutputStream& output, Ref<FuncTable> table) {
    IO::OutputArchive(output).Optional(table);
}

Ref<FuncTable> ReadFuncID(IO::IInputStream& input) {
    Ref<FuncTable> table;
    IO::InputArchive(input).Optional(table);
    return table;
}

bool ForEachFillFromFuncIDAttribute(const Value& owner,
                                    const std::function<bool(const Ref<IFuncData>& func)>& predicate) {
    const auto visit = [&](const Value& value) {
        const auto func = ObjectOf<IFuncData>(value);
        return func != nullptr && func->GetFuncID() != nullptr && predicate(func);
    };
    if (owner.IsNull() || owner.Type().Kind() != TypeKind::List) return visit(owner);
    return ForEachPart(owner, [&](const MemberKey&, const Value& element) { return visit(element); });
}

bool ForEachFillFromFuncIDAttribute(
    const Value& owner,
    const std::function<bool(const Ref<IFuncData>& func, const Ref<FuncTable::FuncFields>& fields)>&
        predicate) {
    return ForEachFillFromFuncIDAttribute(owner, [&](const Ref<IFuncData>& func) {
        return std::ranges::any_of(
            func->GetFuncID()->References(),
            [&](const Ref<FuncTable::FuncFields>& fields) { return predicate(func, fields); });
    });
}

}  // namespace Varnis::FuncTableUtil
