#pragma once

#include <string>

#include "tools/art/ui/LineValues.h"

namespace Art {

// A component, as its source tells it:
//
//     Kind: button                   component (when nothing is said), label, button, combo,
//                                    progress or slider
//     Size: 320 88
//     Mode: check                    of a button: plain, check or choice
//     Clipped: yes                   children show inside only
//     Scrolls: down                  moves what is larger than the component: down, across or both
//     Panel: combo_panel             of a combo: what it opens, a component with a list "list"
//     Frame: dialog                  the child that stands around a window made of it
//     Close: btn_close               the child, or the path to one, that closes the window; when nothing is
//                                    said, what closes the frame
//     Colours: Sky Leaf Coral        the same exists in these colours (Colours.h)
//     Address: 5ufu3mpqu9la21        a second one: "ui://5ufu3mpqu9la21"
//     Notes: 20,65,110               for the code that uses it (Component::Notes)
//     Controllers:
//       show_add: plain add          a name with its pages; the first one shows at first
//     Children:                      from the lowest to the topmost
//       icon: loader                 a name with its kind, and what ChildSource.h tells
//         At: 8 16
//         Size: 56 56
//     Transitions:                   what moves (TransitionSource.h)
//
// Items and pictures come from the own package or from the common ones, which are always loaded. When two
// have the same name, "Common2Package/name" means that one.
class ComponentSource {
public:
    ComponentSource(const UiSources& sources, std::string package, std::string file)
        : values_(sources, std::move(package), std::move(file)) {}

    // Reads what other components have to know first: kind and size.
    void ReadHead(UiSources::Component& component) const;
    // `english` gets the texts of that language, by their keys.
    Kui::ComponentPlan Read(UiSources::Component& component, const std::string& path,
                            Kui::LanguageTexts& english);

private:
    using Line = Varnis::TextNode;

    void ReadField(const Line& line, Kui::ComponentPlan& plan) const;
    void ReadControllers(const Line& lines, Kui::ComponentPlan& plan);
    // Children, controllers and transitions are found by name in one tree.
    void CheckName(const Line& line, std::string_view what);

    const LineValues values_;
    std::map<std::string, int, std::less<>> names_;  // with their lines
};

}  // namespace Art
