#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"
#include "framework/gui/display/Image.h"
#include "framework/gui/display/TextLayer.h"
#include "framework/gui/display/VertexBuffer.h"

namespace Varnis::GUI::Display {

// A field into which text can be typed.
class ITextInput {
public:
    virtual ~ITextInput() = default;
};

// Makes pictures, texts and vertices for the 2D runtime. An engine derives a driver of its own; the one that
// was made last is used. Only for the main thread. Positions in texts count UTF-16 units.
class GraphicsDriver {
public:
    virtual ~GraphicsDriver();
    GraphicsDriver(const GraphicsDriver&) = delete;
    GraphicsDriver& operator=(const GraphicsDriver&) = delete;

    // Null if there is no driver.
    static GraphicsDriver* Instance() noexcept;
    // For code that cannot go on without a driver: raises NullReferenceException if there is none.
    static GraphicsDriver& Needed();

    // Receives conditions that should hold, so that a driver can report broken ones.
    virtual void Assert(bool, std::string_view) {}
    // Open and close the keyboard of the device.
    virtual void OpenIME(ITextInput&) {}
    virtual void CloseIME() {}

    // Whether the character at `i` takes two UTF-16 units; `len` gets their number. The first half of
    // a surrogate pair counts as one unit only at the end of the text.
    virtual bool IsEmoji(std::string_view text, int i, int& len) const;

    // Finds the place to end a line that is full at `splitIndex`, which must be above 0 and inside the text:
    // behind the last blank before it, or 0 if there is none. False if the word there is too long to move to
    // the next line as a whole, or if no word follows.
    virtual bool TestTextSpellBreak(std::string_view regionText, int splitIndex, int& spellSplitIndex) const;

    // Whether a text in the system's font is wider than `testWidth`. Also gives the size of the text.
    virtual bool TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime,
                                   float testWidth, float& realWidth, float& realHeight) = 0;

    // The width of each beginning of the text, one for each UTF-16 unit, and the height, as TestTextLineBreak
    // gives them. This takes very long for long texts, so a driver that knows all widths at once overrides
    // it.
    virtual void MeasureBeginnings(const Text& text, float size, FontStyle style, int borderTime,
                                   std::vector<float>& widths, float& height);

    // The byte at which the first letter or digit of any script begins, or npos.
    static std::size_t FindWord(std::string_view text);

    // Loads the pixels again that a picture has released. Ignores pictures of other drivers.
    virtual void ReloadImage(Image& img) = 0;

    // Load a picture from a resource, from a file in a stream, or from a part of memory. Null if there is
    // none.
    virtual Ref<Image> CreateImage(std::string_view resource) = 0;
    virtual Ref<Image> CreateImage(const Ref<IO::Stream>& stream) = 0;
    virtual Ref<Image> CreateImage(std::span<const std::uint8_t> imageData, int imageOffset,
                                   int imageLength) = 0;
    // Make a picture from pixels (see Color), or a transparent one.
    virtual Ref<Image> CreateRGBImage(int width, int height, std::span<const std::uint32_t> rgba) = 0;
    virtual Ref<Image> CreateRGBImage(int width, int height);

    virtual Ref<TextLayer> CreateTextLayer(const Text& text, float size, FontStyle style) = 0;
    // An empty buffer with room for `capacity` vertices.
    virtual Ref<VertexBuffer> CreateVertexBuffer(int capacity) = 0;

protected:
    GraphicsDriver();

    // The longest word, in UTF-16 units, that TestTextSpellBreak moves to the next line. Below 1 it moves
    // none.
    int MAX_WORDS_CHAR_COUNT = 16;
};

}  // namespace Varnis::GUI::Display
