#include <algorithm>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Clone.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextJoin.h"
#include "framework/data/functions/FuncTableUtil.h"
#include "framework/data/functions/Functions.schema.h"

namespace Varnis {

namespace {

// The first reference that `accept` accepts; null when there is none.
template <class Accept>
Ref<FuncTable::FuncFields> First(const FuncTable& table, Accept accept) {
    for (const Ref<FuncTable::FuncFields>& fields : table.References())
        if (accept(*fields)) return fields;
    return nullptr;
}

}  // namespace

std::string FuncFieldIndex::ToString() const {
    if (IsExclude) return "╳";
    return (IsInclude ? Format("[{0}]", Index) : "").append(FuncTableUtil::ToShortString(OP));
}

// ---- FuncTable.FuncFields

Ref<FuncFieldIndex> FuncTable_FuncFields::GetFieldIndex(std::string_view fieldName) const {
    return Fields != nullptr ? Fields->Get(fieldName) : nullptr;
}

bool FuncTable_FuncFields::TryGetFieldIndex(std::string_view fieldName, Ref<FuncFieldIndex>& index) const {
    index = GetFieldIndex(fieldName);
    return index != nullptr;
}

Ref<Object> FuncTable_FuncFields::Clone() const {
    auto clone = MakeRef<FuncTable_FuncFields>();
    clone->ID = ID;
    clone->Level = Level;
    if (Fields != nullptr) clone->Fields = MakeRef<HashMap<Text, Ref<FuncFieldIndex>>>(*Fields);
    return clone;
}

std::string FuncTable_FuncFields::ToString(bool hasLevel) const {
    std::string text = ID.Str();
    if (hasLevel) text += Format("-Lv{0}", Level);
    if (Fields == nullptr || Fields->Count() == 0) return text;
    const auto toText = [](const Text& name, const Ref<FuncFieldIndex>& index) {
        return name.Str() + "[" + index->ToString() + "]";
    };
    return text + "(" + CUtils::MapToString(*Fields, toText, ",") + ")";
}

// ---- FuncTable

FuncTable::FuncTable(const Ref<FuncFields>& fields) : FuncID(MakeRef<Array<Ref<FuncFields>>>(1)) {
    (*FuncID)[0] = fields;
}

std::span<const Ref<FuncTable::FuncFields>> FuncTable::References() const {
    if (FuncID == nullptr) return {};
    return FuncID->AsSpan();
}

HashMap<Text, std::int32_t> FuncTable::GetOwnerFuncs() const {
    HashMap<Text, std::int32_t> levels;
    for (const Ref<FuncFields>& fields : References()) levels.Put(fields->ID, fields->Level);
    return levels;
}

Ref<FuncTable::FuncFields> FuncTable::GetFuncFields(std::string_view id) const {
    Ref<FuncFields> fields;
    TryGetFuncFields(id, fields);
    return fields;
}

bool FuncTable::TryGetFuncFields(std::string_view id, Ref<FuncFields>& fields) const {
    fields = First(*this, [&](const FuncFields& one) { return one.ID == id; });
    return fields != nullptr;
}

bool FuncTable::TryGetFuncFields(std::string_view id, std::int32_t level, Ref<FuncFields>& fields) const {
    fields = First(*this, [&](const FuncFields& one) { return one.ID == id && one.Level == level; });
    return fields != nullptr;
}

Ref<Object> FuncTable::Clone() const {
    auto clone = MakeRef<FuncTable>();
    if (FuncID == nullptr) return clone;
    clone->FuncID = MakeRef<Array<Ref<FuncFields>>>(FuncID->Count());
    std::ranges::transform(*FuncID, clone->FuncID->begin(), CUtils::TryClone<Ref<FuncFields>>);
    return clone;
}

std::string FuncTable::ToString() const {
    return CUtils::ListToString(References());
}

}  // namespace Varnis
