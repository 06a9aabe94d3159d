#pragma once

#include <map>
#include <string>
#include <string_view>

#include "app/ui/content/GContentObject.h"

namespace Quen {

// All named parts of a component, and of the components in it. It looks once, when it is made:
//
//     _gContent = MakeRef<GContent>(View());
//
// Parts are told apart by how their names end, as in "okBtn", "nameTxt", "iconLoader", "bgGraph", "bgImg",
// "goodsList", "topGroup" and "expProgress"; other names are components. With `parseWithType` any name will
// do, and what they are decides. Buttons and progress bars are parts as a whole, see Inside.
//
// Two parts of one name are a DuplicateKeyException.
class GContent : public GContentObject {
public:
    explicit GContent(const Kui::Ref<Kui::Component>& component, bool parseWithType = false);

    Node GetChild(std::string_view name) const override;
    Node TryGetChild(std::string_view name) const override;

    bool Visible() const { return root->IsVisible(); }
    void SetVisible(bool isVisible) const { root->SetVisible(isVisible); }

    // Forgets its parts, which stay where they are.
    void Dispose() { contentTree_.clear(); }

private:
    void Add(const std::string& name, Node node);
    static Node OfType(const Kui::Ref<Kui::Node>& child);
    static Node OfName(const Kui::Ref<Kui::Node>& child);

    std::map<std::string, Node, std::less<>> contentTree_;
};

}  // namespace Quen
