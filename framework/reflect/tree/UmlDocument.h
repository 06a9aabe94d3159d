#pragma once

#include <string_view>

#include "framework/reflect/marks/EditorAttributes.h"
#include "framework/reflect/tree/UmlValueNode.h"

namespace Varnis {

// An object and everything that it holds, directly or through others, as a tree of named nodes: fields,
// elements, and the values of maps. Tools use it to find values, to name them and to change them.
//
// Meant for trees. An object that is reached twice has two nodes, and a graph that leads back to itself
// raises an Exception at DepthLimit.
class UmlDocument : public UmlNode {
public:
    // Named after the type of the object. Null raises NullReferenceException.
    explicit UmlDocument(const Value& data);

    const Value& Data() const { return documentElement_->Value(); }
    // The node of the object itself, with the name "Document".
    const Ref<UmlValueNode>& DocumentElement() const { return documentElement_; }
    // The mark of the object's class, or of a base. Null if there is none.
    Ref<const TableClassAttribute> DataTypeDesc() const;

    // Finds a node by its path: "stats.hp" is the field hp of the object in the field stats. Null if there is
    // no such node.
    Ref<UmlValueNode> GetPath(std::string_view path) const;

private:
    const Ref<UmlValueNode> documentElement_;
};

}  // namespace Varnis
