/*
 * Builds the root of a node tree around one object and finds nodes in it by names separated by
 * dots.
 */
#include "framework/reflect/tree/UmlDocument.h"

#include <algorithm>

#include "framework/reflect/PropertyUtil.h"

namespace Varnis {

UmlDocument::UmlDocument(const Value& data)
    : UmlNode(data.Type().Name()), documentElement_(UmlValueNode::Create("Document", data.Type(), nullptr)) {
    documentElement_->BindValue(data, {});
    AppendChild(documentElement_);
}

Ref<const TableClassAttribute> UmlDocument::DataTypeDesc() const {
    return PropertyUtil::GetAttribute<TableClassAttribute>(Data().Type(), true);
}

Ref<UmlValueNode> UmlDocument::GetPath(std::string_view path) const {
    // The search starts below this element, so a path does not begin with "Document".
    Ref<UmlNode> node = documentElement_;
    while (node != nullptr) {
        // Without a dot this is the whole rest. "stats.hp" gives 5 and looks up "stats", then 2
        // and looks up "hp".
        const std::size_t end = std::min(path.find('.'), path.size());
        node = node->GetChild(path.substr(0, end));
        if (end == path.size()) break;
        path.remove_prefix(end + 1);
    }
    return node.As<UmlValueNode>();
}

}  // namespace Varnis
