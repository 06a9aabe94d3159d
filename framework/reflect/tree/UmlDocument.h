#pragma once

#include <string_view>

#include "framework/reflect/marks/EditorAttributes.h"
#include "framework/reflect/tree/UmlValueNode.h"

namespace Varnis {

// All that an object holds, directly or through others, as a tree of named nodes: fields, elements, and the
// values of maps. Tools go through it to find values, to name them and to change them.
//
// It is meant for trees. An object that is reached twice has two nodes, and a graph that leads back to itself
// raises an Exception at DepthLimit.
class UmlDocument : public UmlNode {
public:
    // Named after the type of the object. Null raises NullReferenceException.
    explicit UmlDocument(const Value& data);

    const Value& Data() const { return documentElement_->Value(); }
    // The node of the object itself, "Document".
    const Ref<UmlValueNode>& DocumentElement() const { return documentElement_; }
    // The mark of the object's class, or of a base; null when there is none.
    Ref<const TableClassAttribute> DataTypeDesc() const;

    // "stats.hp" is the field hp of what the field stats holds. Null when there is no such node.
    Ref<UmlValueNode> GetPath(std::string_view path) const;

private:
    const Ref<UmlValueNode> documentElement_;
};

}  // namespace Varnis
