/*
 * Links named nodes into a tree in which a parent holds references to its children and a child
 * points back with a plain pointer.
 */
#include "framework/reflect/tree/UmlNode.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/reflect/tree/UmlDocument.h"

namespace Varnis {

UmlDocument* UmlNode::Root() const {
    // Starts above this node, so one without a parent gives null, even a document.
    UmlNode* top = parent_;
    while (top != nullptr && top->parent_ != nullptr) top = top->parent_;
    return dynamic_cast<UmlDocument*>(top);
}

Ref<UmlNode> UmlNode::GetChild(std::string_view key) const {
    const auto found = childNodes_.find(key);
    return found != childNodes_.end() ? *found : nullptr;
}

void UmlNode::AppendChild(Ref<UmlNode> child) {
    if (child->parent_ != nullptr)
        throw Exception(Format("Child already have a parent : child={0} parent={1}", child->Name(),
                               child->parent_->Name()));
    if (!childNodes_.insert(child).second) throw DuplicateKeyException();
    // Set only after the insertion, so a child refused for its name stays free.
    child->parent_ = this;
}

void UmlNode::ClearChilds() {
    // Others may still hold a child; with the old pointer it could not be appended again.
    for (const Ref<UmlNode>& child : childNodes_) child->parent_ = nullptr;
    childNodes_.clear();
}

}  // namespace Varnis
