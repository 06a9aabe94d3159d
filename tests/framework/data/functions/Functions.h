#pragma once

#include <initializer_list>
#include <utility>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/collections/HashMap.h"
#include "framework/data/functions/Functions.schema.h"

namespace Samples::Units {

using namespace Varnis;

inline Ref<FuncFieldIndex> Instruction(FieldOperation op, int index = -1) {
    auto made = MakeRef<FuncFieldIndex>();
    made->OP = op;
    made->IsInclude = index >= 0;
    made->Index = std::max(index, 0);
    return made;
}
inline Ref<FuncFieldIndex> Excluded() {
    auto made = MakeRef<FuncFieldIndex>();
    made->IsExclude = true;
    return made;
}

inline Ref<FuncTable::FuncFields> Function(
    const char* id, int level, std::initializer_list<std::pair<Text, Ref<FuncFieldIndex>>> fields = {}) {
    auto made = MakeRef<FuncTable::FuncFields>();
    made->ID = id;
    made->Level = level;
    if (fields.size() > 0) made->Fields = MakeRef<HashMap<Text, Ref<FuncFieldIndex>>>(fields);
    return made;
}

inline Ref<FuncTable> Table(std::initializer_list<Ref<FuncTable::FuncFields>> functions) {
    auto made = MakeRef<FuncTable>();
    made->FuncID = ArrayOf(functions);
    return made;
}

}  // namespace Samples::Units
