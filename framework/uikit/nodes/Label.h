#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Kui {

// A component about one thing: its text stands in the child "title", its picture in the child "icon".
class Label : public Component {
public:
    std::string Text() const override;
    void SetText(std::string text) override;
    std::string Icon() const override;
    void SetIcon(const std::string& address) override;
    // That of its title.
    std::string Style() const override;
    void SetStyle(const std::string& name) override;
};

}  // namespace Kui
