/*
 * Turns a PackagePlan into bytes and back. Writer and Reader walk the plan through the same
 * Describe functions, so both meet the fields in the same order. Once all is read, the Check
 * functions test the indexes in the plan, because Packages and ForEachText later use them without
 * looking. ForEachText visits the texts that can be translated and builds their keys from names in
 * the plan.
 */
#include "framework/uikit/packages/Plans.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstring>

#include "framework/core/base/Exceptions.h"

namespace Kui {

namespace {

// Describe names the fields of each struct, for both reading and writing.

void Describe(auto& io, PropertyValue& value) {
    // The order of the arguments is the order of the bytes, here and in each Describe below. The
    // bytes hold no field names, so adding, removing or moving a field makes packages written
    // earlier unreadable.
    io(value.Numbers, value.Colour, value.Text);
}
void Describe(auto& io, CornerColours& colours) {
    io(colours.UpperLeft, colours.UpperRight, colours.LowerLeft, colours.LowerRight);
}
void Describe(auto& io, TextStyle::Coat& coat) {
    io(coat.Colour, coat.Width, coat.Drop);
}
void Describe(auto& io, TextStyle& style) {
    io(style.Name, style.Font, style.Size, style.Colours, style.Coats);
}
void Describe(auto& io, ShownOnPages& shown) {
    io(shown.Controller, shown.Pages);
}
void Describe(auto& io, ChangedByPages::OnPage& page) {
    io(page.Page, page.Value);
}
void Describe(auto& io, ChangedByPages& change) {
    io(change.Controller, change.What, change.Pages);
}
void Describe(auto& io, FirstPage& page) {
    io(page.Controller, page.Page);
}
void Describe(auto& io, Sides& sides) {
    io(sides.Left, sides.Top, sides.Right, sides.Bottom);
}
void Describe(auto& io, RowPlan& row) {
    io(row.Name, row.Text, row.Icon);
}
void Describe(auto& io, ListPlan& list) {
    io(list.Row, list.Layout, list.Columns, list.Gap, list.Margin, list.Across, list.Down, list.Choice,
       list.Stretches, list.Scrolls, list.Rows);
}
void Describe(auto& io, NodePlan& node) {
    io(node.Kind, node.Name, node.Position, node.Size, node.Scale, node.Pivot, node.IsAnchored, node.Rotation,
       node.Alpha, node.Tint, node.IsGrey, node.IsHidden, node.IsTouchable, node.Group, node.Across,
       node.Down, node.Shown, node.Changes, node.SelectsController, node.SelectsPage, node.FirstPages,
       node.AnswersBack, node.Item, node.Text, node.Icon, node.Style, node.TextAcross, node.TextDown,
       node.Fit, node.Fill, node.Sweep, node.Colour, node.Corners, node.LineColour, node.LineWidth, node.Blur,
       node.Value, node.Range, node.Markup, node.LongestText, node.IsPassword, node.List);
}
void Describe(auto& io, TrackPlan::Key& key) {
    io(key.Time, key.Value, key.Way, key.Name);
}
void Describe(auto& io, TrackPlan& track) {
    io(track.Child, track.What, track.Keys);
}
void Describe(auto& io, TransitionPlan& transition) {
    io(transition.Name, transition.TimesByItself, transition.Delay, transition.Tracks);
}
void Describe(auto& io, ControllerPlan& controller) {
    io(controller.Name, controller.Pages, controller.Selected);
}
void Describe(auto& io, ComponentPlan& component) {
    io(component.Path, component.Address, component.Kind, component.Size, component.IsClipped,
       component.Scrolls, component.Mode, component.Frame, component.CloseButton, component.Panel,
       component.Controllers, component.Children, component.Transitions, component.Notes);
}
void Describe(auto& io, PicturePlan& picture) {
    io(picture.Path, picture.Address, picture.Sheet, picture.X, picture.Y, picture.Width, picture.Height,
       picture.Size, picture.Corners, picture.Outside, picture.IsOpaque);
}
void Describe(auto& io, SheetPlan& sheet) {
    io(sheet.Width, sheet.Height);
}
void Describe(auto& io, PackagePlan& package) {
    io(package.Name, package.Sheets, package.Styles, package.Pictures, package.Components);
}

// Stands before the fields. Nothing else in the bytes tells which layout they have.
constexpr std::string_view Mark = "KUI1";

[[noreturn]] void Refuse(const std::string& reason) {
    throw Varnis::FormatException("This is no package: " + reason);
}

class Writer {
public:
    template <class... Parts>
    void operator()(Parts&... parts) {
        (Write(parts), ...);
    }
    std::vector<std::uint8_t> Bytes{Mark.begin(), Mark.end()};

private:
    template <class T>
    void Write(T& value) {
        // Numbers are copied as they lie in memory, in the byte order of the machine. Reader takes
        // one byte for an enum, so an enum in a plan must be one byte wide.
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            const auto* const bytes = reinterpret_cast<const std::uint8_t*>(&value);
            Bytes.insert(Bytes.end(), bytes, bytes + sizeof value);
        } else {
            Describe(*this, value);
        }
    }
    void Write(Vector2& value) { (*this)(value.X, value.Y); }
    void Write(Colour& value) { (*this)(value.R, value.G, value.B, value.A); }
    void Write(std::string& text) {
        WriteCount(text.size());
        Bytes.insert(Bytes.end(), text.begin(), text.end());
    }
    template <class T>
    void Write(std::vector<T>& list) {
        WriteCount(list.size());
        for (T& item : list) Write(item);
    }
    // Texts and lists begin with their count in four bytes. On a little-endian machine "OK" is
    // written as 02 00 00 00 4F 4B.
    void WriteCount(std::size_t count) {
        auto number = static_cast<std::uint32_t>(count);
        Write(number);
    }
};

class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {
        if (bytes.size() < Mark.size() || std::memcmp(bytes.data(), Mark.data(), Mark.size()) != 0)
            Refuse("it begins differently");
        bytes_ = bytes_.subspan(Mark.size());
    }

    template <class... Parts>
    void operator()(Parts&... parts) {
        (Read(parts), ...);
    }
    // Bytes left over mean that the fields were read with another layout than they were written
    // with, even if each value looked right.
    void End() const {
        if (!bytes_.empty()) Refuse("it goes on after its end");
    }

private:
    // All reading of fields goes through here, so no field can reach past the end. The count is
    // compared with what is left and not added to a position, so a huge count cannot overflow.
    std::span<const std::uint8_t> Take(std::size_t count) {
        if (count > bytes_.size()) Refuse("it ends too early");
        const auto taken = bytes_.first(count);
        bytes_ = bytes_.subspan(count);
        return taken;
    }

    template <class T>
    void Read(T& value) {
        if constexpr (std::is_same_v<T, bool>) {
            // The byte is compared, not copied, since a bool holding anything but 0 or 1 is
            // undefined behaviour.
            value = Take(1)[0] != 0;
        } else if constexpr (std::is_enum_v<T>) {
            value = static_cast<T>(Take(1)[0]);
            // Each enum in a plan needs a Count after its choices. If Count is 3, the bytes 0 to 2
            // pass and 3 is refused.
            if (value >= T::Count) Refuse("there are not so many choices");
        } else if constexpr (std::is_arithmetic_v<T>) {
            std::memcpy(&value, Take(sizeof value).data(), sizeof value);
            // Infinity and NaN end here. Later tests depend on it: a NaN as the time of a key
            // would pass the test for being below 0.
            if constexpr (std::floating_point<T>)
                if (!std::isfinite(value)) Refuse("a length is no number");
        } else {
            Describe(*this, value);
        }
    }
    void Read(Vector2& value) { (*this)(value.X, value.Y); }
    void Read(Colour& value) { (*this)(value.R, value.G, value.B, value.A); }
    void Read(std::string& text) {
        const auto bytes = Take(ReadCount());
        text.assign(bytes.begin(), bytes.end());
    }
    // Items are added one by one, so a wrong count takes no memory for items whose bytes are missing.
    template <class T>
    void Read(std::vector<T>& list) {
        for (std::uint32_t left = ReadCount(); left > 0; --left) {
            Read(list.emplace_back());
        }
    }
    std::uint32_t ReadCount() {
        std::uint32_t count = 0;
        Read(count);
        return count;
    }

    std::span<const std::uint8_t> bytes_;
};

// Refuses an index at or past the end: with two controllers, 2 is refused.
void CheckController(const ComponentPlan& component, int controller) {
    if (controller >= static_cast<int>(component.Controllers.size())) Refuse("a controller is missing");
}

void Check(const ComponentPlan& component, const TrackPlan& track) {
    // -1 is allowed beside the indexes of the children.
    if (track.Child < -1 || track.Child >= static_cast<int>(component.Children.size()))
        Refuse("a child is missing");
    // There must be a first key, at 0 or later. Equal times are in order: 0, 0.5, 0.5 passes,
    // while 0.5, 0.2 is refused.
    if (track.Keys.empty() || track.Keys.front().Time < 0 ||
        !std::ranges::is_sorted(track.Keys, {}, &TrackPlan::Key::Time))
        Refuse("the times of a transition are out of order");
}

void Check(const ComponentPlan& component) {
    // -1 is allowed too, and is the only choice for a controller without pages.
    for (const ControllerPlan& controller : component.Controllers)
        if (controller.Selected < -1 || controller.Selected >= static_cast<int>(controller.Pages.size()))
            Refuse("a page is missing");
    // `index` is the child's own position: child 2 can be in group 0 or 1, but not in 2 or later.
    // Packages::AddChildren needs this, since it looks the group up among the children made so
    // far.
    for (int index = 0; const NodePlan& node : component.Children) {
        // Groups come before their members, so no group is in itself.
        if (node.Group < -1 || node.Group >= index++ ||
            (node.Group >= 0 && component.Children[node.Group].Kind != NodeKind::Group))
            Refuse("a group is missing");
        for (const ShownOnPages& shown : node.Shown) CheckController(component, shown.Controller);
        for (const ChangedByPages& change : node.Changes) {
            // Comes before the loop, which uses the index to find the pages. ForEachText looks up
            // the same controller and page without a check.
            CheckController(component, change.Controller);
            for (const ChangedByPages::OnPage& page : change.Pages)
                if (page.Page >= component.Controllers[change.Controller].Pages.size())
                    Refuse("a page is missing");
        }
        CheckController(component, node.SelectsController);
        // The list of a node is a vector of exactly one item for the kind List, and empty for the
        // others.
        if (node.List.size() != (node.Kind == NodeKind::List ? 1 : 0)) Refuse("a list is none");
    }
    for (const TransitionPlan& transition : component.Transitions)
        for (const TrackPlan& track : transition.Tracks) Check(component, track);
}

}  // namespace

PackagePlan ReadPackage(std::span<const std::uint8_t> bytes) {
    Reader reader(bytes);
    PackagePlan plan;
    reader(plan);
    reader.End();
    // Packages::Add uses this index directly to find the sheet of a picture.
    for (const PicturePlan& picture : plan.Pictures)
        if (picture.Sheet >= plan.Sheets.size()) Refuse("a sheet is missing");
    // Positions in a sheet are divided by its width and height when pictures are made.
    for (const SheetPlan& sheet : plan.Sheets)
        if (sheet.Width == 0 || sheet.Height == 0) Refuse("a sheet is empty");
    for (const ComponentPlan& component : plan.Components) Check(component);
    return plan;
}

std::vector<std::uint8_t> WritePackage(const PackagePlan& plan) {
    Writer writer;
    // Describe takes its fields as changeable, since Reader fills them, so Writer needs a plan
    // that is not const. It changes nothing in it.
    PackagePlan copy = plan;
    writer(copy);
    return std::move(writer.Bytes);
}

void ForEachText(PackagePlan& plan,
                 const std::function<void(const std::string& key, std::string& text)>& call) {
    for (ComponentPlan& component : plan.Components)
        for (NodePlan& node : component.Children) {
            // The component "dialog/btn_ok" of CommonPackage with a child "title" gives
            // "CommonPackage/dialog/btn_ok/title". Children of the same name in one component
            // share a key, and so a translation. Renaming any part changes the key, and the texts
            // of a language no longer match.
            const std::string key = plan.Name + "/" + component.Path + "/" + node.Name;
            if (!node.Text.empty()) call(key, node.Text);
            for (ListPlan& list : node.List)
                for (RowPlan& row : list.Rows)
                    if (!row.Text.empty()) call(key + "/" + row.Name, row.Text);
            for (ChangedByPages& change : node.Changes) {
                if (change.What != Property::Text) continue;
                const ControllerPlan& controller = component.Controllers[change.Controller];
                // A page's text is passed on even when it is empty, unlike those above. Its key
                // adds the controller and the page, such as "/state/down", so each page can have
                // its own translation.
                for (ChangedByPages::OnPage& page : change.Pages)
                    call(key + "/" + controller.Name + "/" + controller.Pages[page.Page], page.Value.Text);
            }
        }
}

}  // namespace Kui
