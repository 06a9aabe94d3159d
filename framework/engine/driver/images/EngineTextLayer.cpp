/*
 * Has the platform write a text into a texture and keeps it as a picture until the layer is marked
 * dirty. GetBuffer refreshes first, so its caller gets the picture for the present text.
 */
#include "framework/engine/driver/images/EngineTextLayer.h"

#include <utility>

#include "base/geometry/numbers/Numbers.h"
#include "framework/engine/driver/EngineDriver.h"

namespace Varnis::Engine3D::Impl {

EngineTextLayer::EngineTextLayer(const Varnis::Text& text, GUI::Display::FontStyle style, float size)
    : TextLayer(text, TruncateTo<std::int32_t>(size), style, "EngineTextLayer") {}

Ref<GUI::Display::Image> EngineTextLayer::GetBuffer() {
    Refresh();
    return mBuffer;
}

void EngineTextLayer::Refresh() {
    // The flag is cleared before the work, so an empty text or a platform that gives no texture is
    // not tried again until something marks the layer dirty.
    if (!std::exchange(isDirty, false)) return;
    DisposeBuffer();
    mBounds = {};
    if (mText.IsNullOrEmpty()) return;

    int width = 0, height = 0;
    auto texture = EngineDriver::Platform().SysFontTexture(
        mText, mFontStyle, mFontSize, isEnable ? mFontColorRGBA : DefaultDisableTextColorRGBA, mBorderTime,
        mBorderColorRGBA, mExpectSize, width, height);
    if (!texture) return;
    mBounds = {0, 0, static_cast<float>(width), static_cast<float>(height)};
    // The empty path means that ReleaseTexture does not drop this texture.
    mBuffer = MakeRef<EngineImage>(std::move(texture), width, height, mText.Str(), "");
}

void EngineTextLayer::DisposeBuffer() {
    if (const auto buffer = std::exchange(mBuffer, nullptr)) buffer->Dispose();
}

void EngineTextLayer::Disposing() {
    DisposeBuffer();
    TextLayer::Disposing();
}

}  // namespace Varnis::Engine3D::Impl
