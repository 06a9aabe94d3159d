#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/uikit/packages/Plans.h"

namespace Kui {

// What the source of a component ties to the pages of its controllers: which children show, what looks
// different about them, and which buttons are selected. This needs no listeners, so clearing those changes
// nothing here.
//
// A page only lends its values: while it shows, the node has them; afterwards it has its own again.
class PageLinks {
public:
    // `plan` has to outlive this object.
    void Add(const std::shared_ptr<Node>& node, const NodePlan& plan);
    // Shows the current page of `controller`. `pages` are the current pages of all controllers in their
    // order, with -1 for none.
    void Show(std::size_t controller, const std::vector<int>& pages);
    // The page that a tap on a child selects. Controller is -1 if there is none. For a list, Index is -1,
    // since the number of the chosen row is the page.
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
        // For each change, the node's own value while a page has replaced it; otherwise empty.
        std::vector<std::optional<PropertyValue>> Own;
    };

    static void Show(Linked& linked, Node& node, std::size_t controller, const std::vector<int>& pages);

    // Shared, since listeners may dispose the component, and so clear this list, while a page is being shown.
    std::vector<std::shared_ptr<Linked>> linked_;
};

}  // namespace Kui
