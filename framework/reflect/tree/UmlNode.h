#pragma once

#include <set>
#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/core/util/TextOrder.h"

namespace Varnis {

class UmlDocument;

// A named node in a tree. A reference to a node keeps the node and everything below it, but not its parent.
// If the parent is gone, the node has no parent any more.
class UmlNode {
public:
    struct ByName {
        using is_transparent = void;
        template <class A, class B>
        bool operator()(const A& a, const B& b) const {
            return CompareText(NameOf(a), NameOf(b)) < 0;
        }

    private:
        static std::string_view NameOf(std::string_view name) { return name; }
        static std::string_view NameOf(const Ref<UmlNode>& node) { return node->Name(); }
    };

    explicit UmlNode(std::string_view name) : name_(name) {}
    virtual ~UmlNode() { ClearChilds(); }
    UmlNode(const UmlNode&) = delete;
    UmlNode& operator=(const UmlNode&) = delete;

    const std::string& Name() const { return name_; }
    // Notes of code that works with the tree.
    HashMap<Text, Value>& Attributes() { return attributes_; }

    // Null for the top node.
    UmlNode* ParentNode() const { return parent_; }
    // The document that contains this node. Null for a document itself, and for a node outside of any
    // document.
    UmlDocument* Root() const;

    // Sorted by their names as texts: "10" comes before "2".
    const std::set<Ref<UmlNode>, ByName>& ChildNodes() const { return childNodes_; }
    // Null if no child has this name.
    Ref<UmlNode> GetChild(std::string_view key) const;

    // A child that already has a parent raises an Exception; a second child of the same name raises
    // DuplicateKeyException.
    void AppendChild(Ref<UmlNode> child);
    void ClearChilds();

private:
    const std::string name_;
    HashMap<Text, Value> attributes_;
    UmlNode* parent_ = nullptr;
    std::set<Ref<UmlNode>, ByName> childNodes_;
};

}  // namespace Varnis
