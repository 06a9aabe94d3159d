#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/uikit/packages/Plans.h"

namespace Kui {

// What the source of a component ties to the pages of its controllers: which children show, what looks
// different about them, and which buttons are selected. Listeners have no part in it, so clearing those
// changes nothing here.
//
// A page lends its values: while it shows, the node has them; afterwards it has its own again.
class PageLinks {
public:
    // `plan` has to outlive this.
    void Add(const std::shared_ptr<Node>& node, const NodePlan& plan);
    // The pages of all controllers in their order; -1 for none.
    void Show(std::size_t controller, const std::vector<int>& pages);
    // A tap on this child selects its page. Its controller, or -1. A list has no index: its row is the page.
    struct Page {
        int Controller = -1;
        int Index = -1;
    };
    Page SelectedBy(const Node& node) const;

    void Clear() noexcept { linked_.clear(); }

private:
    struct Linked {
        std::weak_ptr<Kui::Node> Node;
        const NodePlan* Plan;
        // For each change, what the node has on other pages. Empty while it has it.
        std::vector<std::optional<PropertyValue>> Own;
    };

    static void Show(Linked& linked, Node& node, std::size_t controller, const std::vector<int>& pages);

    // Listeners may dispose of the component, and so clear this, while a page is being shown.
    std::vector<std::shared_ptr<Linked>> linked_;
};

}  // namespace Kui
