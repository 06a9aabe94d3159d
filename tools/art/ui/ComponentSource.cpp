#include "tools/art/ui/ComponentSource.h"

#include <algorithm>

#include "framework/core/util/Utf16.h"
#include "tools/art/SourceFile.h"
#include "tools/art/ui/TransitionSource.h"

namespace Art {

using namespace Kui;

namespace {

constexpr std::initializer_list<std::string_view> KindNames = {
    "component", "label", "button", "progress", "slider", "combo", "list",
    "group",     "image", "loader", "text",     "graph",  "input"};

bool HasChinese(std::string_view text) {
    while (!text.empty()) {
        const Varnis::Utf8Character first = Varnis::FirstCharacter(text);
        if (first.code >= 0x2E80 && first.code < 0xFB00) return true;
        text.remove_prefix(first.size);
    }
    return false;
}

const Varnis::TextNode* Find(const std::vector<Varnis::TextNode>& lines, std::string_view name) {
    const auto found = std::ranges::find(lines, name, &Varnis::TextNode::Name);
    return found != lines.end() ? &*found : nullptr;
}

std::string Quoted(std::string_view name) {
    return "\"" + std::string(name) + "\"";
}

}  // namespace

// ---- Values

bool ComponentSource::IsYes(const Line& line) const {
    return Choose<int>(line, line.Value, {"no", "yes"}) == 1;
}

Vector2 ComponentSource::Pair(const Line& line) const {
    Words words(line.Value, At(line));
    const float first = words.NextNumber(line.Name), second = words.NextNumber(line.Name);
    words.End();
    return {first, second};
}

Vector2 ComponentSource::PairOrOne(const Line& line) const {
    return WordsOf(line.Value).size() == 1 ? Vector2(Number(line)) : Pair(line);
}

float ComponentSource::Number(const Line& line) const {
    Words words(line.Value, At(line));
    const float number = words.NextNumber(line.Name);
    words.End();
    return number;
}

float ComponentSource::NumberFrom(const Line& line, int least, int most) const {
    const float number = Number(line);
    if (!(number >= static_cast<float>(least) && number <= static_cast<float>(most)))
        Refuse(At(line),
               line.Name + " is a number from " + std::to_string(least) + " to " + std::to_string(most));
    return number;
}

Kui::Colour ComponentSource::Colour(const Line& line) const {
    Words words(line.Value, At(line));
    const std::string_view name = words.Next("a colour");
    const Engine::Colour* const found = sources_.Palette().Find(name);
    if (!found) Refuse(At(line), "there is no colour " + Quoted(name));
    Kui::Colour colour = *found;
    if (!words.IsAtEnd()) colour.A = AlphaOf(words.NextNumber("the alpha"));
    words.End();
    return colour;
}

template <class Choice>
Choice ComponentSource::Choose(const Line& line, std::string_view word,
                               std::initializer_list<std::string_view> names) const {
    const auto found = std::ranges::find(names, word);
    if (found != names.end()) return static_cast<Choice>(found - names.begin());
    std::string all;
    for (const std::string_view name : names) all += (all.empty() ? "" : ", ") + std::string(name);
    Refuse(At(line), Quoted(word) + " is none of these: " + all);
}

// ---- The component

void ComponentSource::ReadHead(UiSources::Component& component) const {
    if (const Line* const kind = Find(component.Lines, "Kind")) {
        component.Kind = Choose<NodeKind>(*kind, kind->Value, KindNames);
        if (!IsComponent(component.Kind) || component.Kind == NodeKind::List)
            Refuse(At(*kind), "a source tells of a component, or of one kind of it, such as a button");
    }
    const Line* const size = Find(component.Lines, "Size");
    if (!size) Refuse({file_, 1}, "a component needs a Size");
    component.Size = Pair(*size);
}

ComponentPlan ComponentSource::Read(UiSources::Component& component, const std::string& path,
                                    LanguageTexts& english) {
    component_ = &component;
    english_ = &english;
    key_ = package_ + "/" + path;
    plan_.Path = path;
    plan_.Kind = component.Kind;
    plan_.Size = component.Size;
    if (const Line* const controllers = Find(component.Lines, "Controllers")) ReadControllers(*controllers);
    for (const Line& line : component.Lines) {
        if (line.Name == "Clipped")
            plan_.IsClipped = IsYes(line);
        else if (line.Name == "Mode")
            plan_.Mode = Choose<ButtonMode>(line, line.Value, {"plain", "check", "choice"});
        else if (line.Name == "Scrolls")
            plan_.Scrolls = Choose<Scrolls>(line, line.Value, {"no", "down", "across", "both"});
        else if (line.Name == "Panel" && plan_.Kind == NodeKind::ComboBox)
            plan_.Panel = ComponentOf(line);
        else if (line.Name == "Frame")
            plan_.Frame = line.Value;
        else if (line.Name == "Close")
            plan_.CloseButton = line.Value;
        else if (line.Name == "Address")
            plan_.Address = line.Value;
        else if (line.Name == "Notes")
            plan_.Notes = line.Value;
        else if (line.Name == "Children")
            for (const Line& child : line.Parts) ReadChild(child);
        else if (line.Name != "Kind" && line.Name != "Size" && line.Name != "Controllers" &&
                 line.Name != "Transitions")
            Refuse(At(line), "a component has no " + Quoted(line.Name));
    }
    if (const Line* const transitions = Find(component.Lines, "Transitions"))
        for (const Line& line : transitions->Parts) {
            CheckName(line, "a transition");
            plan_.Transitions.push_back(TransitionSource(sources_, package_, file_).Read(line, plan_));
        }
    for (const auto& [path, name] : {std::pair(plan_.Frame, "Frame"), {plan_.CloseButton, "Close"}}) {
        const std::string first = path.substr(0, path.find('/'));
        if (!first.empty() &&
            std::ranges::find(plan_.Children, first, &NodePlan::Name) == plan_.Children.end())
            Refuse(At(*Find(component.Lines, name)), "there is no child " + Quoted(first));
    }
    return std::move(plan_);
}

// "\\n" begins another line.
std::string ComponentSource::TextOf(const Line& line) const {
    std::string text = line.Value;
    for (std::size_t at = text.find("\\n"); at != std::string::npos; at = text.find("\\n", at + 1))
        text.replace(at, 2, "\n");
    return text;
}

// Children, controllers and transitions are found by name in one tree.
void ComponentSource::CheckName(const Line& line, std::string_view what) {
    if (line.Name.empty()) Refuse(At(line), std::string(what) + " needs a name");
    if (line.Name.find('/') != std::string::npos)
        Refuse(At(line), "a name has no \"/\", which begins another one");
    const auto [former, isNew] = names_.emplace(line.Name, line.Line);
    if (!isNew)
        Refuse(At(line),
               "the name " + Quoted(line.Name) + " is taken by line " + std::to_string(former->second));
}

void ComponentSource::ReadControllers(const Line& lines) {
    for (const Line& line : lines.Parts) {
        CheckName(line, "a controller");
        ControllerPlan controller{.Name = line.Name, .Pages = {}};
        for (const std::string_view page : WordsOf(line.Value)) {
            if (std::ranges::find(controller.Pages, page) != controller.Pages.end())
                Refuse(At(line), "the page " + Quoted(page) + " is there twice");
            controller.Pages.emplace_back(page);
        }
        if (controller.Pages.empty() || controller.Pages.size() > 64)
            Refuse(At(line), "a controller has 1 to 64 pages");
        plan_.Controllers.push_back(std::move(controller));
    }
}

int ComponentSource::ControllerOf(const Line& line, std::string_view name) const {
    const auto found = std::ranges::find(plan_.Controllers, name, &ControllerPlan::Name);
    if (found == plan_.Controllers.end()) Refuse(At(line), "there is no controller " + Quoted(name));
    return static_cast<int>(found - plan_.Controllers.begin());
}

int ComponentSource::PageOf(const Line& line, int controller, std::string_view name) const {
    const auto& pages = plan_.Controllers[controller].Pages;
    const auto found = std::ranges::find(pages, name);
    if (found == pages.end())
        Refuse(At(line), "the controller " + Quoted(plan_.Controllers[controller].Name) + " has no page " +
                             Quoted(name));
    return static_cast<int>(found - pages.begin());
}

// ---- Children

void ComponentSource::ReadChild(const Line& line) {
    CheckName(line, "a child");
    NodePlan node;
    node.Name = line.Name;
    node.Kind = Choose<NodeKind>(line, line.Value, KindNames);
    if (node.Kind == NodeKind::List) node.List.emplace_back();
    for (const Line& field : line.Parts) {
        const auto isSame = [&](const Line& other) {
            return other.Name == field.Name && other.Line < field.Line;
        };
        if (field.Name != "Pages" && field.Name != "Shows" && std::ranges::any_of(line.Parts, isSame))
            Refuse(At(field), Quoted(field.Name) + " is there twice");
        ReadField(field, node);
    }
    ReadEnglish(line, node.Text, node.Name);
    if (node.Kind == NodeKind::List && (node.Size == Vector2() || node.List[0].Row.empty()))
        Refuse(At(line), "a list needs a Size and a Row");
    if (node.Size == Vector2() && !node.Icon.empty() && !IsComponent(node.Kind))
        node.Size = sources_.PictureAt(node.Icon).Size;
    plan_.Children.push_back(std::move(node));
}

void ComponentSource::ReadField(const Line& line, NodePlan& node) {
    const std::string& name = line.Name;
    CheckKind(line, node);
    if (node.Kind == NodeKind::List && ReadListField(line, node)) return;
    if (name == "At")
        node.Position = Pair(line);
    else if (name == "Size")
        node.Size = Pair(line);
    else if (name == "Anchor" || name == "Pivot")
        node.Pivot = Pair(line), node.IsAnchored = name == "Anchor";
    else if (name == "Scale")
        node.Scale = PairOrOne(line);
    else if (name == "Turn")
        node.Rotation = Number(line);
    else if (name == "Alpha")
        node.Alpha = Number(line);
    else if (name == "Tint")
        node.Tint = Colour(line);
    else if (name == "Grey")
        node.IsGrey = IsYes(line);
    else if (name == "Hidden")
        node.IsHidden = IsYes(line);
    else if (name == "Touchable")
        node.IsTouchable = IsYes(line);
    else if (name == "Group") {
        const auto group = std::ranges::find(plan_.Children, line.Value, &NodePlan::Name);
        if (group == plan_.Children.end() || group->Kind != NodeKind::Group)
            Refuse(At(line), "no group " + Quoted(line.Value) + " stands above this");
        node.Group = static_cast<std::int16_t>(group - plan_.Children.begin());
    } else if (name == "Keep")
        ReadKeep(line, node);
    else if (name == "Pages")
        ReadPages(line, node);
    else if (name.starts_with("On "))
        ReadChanges(line, node);
    else if (name == "Selects")
        ReadSelects(line, node);
    else if (name == "Shows")
        ReadShows(line, node);
    else if (name == "Back")
        node.AnswersBack = IsYes(line);
    else if (name == "Item")
        ReadItem(line, node);
    else if (name == "Text")
        node.Text = TextOf(line);
    else if (name == "Prompt")
        node.Text = TextOf(line);
    else if (name == "Longest")
        node.LongestText = static_cast<std::uint16_t>(std::clamp(Number(line), 0.0f, 65535.0f));
    else if (name == "Password")
        node.IsPassword = IsYes(line);
    else if (name == "Markup")
        node.Markup = Choose<Markup>(line, line.Value, {"all", "colours", "none"});
    else if (name == "Style")
        node.Style = StyleOf(line);
    else if (name == "Picture")
        node.Icon = PictureOf(line);
    else if (name == "Align")
        ReadAlign(line, node);
    else if (name == "Fit")
        node.Fit = Choose<Fit>(line, line.Value, {"shrink", "wrap", "grow", "lengthen", "scroll"});
    else if (name == "Fill")
        node.Fill = Choose<Fill>(line, line.Value, {"whole", "cover", "stretch"});
    else if (name == "Sweep")
        node.Sweep = Choose<Sweep>(line, line.Value, {"none", "round", "right", "left", "down", "up"});
    else if (name == "Colour")
        node.Colour = Colour(line);
    else if (name == "Line")
        ReadLine(line, node);
    else if (name == "Corners")
        node.Corners = static_cast<std::uint8_t>(NumberFrom(line, 3, 64));
    else if (name == "Blur")
        node.Blur = NumberFrom(line, 0, 1);
    else if (name == "Range")
        node.Range = Pair(line);
    else if (name == "Value")
        node.Value = Number(line);
    else if (name != "English")
        Refuse(At(line), "a child has no " + Quoted(name));
}

// What only some kinds have.
void ComponentSource::CheckKind(const Line& line, const NodePlan& node) const {
    static const std::map<std::string_view, std::vector<NodeKind>> kinds = {
        {"Item",
         {NodeKind::Component, NodeKind::Label, NodeKind::Button, NodeKind::Progress, NodeKind::Slider,
          NodeKind::ComboBox}},
        {"Text", {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Text}},
        {"English", {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Text, NodeKind::Input}},
        {"Style", {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Text, NodeKind::Input}},
        {"Picture",
         {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Image, NodeKind::Loader}},
        {"Selects", {NodeKind::Button, NodeKind::List}},
        {"Align", {NodeKind::Text, NodeKind::Input, NodeKind::List}},
        {"Fit", {NodeKind::Text, NodeKind::Input}},
        {"Markup", {NodeKind::Text}},
        {"Prompt", {NodeKind::Input}},
        {"Longest", {NodeKind::Input}},
        {"Password", {NodeKind::Input}},
        {"Back", {NodeKind::Button}},
        {"Shows", {NodeKind::Component, NodeKind::Label, NodeKind::Button, NodeKind::ComboBox}},
        {"Fill", {NodeKind::Loader}},
        {"Sweep", {NodeKind::Loader}},
        {"Colour", {NodeKind::Graph}},
        {"Line", {NodeKind::Graph}},
        {"Corners", {NodeKind::Graph}},
        {"Range", {NodeKind::Progress, NodeKind::Slider}},
        {"Value", {NodeKind::Progress, NodeKind::Slider}}};
    const auto found = kinds.find(line.Name);
    if (found != kinds.end() && std::ranges::find(found->second, node.Kind) == found->second.end())
        Refuse(At(line), "a child of this kind has no " + Quoted(line.Name));
}

std::string ComponentSource::ComponentOf(const Line& line) {
    std::string address = sources_.AddressOfComponent(package_, line.Value);
    if (address.empty()) Refuse(At(line), "there is no component " + Quoted(line.Value));
    component_->Uses.push_back(address);
    return address;
}

void ComponentSource::ReadItem(const Line& line, NodePlan& node) {
    node.Item = ComponentOf(line);
    const NodeKind kind = sources_.ComponentAt(node.Item).Kind;
    if (kind != node.Kind)
        Refuse(At(line),
               Quoted(line.Value) + " is a " + std::string(KindNames.begin()[static_cast<int>(kind)]));
}

// False for what all children have.
bool ComponentSource::ReadListField(const Line& line, NodePlan& node) {
    const std::string& name = line.Name;
    ListPlan& list = node.List.front();
    if (name == "Row")
        list.Row = ComponentOf(line);
    else if (name == "Layout") {
        Words words(line.Value, At(line));
        list.Layout = Choose<ListLayout>(line, words.Next("a layout"), {"column", "row", "grid"});
        if (list.Layout == ListLayout::Grid && !words.IsAtEnd())
            list.Columns = static_cast<std::uint16_t>(std::clamp(words.NextNumber("columns"), 1.0f, 1000.0f));
        words.End();
    } else if (name == "Gap")
        list.Gap = PairOrOne(line);
    else if (name == "Margin")
        list.Margin = SidesOf(line);
    else if (name == "Choice")
        list.Choice = Choose<Choice>(line, line.Value, {"one", "several", "none"});
    else if (name == "Stretches")
        list.Stretches = IsYes(line);
    else if (name == "Scrolls")
        list.Scrolls = IsYes(line);
    else if (name == "Rows")
        ReadRows(line, node, list);
    else
        return false;
    return true;
}

void ComponentSource::ReadRows(const Line& lines, const NodePlan& node, ListPlan& list) {
    for (const Line& line : lines.Parts) {
        if (line.Name.empty() || std::ranges::find(list.Rows, line.Name, &RowPlan::Name) != list.Rows.end())
            Refuse(At(line), "each row has a name of its own");
        RowPlan row{.Name = line.Name, .Text = {}, .Icon = {}};
        for (const Line& field : line.Parts) {
            if (field.Name == "Text")
                row.Text = TextOf(field);
            else if (field.Name == "Picture")
                row.Icon = PictureOf(field);
            else if (field.Name != "English")
                Refuse(At(field), "a row has no " + Quoted(field.Name));
        }
        ReadEnglish(line, row.Text, node.Name + "/" + row.Name);
        list.Rows.push_back(std::move(row));
    }
}

// One number for all, or those of left, top, right and bottom.
Sides ComponentSource::SidesOf(const Line& line) const {
    Words words(line.Value, At(line));
    const float left = words.NextNumber(line.Name);
    if (words.IsAtEnd()) return {left, left, left, left};
    const float top = words.NextNumber(line.Name), right = words.NextNumber(line.Name);
    const float bottom = words.NextNumber(line.Name);
    words.End();
    return {left, top, right, bottom};
}

void ComponentSource::ReadKeep(const Line& line, NodePlan& node) const {
    bool left = false, right = false, top = false, bottom = false;
    for (const std::string_view side : WordsOf(line.Value)) {
        const int which = Choose<int>(line, side, {"left", "right", "top", "bottom", "across", "down"});
        left |= which == 0, right |= which == 1, top |= which == 2, bottom |= which == 3;
        if (which == 4) node.Across = Keep::Middle;
        if (which == 5) node.Down = Keep::Middle;
    }
    if (right) node.Across = left ? Keep::Both : Keep::Last;
    if (bottom) node.Down = top ? Keep::Both : Keep::Last;
}

void ComponentSource::ReadLine(const Line& line, NodePlan& node) const {
    Words words(line.Value, At(line));
    const std::string_view name = words.Next("a colour");
    const Engine::Colour* const found = sources_.Palette().Find(name);
    if (!found) Refuse(At(line), "there is no colour " + Quoted(name));
    node.LineColour = *found;
    node.LineWidth = words.NextNumber("the width of the line");
    words.End();
}

void ComponentSource::ReadAlign(const Line& line, NodePlan& node) const {
    for (const std::string_view word : WordsOf(line.Value)) {
        const int which = Choose<int>(line, word, {"left", "middle", "right", "top", "centre", "bottom"});
        const bool isAcross = which < 3;
        const auto align = static_cast<Align>(which % 3);
        if (node.Kind == NodeKind::List)
            (isAcross ? node.List.front().Across : node.List.front().Down) = align;
        else
            (isAcross ? node.TextAcross : node.TextDown) = align;
    }
}

void ComponentSource::ReadPages(const Line& line, NodePlan& node) {
    Words words(line.Value, At(line));
    const int controller = ControllerOf(line, words.Next("a controller"));
    ShownOnPages shown{.Controller = static_cast<std::uint8_t>(controller)};
    do shown.Pages |= std::uint64_t{1} << PageOf(line, controller, words.Next("a page"));
    while (!words.IsAtEnd());
    node.Shown.push_back(shown);
}

void ComponentSource::ReadSelects(const Line& line, NodePlan& node) {
    Words words(line.Value, At(line));
    node.SelectsController = static_cast<std::int16_t>(ControllerOf(line, words.Next("a controller")));
    if (node.Kind == NodeKind::List) return words.End();
    node.SelectsPage = static_cast<std::int16_t>(PageOf(line, node.SelectsController, words.Next("a page")));
    words.End();
}

void ComponentSource::ReadShows(const Line& line, NodePlan& node) const {
    Words words(line.Value, At(line));
    const std::string_view controller = words.Next("a controller"), page = words.Next("a page");
    words.End();
    if (node.Item.empty()) Refuse(At(line), "the Item has to stand above this");
    const auto& lines = sources_.ComponentAt(node.Item).Lines;
    const Line* const controllers = Find(lines, "Controllers");
    const Line* const found = controllers ? Find(controllers->Parts, controller) : nullptr;
    if (!found) Refuse(At(line), "the item has no controller " + Quoted(controller));
    const std::vector<std::string_view> pages = WordsOf(found->Value);
    if (std::ranges::find(pages, page) == pages.end())
        Refuse(At(line), "its controller " + Quoted(controller) + " has no page " + Quoted(page));
    node.FirstPages.push_back({std::string(controller), std::string(page)});
}

void ComponentSource::ReadChanges(const Line& line, NodePlan& node) {
    Words words(std::string_view(line.Name).substr(3), At(line));
    const int controller = ControllerOf(line, words.Next("a controller"));
    std::vector<int> pages;
    do pages.push_back(PageOf(line, controller, words.Next("a page")));
    while (!words.IsAtEnd());

    const auto add = [&](const Line& field, Property what, const PropertyValue& value) {
        const auto isSame = [&](const ChangedByPages& change) { return change.What == what; };
        auto change = std::ranges::find_if(node.Changes, isSame);
        if (change == node.Changes.end())
            change = node.Changes.insert(change, {static_cast<std::uint8_t>(controller), what, {}});
        if (change->Controller != controller)
            Refuse(At(field), "another controller changes " + Quoted(field.Name) + " already");
        for (const int page : pages) change->Pages.push_back({static_cast<std::uint8_t>(page), value});
    };
    for (const Line& field : line.Parts) {
        CheckKind(field, node);
        const std::string& name = field.Name;
        if (name == "At")
            add(field, Property::Position, {.Numbers = Pair(field)});
        else if (name == "Size")
            add(field, Property::Size, {.Numbers = Pair(field)});
        else if (name == "Scale")
            add(field, Property::Scale, {.Numbers = PairOrOne(field)});
        else if (name == "Turn")
            add(field, Property::Rotation, {.Numbers = {Number(field), 0}});
        else if (name == "Alpha")
            add(field, Property::Alpha, {.Numbers = {Number(field), 0}});
        else if (name == "Tint")
            add(field, Property::Tint, {.Colour = Colour(field)});
        else if (name == "Grey")
            add(field, Property::Grey, {.Numbers = {IsYes(field) ? 1.0f : 0.0f, 0}});
        else if (name == "Touchable")
            add(field, Property::Touchable, {.Numbers = {IsYes(field) ? 1.0f : 0.0f, 0}});
        else if (name == "Picture")
            add(field, Property::Icon, {.Text = PictureOf(field)});
        else if (name == "Style")
            add(field, Property::Style, {.Text = StyleOf(field)});
        else if (name == "Text") {
            add(field, Property::Text, {.Text = TextOf(field)});
            for (const int page : pages)
                ReadEnglish(line, field.Value,
                            node.Name + "/" + plan_.Controllers[controller].Name + "/" +
                                plan_.Controllers[controller].Pages[page]);
        } else if (name != "English")
            Refuse(At(field), "pages do not change " + Quoted(name));
    }
}

std::string ComponentSource::PictureOf(const Line& line) const {
    std::string address = sources_.AddressOfPicture(package_, line.Value);
    if (address.empty()) Refuse(At(line), "there is no picture " + Quoted(line.Value));
    return address;
}

std::string ComponentSource::StyleOf(const Line& line) const {
    if (!sources_.HasStyle(line.Value)) Refuse(At(line), "there is no text style " + Quoted(line.Value));
    return line.Value;
}

void ComponentSource::ReadEnglish(const Line& parent, const std::string& text, const std::string& key) {
    if (const Line* const english = Find(parent.Parts, "English"))
        (*english_)[key_ + "/" + key] = TextOf(*english);
    else if (HasChinese(text))
        Refuse(At(*Find(parent.Parts, Find(parent.Parts, "Text") ? "Text" : "Prompt")),
               "this text needs its English in the next line");
}

}  // namespace Art
