#include <fstream>
#include <iterator>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/uikit/MissingNames.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Root.h"

namespace {

using namespace Kui;

// A package with at least one part of each kind, and a component inside another one.
std::vector<std::uint8_t> GoodPackage() {
    PackagePlan plan{.Name = "Test", .Sheets = {{64, 64}}, .Styles = {{.Name = "body"}}};
    plan.Pictures.push_back({.Path = "folder/face",
                             .Address = "5ufu",
                             .X = 8,
                             .Y = 8,
                             .Width = 16,
                             .Height = 16,
                             .Size = {8, 8}});
    ComponentPlan inner{.Path = "inner", .Kind = NodeKind::Button, .Size = {100, 40}, .CloseButton = "title"};
    inner.Controllers = {{"button", {"up", "down", "off"}}, {"state", {"one", "two"}}};
    for (int kind = 0; kind < static_cast<int>(NodeKind::Count); ++kind) {
        NodePlan node{
            .Kind = static_cast<NodeKind>(kind), .Name = "node" + std::to_string(kind), .Size = {9, 9}};
        node.Text = "A text";
        node.Style = "body";
        node.Icon = "ui://Test/face";
        node.Shown = {{1, 1}};
        node.Changes = {{0, Property::Position, {{1, {.Numbers = {1, 2}}}}},
                        {1, Property::Text, {{1, {.Text = "B"}}}}};
        if (node.Kind == NodeKind::List)
            node.List = {{.Row = "ui://Test/row",
                          .Layout = ListLayout::Grid,
                          .Gap = {1, 1},
                          .Rows = {{"one", "A", ""}}}};
        node.Corners = 5;
        node.LineWidth = 2;
        node.Sweep = Sweep::Round;
        node.Value = 30;
        inner.Children.push_back(node);
    }
    const auto goes = [](int child, Property what, const Vector2& to) {
        return TrackPlan{
            static_cast<std::int16_t>(child), what, {{}, {0.5f, {.Numbers = to}, Ease::Overshoot, "end"}}};
    };
    inner.Transitions = {
        {"enter", -1, 0.1f, {goes(0, Property::Position, {50, 50}), goes(-1, Property::Alpha, {1, 0})}},
        {"grow", 0, 0, {goes(1, Property::Size, {90, 90})}}};
    ComponentPlan outer{.Path = "outer", .Size = {400, 400}, .IsClipped = true};
    NodePlan child{
        .Kind = NodeKind::Button, .Name = "child", .Across = Keep::Both, .Item = "ui://Test/inner"};
    child.FirstPages = {{"button", "down"}};
    outer.Children = {child};
    plan.Components = {inner, outer, {.Path = "row", .Kind = NodeKind::Button, .Size = {30, 8}}};
    std::vector<std::uint8_t> bytes = WritePackage(plan);
    // Makes sure that the package itself is valid.
    ReadPackage(bytes);
    return bytes;
}

Fonts::Font& LettersOfTests() {
    static auto& font = *[] {
        std::ifstream file("tests/files/Small.font", std::ios::binary);
        const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
        return new Fonts::Font(Fonts::ReadFont(bytes));
    }();
    return font;
}

void ShowAll(Root& root, const PackagePlan& plan) {
    for (const ComponentPlan& component : plan.Components) {
        const Ref<Component> made = root.Packages().Create("ui://" + plan.Name + "/" + component.Path);
        if (!made) continue;
        root.AddChild(made);
        for (const auto& controller : made->Controllers())
            for (int page = 0; page < static_cast<int>(controller->Pages().size()); ++page)
                controller->Select(page);
        for (const Ref<Node>& child : made->Children())
            if (const auto list = child.As<List>()) {
                list->SetVirtual();
                list->SetCount(50);
                list->ScrollToRow(49);
            }
        for (const auto& transition : made->Transitions()) transition->Play();
        for (int frame = 0; frame < 4; ++frame) {
            root.Step(0.2, 0.2);
            root.Picture();
        }
        made->SetSize({777, 333});
        root.Picture();
        made->Dispose();
    }
}

}  // namespace

// The input changes single bytes of a valid package: two bytes for the place, and one for the new value. If
// the package can still be read, it can also be shown; otherwise it must add nothing.
void Try(std::string_view input) {
    static const std::vector<std::uint8_t> good = GoodPackage();
    std::vector<std::uint8_t> bytes = good;
    for (; input.size() >= 3; input.remove_prefix(3)) {
        const auto at = [&](int index) { return static_cast<std::uint8_t>(input[index]); };
        bytes[(at(0) + 256u * at(1)) % bytes.size()] = at(2);
    }
    const Ref<Root> root = MakeRef<Root>(LettersOfTests());
    const auto load = [](const std::string&, const std::string&) {
        return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(nullptr);
    };
    try {
        root->Packages().Add(bytes, "Test", load);
        ShowAll(*root, ReadPackage(bytes));
    } catch (const Varnis::FormatException&) {
        if (!root->Packages().AddressOf("Test", "inner").empty()) std::abort();
    }
    MissingNames::Take();
}
