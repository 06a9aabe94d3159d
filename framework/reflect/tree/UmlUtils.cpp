#include "framework/reflect/tree/UmlUtils.h"

#include <algorithm>
#include <typeinfo>

namespace Varnis::UmlUtils {

namespace {

// Compares addresses, because two equal values may belong to different places.
bool IsSameObject(const Value& a, const Value& b) {
    return a.IsNull() ? b.IsNull() : a.Address() != nullptr && a.Address() == b.Address();
}

bool IsSame(const UmlNode& a, const UmlNode& b) {
    if (&a == &b) return true;
    if (typeid(a) != typeid(b) || a.Name() != b.Name()) return false;
    const auto* const valueA = dynamic_cast<const UmlValueNode*>(&a);
    if (valueA == nullptr) return true;
    const MemberKey& keyA = valueA->OwnerIndexer();
    const MemberKey& keyB = static_cast<const UmlValueNode&>(b).OwnerIndexer();
    return keyA.Member == keyB.Member && IsSameObject(keyA.Key, keyB.Key);
}

}  // namespace

std::vector<Ref<UmlNode>> ListElements(const UmlDocument& root) {
    std::vector<Ref<UmlNode>> array;
    ListElements(root.DocumentElement(), array);
    return array;
}

void ListElements(const Ref<UmlNode>& data_element, std::vector<Ref<UmlNode>>& array) {
    array.push_back(data_element);
    for (const Ref<UmlNode>& child : data_element->ChildNodes()) ListElements(child, array);
}

bool StructEquals(const std::vector<Ref<UmlNode>>& r0, const std::vector<Ref<UmlNode>>& r1) {
    return std::ranges::equal(r0, r1, [](const auto& a, const auto& b) { return IsSame(*a, *b); });
}

}  // namespace Varnis::UmlUtils
