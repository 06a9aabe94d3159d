#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Kui {

// A component for one thing. Its child "title" shows the text, its child "icon" the picture.
class Label : public Component {
public:
    std::string Text() const override;
    void SetText(std::string text) override;
    std::string Icon() const override;
    void SetIcon(const std::string& address) override;
    // The style of the child "title".
    std::string Style() const override;
    void SetStyle(const std::string& name) override;
};

}  // namespace Kui
