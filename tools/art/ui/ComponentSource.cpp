/*
 * Turns the lines of one component source into a ComponentPlan, and refuses what makes no sense at
 * the line where it stands. ReadHead has to run before Read, which copies the kind and size that
 * it left in the component. Read then takes the controllers, the other fields with the children,
 * and the transitions, in this order, and checks Frame and Close against the finished children.
 * The names met on the way are kept in names_, so one object serves for one component.
 */
#include "tools/art/ui/ComponentSource.h"

#include <algorithm>

#include "tools/art/ui/ChildSource.h"
#include "tools/art/ui/TransitionSource.h"

namespace Art {

using namespace Kui;

namespace {

// The addresses of all components that stand in this one.
std::vector<std::string> UsesOf(const ComponentPlan& plan) {
    std::vector<std::string> uses{plan.Panel};
    for (const NodePlan& child : plan.Children) {
        uses.push_back(child.Item);
        for (const ListPlan& list : child.List) uses.push_back(list.Row);
    }
    // Plans without a panel, an item or a row leave empty entries, which are no addresses. An
    // address that is used twice stays in the list twice.
    std::erase(uses, "");
    return uses;
}

}  // namespace

void ComponentSource::ReadHead(UiSources::Component& component) const {
    if (const Line* const kind = LineValues::Find(component.Lines, "Kind")) {
        // Without a Kind line the component keeps the kind it came with. A list is refused by
        // name, as it can only be a child here.
        component.Kind = values_.KindOf(*kind);
        if (!IsComponent(component.Kind) || component.Kind == NodeKind::List)
            Refuse(values_.At(*kind),
                   "a source tells of a component, or of one kind of it, such as a button");
    }
    const Line* const size = LineValues::Find(component.Lines, "Size");
    // No line can be blamed for a Size that is missing, so the message points at the first one.
    if (!size) Refuse(values_.FirstLine(), "a component needs a Size");
    component.Size = values_.Pair(*size);
}

ComponentPlan ComponentSource::Read(UiSources::Component& component, const std::string& path,
                                    LanguageTexts& english) {
    ComponentPlan plan;
    plan.Path = path;
    plan.Kind = component.Kind;
    plan.Size = component.Size;
    // Controllers are read ahead of the loop, wherever they stand in the source, because lines of
    // children such as Pages and Selects look them up by name and refuse an unknown one.
    if (const Line* const controllers = LineValues::Find(component.Lines, "Controllers"))
        ReadControllers(*controllers, plan);
    EnglishSource texts(values_, values_.Package() + "/" + path, english);
    ChildSource source(values_, texts, plan);
    for (const Line& line : component.Lines) {
        if (line.Name != "Children") {
            ReadField(line, plan);
            continue;
        }
        for (const Line& child : line.Parts) {
            CheckName(child, "a child");
            plan.Children.push_back(source.Read(child));
        }
    }
    // The members of a group have its Keep by now. If the group had one as well, it would move them a second
    // time.
    for (NodePlan& child : plan.Children)
        if (child.Kind == NodeKind::Group) child.Across = child.Down = Keep::First;
    // Transitions wait until the loop is over, so that the plan they get has all its children,
    // even when the source tells of them later.
    if (const Line* const transitions = LineValues::Find(component.Lines, "Transitions"))
        for (const Line& line : transitions->Parts) {
            CheckName(line, "a transition");
            plan.Transitions.push_back(TransitionSource(values_, plan).Read(line));
        }
    for (const auto& [child, name] : {std::pair(plan.Frame, "Frame"), {plan.CloseButton, "Close"}}) {
        // Of a path such as "dialog/btn_close" only "dialog" is looked for, since the rest lies
        // inside that child. A value without "/" is taken whole, because substr accepts npos as a
        // length. Find has a line to point at, as ReadField took the value from one of that name.
        const std::string first = child.substr(0, child.find('/'));
        if (!first.empty() && std::ranges::find(plan.Children, first, &NodePlan::Name) == plan.Children.end())
            Refuse(values_.At(*LineValues::Find(component.Lines, name)),
                   "there is no child " + Quoted(first));
    }
    component.Uses = UsesOf(plan);
    return plan;
}

void ComponentSource::ReadField(const Line& line, ComponentPlan& plan) const {
    // Kind, Size, Controllers and Transitions are let through without effect, as they are read
    // elsewhere. A Panel outside a combo falls through to the refusal, and so would a Colours
    // line, which ColourVersion::InColour has to take out before.
    const std::string& name = line.Name;
    if (name == "Clipped")
        plan.IsClipped = values_.IsYes(line);
    else if (name == "Mode")
        plan.Mode = values_.Choose<ButtonMode>(line, {"plain", "check", "choice"});
    else if (name == "Scrolls")
        plan.Scrolls = values_.Choose<Scrolls>(line, {"no", "down", "across", "both"});
    else if (name == "Panel" && plan.Kind == NodeKind::ComboBox)
        plan.Panel = values_.ComponentOf(line);
    else if (name == "Frame")
        plan.Frame = line.Value;
    else if (name == "Close")
        plan.CloseButton = line.Value;
    else if (name == "Address")
        plan.Address = line.Value;
    else if (name == "Notes")
        plan.Notes = line.Value;
    else if (name != "Kind" && name != "Size" && name != "Controllers" && name != "Transitions")
        Refuse(values_.At(line), "a component has no " + Quoted(name));
}

void ComponentSource::CheckName(const Line& line, std::string_view what) {
    if (line.Name.empty()) Refuse(values_.At(line), std::string(what) + " needs a name");
    if (line.Name.find('/') != std::string::npos)
        Refuse(values_.At(line), "a name has no \"/\", which begins another one");
    // emplace keeps an entry that is already there, so `former` leads to the line that took the
    // name first. A child and a controller cannot share a name either.
    const auto [former, isNew] = names_.emplace(line.Name, line.Line);
    if (!isNew)
        Refuse(values_.At(line),
               "the name " + Quoted(line.Name) + " is taken by line " + std::to_string(former->second));
}

void ComponentSource::ReadControllers(const Line& lines, ComponentPlan& plan) {
    for (const Line& line : lines.Parts) {
        CheckName(line, "a controller");
        ControllerPlan controller{.Name = line.Name, .Pages = {}};
        for (const std::string_view page : WordsOf(line.Value)) {
            // Pages are found by name and then known by their index, so a second page of the same
            // name could not be reached.
            if (std::ranges::find(controller.Pages, page) != controller.Pages.end())
                Refuse(values_.At(line), "the page " + Quoted(page) + " is there twice");
            controller.Pages.emplace_back(page);
        }
        // PageSource keeps the pages on which a child is shown as bits of a 64-bit number, and
        // page 63 has the last bit. At least one page is needed, since the first one shows at
        // first.
        if (controller.Pages.empty() || controller.Pages.size() > 64)
            Refuse(values_.At(line), "a controller has 1 to 64 pages");
        plan.Controllers.push_back(std::move(controller));
    }
}

}  // namespace Art
