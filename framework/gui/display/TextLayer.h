#pragma once

#include <cstdint>
#include <string_view>

#include "base/geometry/Rectangle.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/gui/display/Color.h"
#include "framework/gui/display/Drawing.schema.h"
#include "framework/gui/display/Image.h"

namespace Varnis::GUI::Display {

// A text as a picture, made by GraphicsDriver::CreateTextLayer. After a change the text is drawn again by the
// next GetBuffer. The code that asked for the layer disposes it.
class TextLayer : public Disposable {
public:
    // The colour of the text while the layer is not enabled.
    static Color DefaultDisableTextColorRGBA;

    // Counts the layers of all drivers.
    static TypeAllocRecorder& Alloc();

    ~TextLayer() override;

    const Varnis::Text& Text() const noexcept { return mText; }
    void SetText(const Varnis::Text& value) { Change(mText, value); }
    // At least 1.
    float FontSize() const noexcept { return mFontSize; }
    void SetFontSize(float value);
    FontStyle TextFontStyle() const noexcept { return mFontStyle; }
    void SetTextFontStyle(FontStyle value) { Change(mFontStyle, value); }
    bool IsEnable() const noexcept { return isEnable; }
    void SetIsEnable(bool value) { Change(isEnable, value); }

    Color FontColor() const noexcept { return mFontColorRGBA; }
    void SetFontColor(Color value) { Change(mFontColorRGBA, value); }
    // `rgb` is 0x00RRGGBB, `alpha` is between 0.0 and 1.0.
    void SetFontColor(std::int32_t rgb, float alpha);

    // The border or shadow of the letters, as a number of TextBorderCount.
    std::int32_t BorderTime() const noexcept { return mBorderTime; }
    void SetBorderTime(std::int32_t value) { Change(mBorderTime, value); }
    Color BorderColor() const noexcept { return mBorderColorRGBA; }
    void SetBorderColor(Color value) { Change(mBorderColorRGBA, value); }
    // `rgb` is 0x00RRGGBB; an `alpha` of 0 is transparent, 1 is opaque.
    void SetBorderColor(std::int32_t rgb, std::int32_t alpha);

    // The wanted size, which is passed to the driver.
    Geometry::Vector2 ExpectSize() const noexcept { return mExpectSize; }
    void SetExpectSize(const Geometry::Vector2& value) { Change(mExpectSize, value); }

    // The size of the text as it was last drawn.
    float Width() const noexcept { return mBounds.Width; }
    float Height() const noexcept { return mBounds.Height; }

    // Draws the text if it has changed. Null for a text without letters.
    virtual Ref<Image> GetBuffer() = 0;

protected:
    // The layer is counted as `className`: a literal, the name of its own class.
    TextLayer(Varnis::Text text, std::int32_t size, FontStyle style, std::string_view className);

    // An override releases the picture and also calls this function.
    void Disposing() override;

    Varnis::Text mText;
    Color mFontColorRGBA = 0xFFFFFFFF;
    Color mBorderColorRGBA = 0x000000FF;
    std::int32_t mBorderTime = 8;
    Geometry::Vector2 mExpectSize;
    float mFontSize;
    FontStyle mFontStyle;
    Geometry::RectangleF mBounds;
    bool isDirty = true;
    bool isEnable = true;

private:
    template <class T>
    void Change(T& field, const T& value) {
        if (field == value) return;
        field = value;
        isDirty = true;
    }

    const std::string_view className_;
};

}  // namespace Varnis::GUI::Display
