#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "framework/uikit/motion/Ease.h"
#include "framework/uikit/nodes/Property.h"
#include "framework/uikit/text/TextStyle.h"

// What a package says about its components and pictures. tools/art makes it of the sources in art/ui;
// Packages makes nodes of it. Who adds a kind of node or a field: its struct and its Describe, the fields of
// its source (tools/art/ui/ChildSource.cpp), and what the node makes of it (Node::Build).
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

// Which sides of its parent a node keeps its distance to when the parent's size changes.
enum class Keep : std::uint8_t {
    First,   // the left or upper one
    Last,    // the right or lower one
    Both,    // so it grows
    Middle,  // half of the room on either side
    Count,
};

enum class Align : std::uint8_t { First, Middle, Last, Count };

// How much of a room lies before something that is smaller by so much.
constexpr float Before(Align align, float room) {
    return align == Align::First ? 0 : align == Align::Middle ? room / 2 : room;
}

// What becomes of a text that is larger than its field.
enum class Fit : std::uint8_t {
    Shrink,    // one line, with smaller letters
    Wrap,      // several lines, with smaller letters when they are too many
    Grow,      // the field takes the size of its text
    Lengthen,  // several lines; the field becomes as high as they are
    Scroll,    // one line, which runs through the field
    Count,
};

// What a text field reads of the markup in its text (Markup.h).
enum class Markup : std::uint8_t {
    All,
    Colours,  // for names of players, which have a colour
    None,     // for whatever else players write
    Count,
};

// How a loader lays a picture into its own area.
enum class Fill : std::uint8_t { Whole, Cover, Stretch, Count };

// From where a loader shows so much of its picture as its amount says.
enum class Sweep : std::uint8_t {
    None,   // always all of it
    Round,  // clockwise, from the top
    Right,
    Left,
    Down,
    Up,
    Count,
};

enum class ButtonMode : std::uint8_t {
    Plain,
    Check,   // each tap selects it, or ends that
    Choice,  // a tap selects it; somebody else ends that
    Count,
};

// Into which directions a component moves what is larger than itself.
enum class Scrolls : std::uint8_t { No, Down, Across, Both, Count };

// How a list lays its rows: one below another, side by side, or line by line.
enum class ListLayout : std::uint8_t { Column, Row, Grid, Count };

// How many rows of a list taps select.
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

// The node shows only on these pages.
struct ShownOnPages {
    std::uint8_t Controller = 0;
    std::uint64_t Pages = 0;  // a bit for each
};

// On a page, a property takes another value. On all others it has its own.
struct ChangedByPages {
    struct OnPage {
        std::uint8_t Page = 0;
        PropertyValue Value;
    };
    std::uint8_t Controller = 0;
    Property What = Property::Count;
    std::vector<OnPage> Pages;
};

// The page that a controller of an item shows at first.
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
    std::int16_t Group = -1;  // among the children before this one
    Keep Across = Keep::First;
    Keep Down = Keep::First;
    std::vector<ShownOnPages> Shown;
    std::vector<ChangedByPages> Changes;
    // A tap on a button selects this page, and the button is selected while it shows. -1 for none. A list has
    // no page: that of its chosen row shows.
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
    std::uint8_t Corners = 0;  // of the polygon that it shows; 0 for a rectangle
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

// What a transition does to a child, or to the component itself: from one value to the next.
struct TrackPlan {
    struct Key {
        float Time = 0;  // in seconds
        PropertyValue Value;
        Ease Way = Ease::Soft;  // from the value before
        std::string Name;       // by which code can set the value
    };
    std::int16_t Child = -1;  // -1 is the component
    Property What = Property::Count;
    std::vector<Key> Keys;  // in the order of their times, one at least
};

struct TransitionPlan {
    std::string Name;
    std::int16_t TimesByItself = 0;  // when it comes on the stage; -1 for endless
    float Delay = 0;                 // before that
    std::vector<TrackPlan> Tracks;
};

struct ControllerPlan {
    std::string Name;
    std::vector<std::string> Pages;
    std::int16_t Selected = 0;
};

struct ComponentPlan {
    std::string Path;     // in its package, with folders
    std::string Address;  // a second one, behind "ui://"
    NodeKind Kind = NodeKind::Component;
    Vector2 Size;
    bool IsClipped = false;
    Kui::Scrolls Scrolls = Scrolls::No;
    ButtonMode Mode = ButtonMode::Plain;
    std::string Frame;        // the child around a window made of it
    std::string CloseButton;  // the path of a child that closes a window
    std::string Panel;        // of a combo box: the address of what it opens
    std::vector<ControllerPlan> Controllers;
    std::vector<NodePlan> Children;
    std::vector<TransitionPlan> Transitions;
    std::string Notes;  // for the code that uses it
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

// Raises FormatException for bytes that WritePackage has not written. Takes no more memory than they justify.
PackagePlan ReadPackage(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> WritePackage(const PackagePlan& plan);

// Every text that a player reads, with the key of it in language files:
// "CommonPackage/dialog/btn_ok/title", and "CommonPackage/dialog/btn_ok/title/state/sold" for a text that it
// has on a page.
void ForEachText(PackagePlan& plan,
                 const std::function<void(const std::string& key, std::string& text)>& call);

// Solid colours take this corner of each sheet, which is white, so that they are drawn together with its
// pictures.
inline constexpr int WhitePixels = 4;

}  // namespace Kui
