/*
 * Changes what simple screen elements hold and reports what the user would notice. Setters return
 * early or stay silent when nothing visible changes; otherwise they store the value and pass a
 * line to ShowChange, which puts the object's name in front. Clicks go to subscribers through the
 * main thread's queue of the frame loop.
 */
#include "platform/engine/scene/Widgets.h"

#include <cmath>

#include "platform/engine/Application.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

bool Widget::IsVisible() const noexcept {
    return Object().IsActive();
}

void Widget::SetVisible(bool visible) {
    if (visible == IsVisible()) return;
    Object().SetActive(visible);
    ShowChange(visible ? "shown" : "hidden");
}

void Widget::ShowChange(std::string_view change) const {
    Application::Current().Show(Object().Name() + ": " + std::string(change));
}

void RawImage::SetPicture(std::shared_ptr<const Texture> picture) {
    // Compares pointers, not pixels.
    if (picture == picture_) return;
    picture_ = std::move(picture);
    ShowChange(picture_ != nullptr ? "picture of " + std::to_string(picture_->Width()) + " x " +
                                         std::to_string(picture_->Height())
                                   : "no picture");
}

void TextLine::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    ShowChange(text_);
}

void Slider::SetValue(float value) {
    // Also true for NaN.
    if (!(value > 0)) value = 0;
    if (value > 1) value = 1;
    const auto percent = [](float part) { return std::lround(part * 100); };
    // Compared before value_ is overwritten. Going from 0.501 to 0.504 stores the value but
    // reports nothing, as both round to 50 %.
    const bool isSeen = percent(value) != percent(value_);
    value_ = value;
    if (isSeen) ShowChange(std::to_string(percent(value)) + " %");
}

void Button::Click() {
    // Visibility is tested at the click, not when the actions run.
    if (IsVisible()) Application::Current().Loop().MainThread()->Raise(clicked_);
}

}  // namespace Engine
