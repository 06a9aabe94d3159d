#include "framework/uikit/nodes/PageLinks.h"

#include <algorithm>

#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"

namespace Kui {

void PageLinks::Add(const std::shared_ptr<Node>& node, const NodePlan& plan) {
    if (plan.Shown.empty() && plan.Changes.empty() && plan.SelectsController < 0) return;
    linked_.push_back(std::make_shared<Linked>(
        Linked{node, &plan, std::vector<std::optional<PropertyValue>>(plan.Changes.size())}));
}

void PageLinks::Show(std::size_t controller, const std::vector<int>& pages) {
    for (std::size_t i = 0; i < linked_.size(); ++i) {
        const std::shared_ptr<Linked> linked = linked_[i];
        if (const auto node = linked->Node.lock()) Show(*linked, *node, controller, pages);
    }
}

void PageLinks::Show(Linked& linked, Node& node, std::size_t controller, const std::vector<int>& pages) {
    const NodePlan& plan = *linked.Plan;
    const auto isOn = [&](const ShownOnPages& shown) {
        const int page = pages[shown.Controller];
        return page >= 0 && page < 64 && (shown.Pages >> page & 1) != 0;
    };
    node.SetShownByPages(std::ranges::all_of(plan.Shown, isOn));

    for (std::size_t i = 0; i < plan.Changes.size(); ++i) {
        const ChangedByPages& change = plan.Changes[i];
        if (change.Controller != controller) continue;
        std::optional<PropertyValue>& own = linked.Own[i];
        const auto found = std::ranges::find(change.Pages, pages[controller],
                                             [](const auto& page) { return static_cast<int>(page.Page); });
        if (found != change.Pages.end()) {
            if (!own) own = Get(node, change.What);
            Set(node, change.What, found->Value);
        } else if (own) {
            Set(node, change.What, *std::exchange(own, std::nullopt));
        }
    }

    if (plan.SelectsController != static_cast<int>(controller)) return;
    if (auto* const button = dynamic_cast<Button*>(&node))
        button->SetSelected(pages[controller] == plan.SelectsPage);
    else if (auto* const list = dynamic_cast<List*>(&node))
        list->Select(pages[controller]);
}

PageLinks::Page PageLinks::SelectedBy(const Node& node) const {
    for (const auto& linked : linked_)
        if (linked->Node.lock().get() == &node)
            return {linked->Plan->SelectsController, linked->Plan->SelectsPage};
    return {};
}

}  // namespace Kui
