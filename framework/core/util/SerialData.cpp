#include "framework/core/util/SerialData.h"

#include <iterator>
#include <unordered_set>
#include <vector>

namespace Varnis {

namespace {

// What a value holds directly, in its order: elements, values of a map, or public fields.
std::vector<Value> PartsOf(const Value& value) {
    std::vector<Value> parts;
    const TypeInfo& type = value.Type();
    const TypeKind kind = type.Kind();
    if (kind == TypeKind::Map) {
        type.Container()->ForEachEntry(value.Address(), [&](const Value&, const Value& entry) {
            parts.push_back(entry);
            return false;
        });
    } else if (kind == TypeKind::List || kind == TypeKind::Array) {
        const std::int32_t count = type.Container()->Count(value.Address());
        for (std::int32_t i = 0; i < count; ++i) parts.push_back(type.Container()->GetAt(value.Address(), i));
    } else if (kind == TypeKind::Class) {
        for (const FieldInfo* field : type.Fields()) {
            if (!field->Has(FieldFlags::Private)) parts.push_back(field->Get(value.Address()));
        }
    }
    return parts;
}

// Every SerialData in the order of a walk that goes into each part before the next one; each object once.
std::vector<SerialData*> Collect(const Value& alldata) {
    std::vector<SerialData*> found;
    std::unordered_set<const void*> seen;
    std::vector<Value> pending{alldata};
    while (!pending.empty()) {
        const Value value = std::move(pending.back());
        pending.pop_back();
        if (value.Address() == nullptr || !seen.insert(value.Address()).second) continue;
        if (auto* data = dynamic_cast<SerialData*>(value.AsObject())) found.push_back(data);
        std::vector<Value> parts = PartsOf(value);
        pending.insert(pending.end(), std::make_move_iterator(parts.rbegin()),
                       std::make_move_iterator(parts.rend()));
    }
    return found;
}

}  // namespace

void SerialData::GenAllSerialNumber(const Value& alldata) {
    std::unordered_set<std::uint32_t> taken{0};
    std::vector<SerialData*> without;
    for (SerialData* data : Collect(alldata)) {
        if (!taken.insert(data->serialNumber_).second) without.push_back(data);
    }
    std::uint32_t next = 1;
    for (SerialData* data : without) {
        while (taken.contains(next)) ++next;
        data->serialNumber_ = next++;
    }
}

const TypeInfo& TypeEntry<SerialData>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.SerialData"});
    return type;
}

}  // namespace Varnis
