#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/events/EventListener.h"

namespace Kui {

class Component;

// Chooses one of several pages of a component. Its source says what shows on each, and what looks different
// there. Starts a call by showing the new page; then its listeners hear of it.
class Controller {
public:
    Controller(std::string name, std::vector<std::string> pages, int selected)
        : name_(std::move(name)), pages_(std::move(pages)), selected_(selected) {}

    const std::string& Name() const noexcept { return name_; }
    const std::vector<std::string>& Pages() const noexcept { return pages_; }

    // -1 for no page.
    int Selected() const noexcept { return selected_; }
    // Empty for no page.
    std::string SelectedPage() const;

    // The present page again is no change. A negative index selects none, and so does one beyond the last
    // page or an unknown name, which leaves a record (MissingNames.h).
    void Select(int page);
    void Select(std::string_view page);
    void SelectSilently(int page);

    // The context's value is an int: the new page.
    EventListener& OnChange() noexcept { return onChange_; }
    // Without a change.
    void TellChange();

private:
    friend class Component;
    friend class Packages;

    int IndexOf(std::string_view page) const;

    const std::string name_;
    const std::vector<std::string> pages_;
    int selected_;
    EventListener onChange_{Events::Changed};
    // Null when it is disposed of.
    Component* component_ = nullptr;
};

}  // namespace Kui
