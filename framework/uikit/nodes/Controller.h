#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/events/EventListener.h"

namespace Kui {

class Component;

// Chooses one of several pages of a component. The source says what shows on each page, and what looks
// different there. The new page is shown first; then the listeners hear of it.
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

    // Selecting the current page again changes nothing. A negative index selects no page. So does an index
    // beyond the last page or an unknown name, which is recorded, see MissingNames.h.
    void Select(int page);
    void Select(std::string_view page);
    void SelectSilently(int page);

    // The value of the event is the new page, as an int.
    EventListener& OnChange() noexcept { return onChange_; }
    // Calls the listeners without a change.
    void TellChange();

private:
    friend class Component;
    friend class Packages;

    int IndexOf(std::string_view page) const;

    const std::string name_;
    const std::vector<std::string> pages_;
    int selected_;
    EventListener onChange_{Events::Changed};
    // Null when the component is disposed.
    Component* component_ = nullptr;
};

}  // namespace Kui
