#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/events/Event.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// Elements of a flat screen. Each change is reported as a line to Application::Show.
class Widget : public Component {
public:
    using Component::Component;

    // An invisible widget switches its whole object off.
    bool IsVisible() const noexcept;
    void SetVisible(bool visible);

protected:
    void ShowChange(std::string_view change) const;
};

class RawImage final : public Widget {
public:
    using Widget::Widget;

    const std::shared_ptr<const Texture>& Picture() const noexcept { return picture_; }
    void SetPicture(std::shared_ptr<const Texture> picture);

private:
    std::shared_ptr<const Texture> picture_;
};

class TextLine final : public Widget {
public:
    using Widget::Widget;

    const std::string& Text() const noexcept { return text_; }
    void SetText(std::string text);

private:
    std::string text_;
};

class Slider final : public Widget {
public:
    using Widget::Widget;

    float Value() const noexcept { return value_; }
    // Limits the value to 0 to 1; NaN becomes 0.
    void SetValue(float value);

private:
    float value_ = 0;
};

class Button final : public Widget {
public:
    using Widget::Widget;

    // Calls `action` at each click, for as long as the subscription is kept. Actions run in the order in
    // which they were added.
    [[nodiscard]] Varnis::Subscription OnClick(std::function<void()> action) {
        return clicked_.Subscribe(std::move(action));
    }
    // Does nothing while the button is hidden.
    void Click();

private:
    Varnis::Event<> clicked_;
};

}  // namespace Engine
