#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/events/Event.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// What a player sees and touches on a plain screen. Without a window, each change goes as a line to
// Application::Show.
class Widget : public Component {
public:
    using Component::Component;

    // Hidden, the whole object is switched off.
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
    // Values below 0 and above 1 become 0 and 1; what is no number becomes 0.
    void SetValue(float value);

private:
    float value_ = 0;
};

class Button final : public Widget {
public:
    using Widget::Widget;

    // Calls `action` at each click, after those that were added before, for as long as the subscription is
    // kept.
    [[nodiscard]] Varnis::Subscription OnClick(std::function<void()> action) {
        return clicked_.Subscribe(std::move(action));
    }
    // A hidden button cannot be clicked: nothing happens.
    void Click();

private:
    Varnis::Event<> clicked_;
};

}  // namespace Engine
