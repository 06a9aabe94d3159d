#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/collections/ObjectParts.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/reflect/marks/ListDescAttribute.h"
#include "framework/reflect/tree/UmlNode.h"

namespace Varnis {

// A node for a value that an object, an array, a list or a map holds. Writing through the node changes the
// data. Changes that are made to the data in other ways do not show in the node.
class UmlValueNode : public UmlNode {
public:
    UmlValueNode(std::string_view name, const TypeInfo& type, const Varnis::Value& owner)
        : UmlNode(name), valueType_(type), ownerObject_(owner) {}

    // Makes the kind of node that fits the type. `owner` holds the value; it is null for the top node.
    static Ref<UmlValueNode> Create(std::string_view name, const TypeInfo& type, const Varnis::Value& owner);

    // Null for the top node.
    UmlValueNode* ParentValueNode() const { return dynamic_cast<UmlValueNode*>(ParentNode()); }

    // The type of the value, or the declared type for null. Does not change when another value is set.
    const TypeInfo& ValueType() const { return valueType_; }
    const Varnis::Value& Value() const { return value_; }
    // The object that holds the value, and the member, position or key under which it does.
    const Varnis::Value& OwnerObject() const { return ownerObject_; }
    const MemberKey& OwnerIndexer() const { return ownerIndexer_; }

    // The marks of the field that holds the value. Null if it has none, and for values in collections.
    Ref<const DescAttribute> FieldDesc() const;
    Ref<const ListDescAttribute> ListDesc() const;

    bool IsRoot() const { return ownerObject_.IsNull(); }
    // True for numbers, bools, characters, members of enumerations and texts.
    bool IsLeaf() const { return IsLeafType(valueType_); }
    static bool IsLeafType(const TypeInfo& type);

    // Writes the value into the data, and makes the nodes below anew. Does nothing for the top node. The node
    // of a structure holds a copy, so a value that is written into the structure does not reach the object
    // that holds it.
    void SetValue(const Varnis::Value& value);
    // The same for the child with the name of `child`, if there is one.
    void SetFieldValue(const UmlNode& child, const Varnis::Value& value);
    // Changes only the node, not the data, and makes the nodes below it anew.
    void BindValue(const Varnis::Value& value, const MemberKey& key);

    // The names from the top down to this node, each followed by the separator: "stats;hp;". Empty for the
    // top node.
    std::string GetUMLPath(std::string_view sparator) const;

protected:
    // Makes a node for each part of the value. Only called if the value is not null.
    virtual void GenChilds() = 0;
    void AddChild(std::string_view name, const TypeInfo& type, const Varnis::Value& value,
                  const MemberKey& key);

    // Writes a part of the value into the data.
    virtual void Store(const MemberKey& key, const Varnis::Value& value) = 0;

private:
    const TypeInfo& valueType_;
    const Varnis::Value ownerObject_;
    MemberKey ownerIndexer_;
    Varnis::Value value_;
    int depth_ = 1;
};

// Objects and structures: a node for each public field, also for those that are null.
class UmlFieldsValueNode : public UmlValueNode {
public:
    using UmlValueNode::UmlValueNode;

protected:
    void GenChilds() override;
    void Store(const MemberKey& key, const Varnis::Value& value) override;
};

class UmlLeafValueNode : public UmlValueNode {
public:
    using UmlValueNode::UmlValueNode;

protected:
    void GenChilds() override {}
    void Store(const MemberKey&, const Varnis::Value&) override {}
};

// A node for each element that is not null, named by its position.
class UmlElementsNode : public UmlValueNode {
public:
    using UmlValueNode::UmlValueNode;

protected:
    void GenChilds() override;
    void Store(const MemberKey& key, const Varnis::Value& value) override;
};
class UmlArrayNode : public UmlElementsNode {
public:
    using UmlElementsNode::UmlElementsNode;

    const TypeInfo& ElementType() const { return *ValueType().Arguments()[0]; }
    std::int32_t Rank() const { return ValueType().Rank(); }
};
class UmlListNode : public UmlElementsNode {
public:
    using UmlElementsNode::UmlElementsNode;

    const TypeInfo& GenericElementType() const { return *ValueType().Arguments()[0]; }
};

// A node for each value that is not null, named by the text of its key.
class UmlMapNode : public UmlValueNode {
public:
    using UmlValueNode::UmlValueNode;

    const TypeInfo& GenericKeyType() const { return *ValueType().Arguments()[0]; }
    const TypeInfo& GenericValueType() const { return *ValueType().Arguments()[1]; }

protected:
    void GenChilds() override;
    void Store(const MemberKey& key, const Varnis::Value& value) override;
};

}  // namespace Varnis
