#pragma once

#include "tools/art/ui/EnglishSource.h"

namespace Art {

// What a child has to do with the pages of controllers:
//
//     Pages: show_add add            it shows on these pages only
//     On button down off:            on these pages it has other values
//       At: 0 6                      At, Size, Scale, Turn, Alpha, Tint, Grey, Touchable, Text, Picture
//                                    or Style
//     Selects: tabs shop             button: a tap selects this page, which selects the button
//     Selects: tabs                  list: the page is that of the chosen row
//     Shows: button down             component, label, button, combo: its item shows this page at first
class PageSource {
public:
    using Line = Varnis::TextNode;

    // `component` has its controllers already.
    PageSource(const LineValues& values, EnglishSource& english, const Kui::ComponentPlan& component)
        : values_(values), english_(english), component_(component) {}

    // False for what has nothing to do with pages.
    bool ReadField(const Line& line, Kui::NodePlan& node);

private:
    int ControllerOf(const Line& line, std::string_view name) const;
    int PageOf(const Line& line, int controller, std::string_view name) const;
    void ReadPages(const Line& line, Kui::NodePlan& node) const;
    void ReadChanges(const Line& line, Kui::NodePlan& node);
    void ReadSelects(const Line& line, Kui::NodePlan& node) const;
    void ReadShows(const Line& line, Kui::NodePlan& node) const;

    const LineValues& values_;
    EnglishSource& english_;
    const Kui::ComponentPlan& component_;
};

}  // namespace Art
