/*
 * Numbers the SerialData objects within a value. Collect lists them in a fixed order, then
 * GenAllSerialNumber first notes the numbers in use and only afterwards hands out free ones. The
 * type entry describes mSN for access by name.
 */
#include "framework/core/util/SerialData.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "framework/core/collections/ObjectParts.h"

#pragma clang diagnostic ignored "-Winvalid-offsetof"

namespace Varnis {

namespace {

// Finds every SerialData once, in the order of a depth-first walk.
std::vector<SerialData*> Collect(const Value& alldata) {
    std::vector<SerialData*> found;
    std::unordered_set<const void*> seen;
    std::vector<Value> pending{alldata};
    while (!pending.empty()) {
        const Value value = std::move(pending.back());
        pending.pop_back();
        // Remembering addresses makes the walk end on cycles and lists shared objects once.
        if (value.Address() == nullptr || !seen.insert(value.Address()).second) continue;
        if (auto* data = dynamic_cast<SerialData*>(value.AsObject())) found.push_back(data);
        const std::size_t count = pending.size();
        ForEachPart(value, [&](const MemberKey&, const Value& part) {
            pending.push_back(part);
            return false;
        });
        // The stack is emptied from the back, so the new parts are reversed to visit the first one
        // first.
        std::reverse(pending.begin() + static_cast<std::ptrdiff_t>(count), pending.end());
    }
    return found;
}

}  // namespace

void SerialData::GenAllSerialNumber(const Value& alldata) {
    // With 0 taken from the start, objects without a number fail the insertion just as duplicates
    // do.
    std::unordered_set<std::uint32_t> taken{0};
    std::vector<SerialData*> without;
    for (SerialData* data : Collect(alldata)) {
        if (!taken.insert(data->mSN).second) without.push_back(data);
    }
    // Numbers 5, 0, 5, 1 become 5, 2, 3, 1.
    std::uint32_t next = 1;
    for (SerialData* data : without) {
        while (taken.contains(next)) ++next;
        data->mSN = next++;
    }
}

const TypeInfo& TypeEntry<SerialData>::Get() {
    static constexpr FieldInfo fields[] = {
        {"mSN", &AccessTo<std::uint32_t>, offsetof(SerialData, mSN)},
    };
    static const auto& type = *new TypeInfo({.FullName = "Varnis.SerialData", .Fields = fields});
    return type;
}

}  // namespace Varnis
