#pragma once

#include "tools/art/ui/ListSource.h"
#include "tools/art/ui/PageSource.h"

namespace Art {

// A child of a component: a name with its kind, which is component, label, button, combo, list, progress,
// slider, group, image, loader, text, graph or input. All have:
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
//                                    left, right, top, bottom; across and down keep it in the middle. The
//                                    Keep of a group is for all children in it that have none
//
// PageSource.h tells what depends on pages of controllers, and ListSource.h what only lists have. Some fields
// are only for some kinds:
//
//     Item: round_plus               component, label, button, combo, progress, slider: what it is made of
//     Text: 开始游戏                 label, button, combo, text; "\n" begins another line
//     English: Play                  belongs to every Chinese text
//     Style: number                  label, button, combo, text, input: one of art/ui/styles.txt
//     Picture: coin                  label, button, combo, image, loader
//     Back: yes                      button: the back key taps it, unless something covers it
//     Align: middle top              text, input, list: left, middle or right; top, centre or bottom
//     Fit: shrink                    text: shrink, wrap, grow, lengthen, scroll or cut (Kui::Fit); an
//                                    input with "wrap" has several lines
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
class ChildSource {
public:
    using Line = Varnis::TextNode;

    // `component` needs its controllers, and the children above this one.
    ChildSource(const LineValues& values, EnglishSource& english, const Kui::ComponentPlan& component)
        : values_(values),
          english_(english),
          component_(component),
          lists_(values, english),
          pages_(values, english, component) {}

    Kui::NodePlan Read(const Line& line);

private:
    void ReadField(const Line& line, Kui::NodePlan& node);
    void CheckKind(const Line& line, const Kui::NodePlan& node) const;
    void ReadItem(const Line& line, Kui::NodePlan& node) const;
    void ReadGroup(const Line& line, Kui::NodePlan& node) const;
    void ReadKeep(const Line& line, Kui::NodePlan& node) const;
    void ReadLine(const Line& line, Kui::NodePlan& node) const;
    void ReadAlign(const Line& line, Kui::NodePlan& node) const;

    const LineValues& values_;
    EnglishSource& english_;
    const Kui::ComponentPlan& component_;
    ListSource lists_;
    PageSource pages_;
};

}  // namespace Art
