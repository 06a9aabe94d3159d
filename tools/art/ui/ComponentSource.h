#pragma once

#include <string>

#include "tools/art/Place.h"
#include "tools/art/ui/UiSources.h"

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
//       icon: loader                 a name with its kind
//         At: 8 16
//         Size: 56 56
//
// Kinds of children: component, label, button, combo, list, progress, slider, group, image, loader, text,
// graph, input. All have:
//
//     At: 8 16                       the upper left corner, or the anchor
//     Size: 56 56                    pictures and items have one of their own
//     Anchor: 0.5 0.5                At is the place of this point, about which it turns; a share of the size
//     Pivot: 0.5 0.5                 it turns about this point; At is the corner
//     Scale: 1.2                     or 1.2 1
//     Turn: 15                       degrees, clockwise
//     Alpha: 0.5
//     Tint: Sky                      a colour of art/palette.txt
//     Grey: yes
//     Blur: 0.5                      from 0 to 1
//     Hidden: yes
//     Touchable: no
//     Group: max                     a group that stands above it
//     Keep: right bottom             the sides that it keeps its distance to when the parent's size changes:
//                                    left, right, top, bottom; across and down keep it in the middle
//     Pages: show_add add            shows on these pages of a controller only
//     On button down off:            on these pages it has other values
//       At: 0 6                      At, Size, Scale, Turn, Alpha, Tint, Grey, Touchable, Text, Picture,
//       Style
//
// And by their kinds:
//
//     Item: round_plus               component, label, button, combo, progress, slider: what it is made of
//     Text: 开始游戏                 label, button, combo, text; "\n" begins another line
//     English: Play                  belongs to every Chinese text
//     Style: number                  label, button, combo, text, input: one of art/ui/styles.txt
//     Picture: coin                  label, button, combo, image, loader
//     Shows: button down             component, label, button, combo: its item shows this page at first
//     Selects: tabs shop             button: a tap selects this page, which selects the button
//     Back: yes                      button: the back key taps it, unless something covers it
//     Align: middle top              text, input, list: left, middle or right; top, centre or bottom
//     Fit: shrink                    text: shrink, wrap, grow, lengthen or scroll (Kui::Fit); an input with
//                                    "wrap" has several lines
//     Markup: none                   text: all, colours (names of players) or none (what else they write)
//     Prompt: 输入名字               input: shows while it is empty; needs its English, too
//     Longest: 8                     input: how long its text can become, in UTF-16 units
//     Password: yes                  input: shows dots
//     Fill: cover                    loader: whole, cover or stretch
//     Sweep: round                   loader: shows as much as its amount says, clockwise; or to the right,
//                                    left, down or up
//     Colour: Ink 0.5                graph: with its alpha
//     Line: Sky 4                    graph: around it, so wide
//     Corners: 4                     graph: a polygon; the first corner is at the top
//     Range: 0 1                     progress, slider: 0 100 when nothing is said
//     Value: 0.4                     progress, slider
//
// A list has a Size, and:
//
//     Row: rank_row                  the component that its rows are made of
//     Layout: grid 3                 column (when nothing is said), row, or grid with so many columns,
//                                    or with as many as fit
//     Gap: 16 8                      between columns, and between lines; one number for both
//     Margin: 8                      around all rows; or for left, top, right and bottom
//     Choice: several                how many rows taps select: one (when nothing is said), several or none
//     Stretches: yes                 rows get as wide as there is room; side by side, as high
//     Scrolls: no                    for one that has room for all
//     Selects: tabs                  the controller whose page is that of the chosen row
//     Rows:                          that are there from the beginning, each with its name
//       sign:
//         Text: 签到
//         English: Sign in
//         Picture: calendar
//
// Transitions are told after the children (TransitionSource.h).
//
// Items and pictures come from the own package or from the common ones, which are always loaded. When two
// have the same name, "Common2Package/name" means that one.
class ComponentSource {
public:
    ComponentSource(const UiSources& sources, std::string package, std::string file)
        : sources_(sources), package_(std::move(package)), file_(std::move(file)) {}

    // Reads what others have to know first: kind and size.
    void ReadHead(UiSources::Component& component) const;
    // `english` gets the texts of that language, by their keys.
    Kui::ComponentPlan Read(UiSources::Component& component, const std::string& path,
                            Kui::LanguageTexts& english);

private:
    using Line = Varnis::TextNode;

    Place At(const Line& line) const { return {file_, line.Line}; }
    bool IsYes(const Line& line) const;
    Kui::Vector2 Pair(const Line& line) const;
    Kui::Vector2 PairOrOne(const Line& line) const;
    float Number(const Line& line) const;
    float NumberFrom(const Line& line, int least, int most) const;
    Kui::Colour Colour(const Line& line) const;
    template <class Choice>
    Choice Choose(const Line& line, std::string_view word,
                  std::initializer_list<std::string_view> names) const;

    void ReadControllers(const Line& lines);
    void ReadChild(const Line& line);
    void ReadField(const Line& line, Kui::NodePlan& node);
    void ReadItem(const Line& line, Kui::NodePlan& node);
    bool ReadListField(const Line& line, Kui::NodePlan& node);
    void ReadRows(const Line& lines, const Kui::NodePlan& node, Kui::ListPlan& list);
    void ReadKeep(const Line& line, Kui::NodePlan& node) const;
    void ReadLine(const Line& line, Kui::NodePlan& node) const;
    void ReadAlign(const Line& line, Kui::NodePlan& node) const;
    void ReadPages(const Line& line, Kui::NodePlan& node);
    void ReadChanges(const Line& line, Kui::NodePlan& node);
    void ReadSelects(const Line& line, Kui::NodePlan& node);
    void ReadShows(const Line& line, Kui::NodePlan& node) const;
    void CheckKind(const Line& line, const Kui::NodePlan& node) const;
    void CheckName(const Line& line, std::string_view what);

    int ControllerOf(const Line& line, std::string_view name) const;
    int PageOf(const Line& line, int controller, std::string_view name) const;
    std::string TextOf(const Line& line) const;
    std::string PictureOf(const Line& line) const;
    std::string StyleOf(const Line& line) const;
    std::string ComponentOf(const Line& line);
    Kui::Sides SidesOf(const Line& line) const;
    // Of the line after a text. A Chinese text needs one.
    void ReadEnglish(const Line& parent, const std::string& text, const std::string& key);

    const UiSources& sources_;
    const std::string package_;
    const std::string file_;
    std::string key_;  // of the texts of this component
    UiSources::Component* component_ = nullptr;
    Kui::LanguageTexts* english_ = nullptr;
    Kui::ComponentPlan plan_;
    std::map<std::string, int, std::less<>> names_;  // with their lines
};

}  // namespace Art
