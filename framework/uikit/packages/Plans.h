#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "framework/uikit/motion/Ease.h"
#include "framework/uikit/nodes/Property.h"
#include "framework/uikit/text/TextStyle.h"

// What a package says about its components and pictures. tools/art makes it from the sources in art/ui;
// Packages makes nodes from it. To add a kind of node or a field, change its struct and its Describe, the
// fields of its source (tools/art/ui/ChildSource.cpp), and what the node makes of it (Node::Build).
//
// Every enumeration ends with Count.
namespace Kui {

enum class NodeKind : std::uint8_t {
    Component,
    Label,
    Button,
    Progress,
    Slider,
    ComboBox,
    List,
    Group,
    Image,
    Loader,
    Text,
    Graph,
    Input,
    Count
};

constexpr bool IsComponent(NodeKind kind) {
    return kind < NodeKind::Group;
}

// To which sides of its parent a node keeps its distance when the parent's size changes.
enum class Keep : std::uint8_t {
    First,   // the left or upper one
    Last,    // the right or lower one
    Both,    // to both, so the node grows
    Middle,  // the distances grow by half of the change on either side
    Count,
};

enum class Align : std::uint8_t { First, Middle, Last, Count };

// How much of the free room lies before something that is aligned in it.
constexpr float Before(Align align, float room) {
    return align == Align::First ? 0 : align == Align::Middle ? room / 2 : room;
}

// What happens to a text that is larger than its field.
enum class Fit : std::uint8_t {
    Shrink,    // one line, with smaller letters
    Wrap,      // several lines, with smaller letters when they are too many
    Grow,      // the field takes the size of its text
    Lengthen,  // several lines; the field becomes as high as they are
    Scroll,    // one line, which runs through the field
    Cut,       // as many lines as there is room for; if there are more, the last one ends with "…"
    Count,
};

// What a text field reads of the markup in its text (Markup.h).
enum class Markup : std::uint8_t {
    All,
    Colours,  // for names of players, which have a colour
    None,     // for all other texts of players
    Count,
};

// How a loader lays a picture into its area: as a whole, cut off at the edges, or stretched.
enum class Fill : std::uint8_t { Whole, Cover, Stretch, Count };

// In which direction the shown part of a loader's picture grows with its amount.
enum class Sweep : std::uint8_t {
    None,   // the whole picture always shows
    Round,  // clockwise, from the top
    Right,
    Left,
    Down,
    Up,
    Count,
};

enum class ButtonMode : std::uint8_t {
    Plain,
    Check,   // each tap selects the button, or ends the selection
    Choice,  // a tap selects the button; code ends the selection
    Count,
};

// In which directions a component scrolls content that is larger than itself.
enum class Scrolls : std::uint8_t { No, Down, Across, Both, Count };

// How a list lays its rows: one below another, side by side, or line by line.
enum class ListLayout : std::uint8_t { Column, Row, Grid, Count };

// How many rows of a list can be selected by taps.
enum class Choice : std::uint8_t { One, Several, None, Count };

// A row that the source gives to a list.
struct RowPlan {
    std::string Name;
    std::string Text;
    std::string Icon;
};

struct ListPlan {
    std::string Row;  // the address of the component that rows are made of
    ListLayout Layout = ListLayout::Column;
    std::uint16_t Columns = 0;  // of a grid; 0 for as many as fit
    Vector2 Gap;                // between columns, and between lines
    Sides Margin;               // between the rows and the edges of the list
    Align Across = Align::First;
    Align Down = Align::First;
    Kui::Choice Choice = Choice::One;
    bool Stretches = false;  // rows get as wide as there is room, or as high when they stand side by side
    bool Scrolls = true;
    std::vector<RowPlan> Rows;
};

// The pages of a controller on which the node shows.
struct ShownOnPages {
    std::uint8_t Controller = 0;
    std::uint64_t Pages = 0;  // a bit for each
};

// A property has other values on these pages. On all other pages it has its own.
struct ChangedByPages {
    struct OnPage {
        std::uint8_t Page = 0;
        PropertyValue Value;
    };
    std::uint8_t Controller = 0;
    Property What = Property::Count;
    std::vector<OnPage> Pages;
};

// The page that a controller of the node's item shows at first.
struct FirstPage {
    std::string Controller;
    std::string Page;
};

struct NodePlan {
    NodeKind Kind = NodeKind::Component;
    std::string Name;
    Vector2 Position;
    Vector2 Size;
    Vector2 Scale{1, 1};
    Vector2 Pivot;
    bool IsAnchored = false;  // Position is that of the pivot
    float Rotation = 0;
    float Alpha = 1;
    Colour Tint;
    bool IsGrey = false;
    bool IsHidden = false;
    bool IsTouchable = true;
    std::int16_t Group = -1;  // its index among the children before this one; -1 for none
    Keep Across = Keep::First;
    Keep Down = Keep::First;
    std::vector<ShownOnPages> Shown;
    std::vector<ChangedByPages> Changes;
    // A tap on a button selects this page, and the button is selected while the page shows. -1 stands for
    // none. A list has no SelectsPage: the number of its chosen row is the page.
    std::int16_t SelectsController = -1;
    std::int16_t SelectsPage = -1;
    std::vector<FirstPage> FirstPages;
    bool AnswersBack = false;  // a button that the back key taps

    std::string Item;  // the address of a component
    std::string Text;
    std::string Icon;  // the address of a picture
    std::string Style;
    Align TextAcross = Align::First;
    Align TextDown = Align::Middle;
    Kui::Fit Fit = Fit::Shrink;
    Kui::Fill Fill = Fill::Whole;
    Kui::Sweep Sweep = Sweep::None;
    Kui::Colour Colour;        // of a graph
    std::uint8_t Corners = 0;  // corners of its polygon; 0 for a rectangle
    Kui::Colour LineColour;
    float LineWidth = 0;
    float Blur = 0;
    float Value = 0;  // of a progress bar or slider
    Vector2 Range{0, 100};
    Kui::Markup Markup = Markup::All;
    std::uint16_t LongestText = 0;  // of an input, whose Text is its prompt
    bool IsPassword = false;
    std::vector<ListPlan> List;  // one for a list
};

// How a transition changes a child, or the component itself, from one value to the next.
struct TrackPlan {
    struct Key {
        float Time = 0;  // in seconds
        PropertyValue Value;
        Ease Way = Ease::Soft;  // on the way from the previous value
        std::string Name;       // by which code can set the value
    };
    std::int16_t Child = -1;  // its index; -1 stands for the component
    Property What = Property::Count;
    std::vector<Key> Keys;  // in the order of their times, one at least
};

struct TransitionPlan {
    std::string Name;
    // How often the transition plays when the component comes on the stage; -1 for endless.
    std::int16_t TimesByItself = 0;
    float Delay = 0;  // before that, in seconds
    std::vector<TrackPlan> Tracks;
};

struct ControllerPlan {
    std::string Name;
    std::vector<std::string> Pages;
    std::int16_t Selected = 0;
};

struct ComponentPlan {
    std::string Path;     // in its package, with folders
    std::string Address;  // a second one, after "ui://"
    NodeKind Kind = NodeKind::Component;
    Vector2 Size;
    bool IsClipped = false;
    Kui::Scrolls Scrolls = Scrolls::No;
    ButtonMode Mode = ButtonMode::Plain;
    std::string Frame;        // the child that stands around a window made of this component
    std::string CloseButton;  // the path of a child that closes a window
    std::string Panel;        // of a combo box: the address of what it opens
    std::vector<ControllerPlan> Controllers;
    std::vector<NodePlan> Children;
    std::vector<TransitionPlan> Transitions;
    std::string Notes;  // for the code that uses the component
};

struct PicturePlan {
    std::string Path;
    std::string Address;
    std::uint8_t Sheet = 0;
    // In pixels of the sheet, from its top left.
    std::uint16_t X = 0, Y = 0, Width = 0, Height = 0;
    Vector2 Size;
    Sides Corners;  // see Picture
    Sides Outside;
    bool IsOpaque = false;
};

// A texture with pictures: the asset "NAME_atlas0" with ".png", "NAME_atlas1" and so on.
struct SheetPlan {
    std::uint16_t Width = 0, Height = 0;
};

struct PackagePlan {
    std::string Name;
    std::vector<SheetPlan> Sheets;
    std::vector<TextStyle> Styles;
    std::vector<PicturePlan> Pictures;
    std::vector<ComponentPlan> Components;
};

// Raises FormatException for bytes that are no package, or if a package refers to something that it does not
// have. Takes no more memory than the bytes can fill.
PackagePlan ReadPackage(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> WritePackage(const PackagePlan& plan);

// Calls `call` for every text that players read, with its key in language files. Such a key is
// "CommonPackage/dialog/btn_ok/title", or "CommonPackage/dialog/btn_ok/title/state/sold" for a text on a
// page.
void ForEachText(PackagePlan& plan,
                 const std::function<void(const std::string& key, std::string& text)>& call);

// The size in pixels of the white corner that each sheet has. Solid colours use it, so that they are drawn
// together with the sheet's pictures.
inline constexpr int WhitePixels = 4;

}  // namespace Kui
