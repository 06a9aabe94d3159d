/*
 * Limits and converts the values given to a text layer before Change compares them with the old
 * ones and marks the layer dirty if they differ. The constructor stores its values directly, as a
 * new layer is dirty anyway.
 */
#include "framework/gui/display/TextLayer.h"

#include <algorithm>
#include <utility>

#include "base/geometry/numbers/Numbers.h"

namespace Varnis::GUI::Display {

Color TextLayer::DefaultDisableTextColorRGBA = 0x808080FF;

TypeAllocRecorder& TextLayer::Alloc() {
    static auto& recorder = *new TypeAllocRecorder("TextLayer");
    return recorder;
}

TextLayer::TextLayer(Varnis::Text text, std::int32_t size, FontStyle style, std::string_view className)
    : mText(std::move(text)),
      mFontSize(static_cast<float>(std::max(1, size))),
      mFontStyle(style),
      className_(className) {
    Alloc().RecordConstructor(className_);
}

TextLayer::~TextLayer() {
    Alloc().RecordDestructor(className_);
}

void TextLayer::Disposing() {
    Alloc().RecordDispose(className_);
}

// NaN also becomes 1, because std::max keeps its first argument when the comparison fails.
void TextLayer::SetFontSize(float value) {
    Change(mFontSize, std::max(1.0f, value));
}

void TextLayer::SetFontColor(std::int32_t rgb, float alpha) {
    const auto byte = TruncateTo<std::int32_t>(std::min(alpha * 255, 255.0f));
    SetFontColor(Color::toRGBA(static_cast<std::uint32_t>(rgb), byte));
}

// `alpha` is a whole number and not a byte: 1 gives 255, and 2 gives 510, which is cut to 255.
void TextLayer::SetBorderColor(std::int32_t rgb, std::int32_t alpha) {
    SetBorderColor(Color::toRGBA(static_cast<std::uint32_t>(rgb), std::min(alpha * 255, 255)));
}

}  // namespace Varnis::GUI::Display
