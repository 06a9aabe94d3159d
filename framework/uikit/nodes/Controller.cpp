/*
 * Changes the page of a component in two steps: SelectSilently stores the index and has the
 * component show it, and Select then tells the listeners if the page is another one. Without a
 * component, nothing is selected.
 */
#include "framework/uikit/nodes/Controller.h"

#include <algorithm>

#include "framework/uikit/nodes/Component.h"

namespace Kui {

std::string Controller::SelectedPage() const {
    return selected_ < 0 ? std::string() : pages_[selected_];
}

int Controller::IndexOf(std::string_view page) const {
    const auto found = std::ranges::find(pages_, page);
    if (found != pages_.end()) return static_cast<int>(found - pages_.begin());
    if (component_) MissingNames::Add(*component_, name_ + "/" + std::string(page), "page");
    return -1;
}

void Controller::Select(int page) {
    const int former = selected_;
    SelectSilently(page);
    if (selected_ != former) TellChange();
}

void Controller::Select(std::string_view page) {
    Select(IndexOf(page));
}

void Controller::SelectSilently(int page) {
    if (!component_) return;
    // With three pages, 0 to 2 are valid, so 3 is recorded and selects no page.
    if (page >= static_cast<int>(pages_.size())) {
        MissingNames::Add(*component_, name_ + "/" + std::to_string(page), "page");
        page = -1;
    }
    if (std::max(page, -1) == selected_) return;
    // Stored first, since ShowPages reads the page of each controller, this one included.
    selected_ = std::max(page, -1);
    // Held here, since a listener to a new size or place may release the component.
    const Ref<Node> held = component_->shared_from_this();
    component_->ShowPages(*this);
}

void Controller::TellChange() {
    if (component_) component_->TellTo(onChange_, selected_);
}

}  // namespace Kui
