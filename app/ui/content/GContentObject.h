#pragma once

#include <string>
#include <string_view>

#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Group.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "framework/uikit/text/TextField.h"

namespace Quen {

class GContent;

// A named part of a component: a child, a controller or a transition. It has what it is and what it stands
// on, the rest is null. Parts of components are reached by names:
//
//     (content > "panel" > "closeBtn")->onClick().Add<&ShopWnd::OnClose>(this);
//     (content > "nameTxt")->text("栗子糖");
//
// Values can be set where there is the part for them, else it is a NullReferenceException.
class GContentObject {
public:
    using Node = Varnis::Ref<GContentObject>;

    virtual ~GContentObject() = default;

    Kui::Ref<Kui::Button> button;
    Kui::Ref<Kui::TextField> textField;
    Kui::Ref<Kui::Loader> loader;
    Kui::Ref<Kui::List> list;
    Kui::Ref<Kui::Graph> graph;
    Kui::Ref<Kui::Image> image;
    Kui::Ref<Kui::Controller> controller;
    Kui::Ref<Kui::Transition> transtion;
    Kui::Ref<Kui::Group> group;
    Kui::Ref<Kui::ProgressBar> progress;
    // The component of a GContent, a button or a progress bar.
    Kui::Ref<Kui::Component> root;

    // Null, with a record (MissingNames.h), for a name that is not there. Only a GContent has children.
    virtual Node GetChild(std::string_view name) const;
    // For whoever can do without.
    virtual Node TryGetChild(std::string_view name) const;
    // What is inside of a button or a progress bar, whose parts are no children.
    const Varnis::Ref<GContent>& Inside();

    std::string text() const { return textField ? textField->Text() : std::string(); }
    void text(std::string_view text) const { textField->SetText(std::string(text)); }
    std::string url() const { return loader ? loader->Icon() : std::string(); }
    void url(std::string_view address) const { loader->SetIcon(std::string(address)); }
    double value() const { return progress->Value(); }
    void value(double value) const { progress->SetValue(value); }
    int selectedIndex() const { return controller->Selected(); }
    void selectedIndex(int page) const { controller->Select(page); }
    Kui::EventListener& onClick() const { return button->OnClick(); }

    template <class T>
    Kui::Ref<T> GetRoot() const {
        return root.template As<T>();
    }

private:
    Varnis::Ref<GContent> inside_;
};

// GetChild. Something that is missing on the way is a NullReferenceException.
inline GContentObject::Node operator>(const GContentObject::Node& node, std::string_view name) {
    return node->GetChild(name);
}

}  // namespace Quen
