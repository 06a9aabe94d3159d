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

// Something that text can be typed into.
class ITextInput {
public:
    virtual ~ITextInput() = default;
};

// Makes pictures, texts and vertices for the 2D runtime. An engine brings its own, and the one that was made
// last counts. Main thread only. Positions in texts count UTF-16 units.
class GraphicsDriver {
public:
    virtual ~GraphicsDriver();
    GraphicsDriver(const GraphicsDriver&) = delete;
    GraphicsDriver& operator=(const GraphicsDriver&) = delete;

    // Null when there is none.
    static GraphicsDriver* Instance() noexcept;
    // For those who cannot go on without one: none raises NullReferenceException.
    static GraphicsDriver& Needed();

    // For drivers that report what should hold and does not.
    virtual void Assert(bool, std::string_view) {}
    // The keyboard of the device.
    virtual void OpenIME(ITextInput&) {}
    virtual void CloseIME() {}

    // Whether the character that begins there takes two units, and how many it takes. The half of a pair
    // counts as one unit only at the end of the text.
    virtual bool IsEmoji(std::string_view text, int i, int& len) const;

    // Where to end a line whose last place is at `splitIndex`, which is above 0 and within the text: behind
    // the last blank before it, or at 0 when there is none. False when the word there is too long to move to
    // the next line as a whole, or when no word follows.
    virtual bool TestTextSpellBreak(std::string_view regionText, int splitIndex, int& spellSplitIndex) const;

    // Whether a text in the system's font is wider than `testWidth`, and its size.
    virtual bool TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime,
                                   float testWidth, float& realWidth, float& realHeight) = 0;

    // The widths of all its beginnings, one for each unit, and its height: what TestTextLineBreak says of
    // each. A driver that knows them all at once replaces it, since that takes longer the longer the text is.
    virtual void MeasureBeginnings(const Text& text, float size, FontStyle style, int borderTime,
                                   std::vector<float>& widths, float& height);

    // Where the first letter or digit begins, of any script; npos when there is none.
    static std::size_t FindWord(std::string_view text);

    // Loads the pixels again that the picture has released. Pictures of other drivers stay as they are.
    virtual void ReloadImage(Image& img) = 0;

    // From a resource by its path, from a file in a stream or in a part of memory. Null when there is none.
    virtual Ref<Image> CreateImage(std::string_view resource) = 0;
    virtual Ref<Image> CreateImage(const Ref<IO::Stream>& stream) = 0;
    virtual Ref<Image> CreateImage(std::span<const std::uint8_t> imageData, int imageOffset,
                                   int imageLength) = 0;
    // From pixels (Color), or without any of them: a transparent one.
    virtual Ref<Image> CreateRGBImage(int width, int height, std::span<const std::uint32_t> rgba) = 0;
    virtual Ref<Image> CreateRGBImage(int width, int height);

    virtual Ref<TextLayer> CreateTextLayer(const Text& text, float size, FontStyle style) = 0;
    // Empty, with room for so many vertices.
    virtual Ref<VertexBuffer> CreateVertexBuffer(int capacity) = 0;

protected:
    GraphicsDriver();

    // The longest word that TestTextSpellBreak moves to the next line. Below 1 it moves none.
    int MAX_WORDS_CHAR_COUNT = 16;
};

}  // namespace Varnis::GUI::Display
