/*
 * Connects a child with controllers: the pages on which it shows, what pages change in it, which
 * page it selects and which pages its item shows at first. ReadField picks the reader by the name
 * of the line and returns false for names it does not handle. Names of controllers and pages are
 * turned into indexes into the component's plan, so its controllers must be complete before, and
 * their order must not change later. Only the first pages of an item stay names.
 */
#include "tools/art/ui/PageSource.h"

#include <algorithm>

namespace Art {

using namespace Kui;

bool PageSource::ReadField(const Line& line, NodePlan& node) {
    if (line.Name == "Pages")
        ReadPages(line, node);
    else if (line.Name.starts_with("On "))
        ReadChanges(line, node);
    else if (line.Name == "Selects")
        ReadSelects(line, node);
    else if (line.Name == "Shows")
        ReadShows(line, node);
    else
        return false;
    return true;
}

int PageSource::ControllerOf(const Line& line, std::string_view name) const {
    const auto& controllers = component_.Controllers;
    const auto found = std::ranges::find(controllers, name, &ControllerPlan::Name);
    if (found == controllers.end()) Refuse(values_.At(line), "there is no controller " + Quoted(name));
    return static_cast<int>(found - controllers.begin());
}

// `controller` has to be an index from ControllerOf, as it is used without a check.
int PageSource::PageOf(const Line& line, int controller, std::string_view name) const {
    const ControllerPlan& plan = component_.Controllers[controller];
    const auto& pages = plan.Pages;
    const auto found = std::ranges::find(pages, name);
    if (found == pages.end())
        Refuse(values_.At(line), "the controller " + Quoted(plan.Name) + " has no page " + Quoted(name));
    return static_cast<int>(found - pages.begin());
}

void PageSource::ReadPages(const Line& line, NodePlan& node) const {
    Words words(line.Value, values_.At(line));
    const int controller = ControllerOf(line, words.Next("a controller"));
    ShownOnPages shown{.Controller = static_cast<std::uint8_t>(controller)};
    // Each page sets the bit of its index: the first and third page give 1 + 4 = 5. The 1 has 64
    // bits because an index can be as high as 63. At least one page is read, since the loop tests
    // at its end.
    do shown.Pages |= std::uint64_t{1} << PageOf(line, controller, words.Next("a page"));
    while (!words.IsAtEnd());
    node.Shown.push_back(shown);
}

void PageSource::ReadSelects(const Line& line, NodePlan& node) const {
    Words words(line.Value, values_.At(line));
    node.SelectsController = static_cast<std::int16_t>(ControllerOf(line, words.Next("a controller")));
    // A list names only the controller, because the chosen row decides the page. This relies on
    // Kind being set before the line is read.
    if (node.Kind == NodeKind::List) return words.End();
    node.SelectsPage = static_cast<std::int16_t>(PageOf(line, node.SelectsController, words.Next("a page")));
    words.End();
}

void PageSource::ReadShows(const Line& line, NodePlan& node) const {
    Words words(line.Value, values_.At(line));
    const std::string_view controller = words.Next("a controller"), page = words.Next("a page");
    words.End();
    // The controller belongs to the item and not to this component, so the item must be known by
    // now. That makes the order of lines in the source matter.
    if (node.Item.empty()) Refuse(values_.At(line), "the Item has to stand above this");
    // The controller is looked up in the source lines of the item, so this does not depend on a
    // plan having been made for it.
    const auto& lines = values_.Sources().ComponentAt(node.Item).Lines;
    const Line* const controllers = LineValues::Find(lines, "Controllers");
    const Line* const found = controllers ? LineValues::Find(controllers->Parts, controller) : nullptr;
    if (!found) Refuse(values_.At(line), "the item has no controller " + Quoted(controller));
    const std::vector<std::string_view> pages = WordsOf(found->Value);
    if (std::ranges::find(pages, page) == pages.end())
        Refuse(values_.At(line), "its controller " + Quoted(controller) + " has no page " + Quoted(page));
    node.FirstPages.push_back({std::string(controller), std::string(page)});
}

void PageSource::ReadChanges(const Line& line, NodePlan& node) {
    // The name of the line holds the words: "On show_add add" without its first three characters
    // is "show_add add", a controller and its pages.
    Words words(std::string_view(line.Name).substr(3), values_.At(line));
    const int controller = ControllerOf(line, words.Next("a controller"));
    std::vector<int> pages;
    do pages.push_back(PageOf(line, controller, words.Next("a page")));
    while (!words.IsAtEnd());

    // A node has one entry for each changed property, and that entry belongs to one controller, as
    // two could ask for different values at once. Further "On" lines of the same controller add
    // their pages to it.
    const auto add = [&](const Line& field, Property what, const PropertyValue& value) {
        const auto isSame = [&](const ChangedByPages& change) { return change.What == what; };
        auto change = std::ranges::find_if(node.Changes, isSame);
        // insert may move the entries, so the iterator it returns replaces the old one.
        if (change == node.Changes.end())
            change = node.Changes.insert(change, {static_cast<std::uint8_t>(controller), what, {}});
        if (change->Controller != controller)
            Refuse(values_.At(field), "another controller changes " + Quoted(field.Name) + " already");
        // All pages named in the line get the same value. With "On tabs a b", one At line adds two
        // entries.
        for (const int page : pages) change->Pages.push_back({static_cast<std::uint8_t>(page), value});
    };
    for (const Line& field : line.Parts) {
        const std::string& name = field.Name;
        if (name == "At")
            add(field, Property::Position, {.Numbers = values_.Pair(field)});
        else if (name == "Size")
            add(field, Property::Size, {.Numbers = values_.Pair(field)});
        else if (name == "Scale")
            add(field, Property::Scale, {.Numbers = values_.PairOrOne(field)});
        else if (name == "Turn")
            add(field, Property::Rotation, {.Numbers = {values_.Number(field), 0}});
        else if (name == "Alpha")
            add(field, Property::Alpha, {.Numbers = {values_.Number(field), 0}});
        else if (name == "Tint")
            add(field, Property::Tint, {.Colour = values_.Colour(field)});
        else if (name == "Grey")
            add(field, Property::Grey, {.Numbers = {values_.IsYes(field) ? 1.0f : 0.0f, 0}});
        else if (name == "Touchable")
            add(field, Property::Touchable, {.Numbers = {values_.IsYes(field) ? 1.0f : 0.0f, 0}});
        else if (name == "Picture")
            add(field, Property::Icon, {.Text = values_.PictureOf(field)});
        else if (name == "Style")
            add(field, Property::Style, {.Text = values_.StyleOf(field)});
        else if (name == "Text") {
            // The English stands beside Text in the same block, so `line` is passed as its parent.
            // It is stored once for each page, under keys such as "title/show_add/add", and the
            // English line itself is then skipped below.
            add(field, Property::Text, {.Text = LineValues::TextOf(field)});
            const ControllerPlan& plan = component_.Controllers[controller];
            for (const int page : pages)
                english_.Read(line, field.Value, node.Name + "/" + plan.Name + "/" + plan.Pages[page]);
        } else if (name != "English")
            Refuse(values_.At(field), "pages do not change " + Quoted(name));
    }
}

}  // namespace Art
