#include "framework/reflect/tree/UmlValueNode.h"

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Untyped.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/desc/DescQueries.h"

namespace Varnis {

Ref<UmlValueNode> UmlValueNode::Create(std::string_view name, const TypeInfo& type,
                                       const Varnis::Value& owner) {
    if (IsLeafType(type)) return MakeRef<UmlLeafValueNode>(name, type, owner);
    switch (type.Kind()) {
        case TypeKind::Array:
            return MakeRef<UmlArrayNode>(name, type, owner);
        case TypeKind::Map:
            return MakeRef<UmlMapNode>(name, type, owner);
        case TypeKind::List:
            return MakeRef<UmlListNode>(name, type, owner);
        default:
            return MakeRef<UmlFieldsValueNode>(name, type, owner);
    }
}

bool UmlValueNode::IsLeafType(const TypeInfo& type) {
    const TypeKind kind = type.Kind();
    return (kind >= TypeKind::Bool && kind <= TypeKind::Char) || kind == TypeKind::Text ||
           kind == TypeKind::Enum;
}

Ref<const DescAttribute> UmlValueNode::FieldDesc() const {
    return ownerIndexer_.Member != nullptr ? PropertyUtil::GetDesc(*ownerIndexer_.Member) : nullptr;
}

Ref<const ListDescAttribute> UmlValueNode::ListDesc() const {
    return ownerIndexer_.Member != nullptr ? PropertyUtil::GetListDesc(*ownerIndexer_.Member) : nullptr;
}

void UmlValueNode::SetValue(const Varnis::Value& value) {
    if (UmlValueNode* const parent = ParentValueNode()) parent->SetFieldValue(*this, value);
}

void UmlValueNode::SetFieldValue(const UmlNode& child, const Varnis::Value& value) {
    const Ref<UmlValueNode> own = GetChild(child.Name()).As<UmlValueNode>();
    if (own == nullptr) return;
    const MemberKey key = own->OwnerIndexer();
    Store(key, value);
    own->BindValue(value, key);
}

void UmlValueNode::BindValue(const Varnis::Value& value, const MemberKey& key) {
    ownerIndexer_ = key;
    value_ = value;
    ClearChilds();
    if (!value.IsNull()) GenChilds();
}

void UmlValueNode::AddChild(std::string_view name, const TypeInfo& type, const Varnis::Value& value,
                            const MemberKey& key) {
    if (depth_ == DepthLimit) throw Exception(NestingOverflow());
    const Ref<UmlValueNode> child = Create(name, type, value_);
    child->depth_ = depth_ + 1;
    child->BindValue(value, key);
    AppendChild(child);
}

std::string UmlValueNode::GetUMLPath(std::string_view sparator) const {
    std::string path;
    for (const UmlValueNode* node = this; node != nullptr && !node->IsRoot(); node = node->ParentValueNode())
        path = node->Name() + std::string(sparator) + path;
    return path;
}

// ---- The parts of each kind of value

void UmlFieldsValueNode::GenChilds() {
    // An object that was set later may be of another class.
    if (!ValueType().IsAssignableFrom(Value().Type())) throw InvalidCastException();
    for (const FieldInfo* field : ValueType().Fields()) {
        if (field->Has(FieldFlags::Private) || !field->CanWrite()) continue;
        const Varnis::Value value = field->Get(Value().Address());
        AddChild(field->Name, value.IsNull() ? field->Type() : value.Type(), value, {field, nullptr});
    }
}

void UmlFieldsValueNode::Store(const MemberKey& key, const Varnis::Value& value) {
    key.Member->Set(Value().Address(), value);
}

void UmlElementsNode::GenChilds() {
    std::int32_t position = 0;
    ForEachElement(Value(), [&](const Varnis::Value& element) {
        if (!element.IsNull()) AddChild(ToText(position), element.Type(), element, {nullptr, position});
        ++position;
        return false;
    });
}

void UmlElementsNode::Store(const MemberKey& key, const Varnis::Value& value) {
    Value().Type().Container()->SetAt(Value().Address(), key.Key.As<std::int32_t>(), value);
}

void UmlMapNode::GenChilds() {
    ForEachEntry(Value(), [&](const Varnis::Value& key, const Varnis::Value& value) {
        if (!value.IsNull()) AddChild(key.ToString(), value.Type(), value, {nullptr, key});
        return false;
    });
}

void UmlMapNode::Store(const MemberKey& key, const Varnis::Value& value) {
    Value().Type().Container()->PutEntry(Value().Address(), key.Key, value);
}

}  // namespace Varnis
