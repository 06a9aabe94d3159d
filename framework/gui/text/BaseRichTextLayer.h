#pragma once

#include <memory>
#include <vector>

#include "base/events/Event.h"
#include "framework/gui/cell/CPJResource.h"
#include "framework/gui/text/AttributedString.h"

namespace Varnis::GUI::RichText {

// An image, and where a clip lies in it.
struct TImageRegion {
    Ref<Display::Image> image;
    float sx = 0, sy = 0, sw = 0, sh = 0;
};

// Letters of a layer that are alike and stand in one line.
class Region {
public:
    using Attributes = Ref<TextAttribute>;

    // Letters from `start` up to, not including, `end`. All regions share the text.
    Region(std::shared_ptr<const std::u16string> text, int start, int end, Attributes attribute);
    ~Region() { SetBuffer(nullptr); }
    Region(const Region&) = delete;
    Region& operator=(const Region&) = delete;

    int CharStartIndex() const noexcept { return start_; }
    int CharEndIndex() const noexcept { return end_; }
    int CharCount() const noexcept { return end_ - start_; }
    std::u16string_view Units() const;
    std::string Text() const;
    bool IsBreak() const { return Units().ends_with(u'\n'); }
    const Attributes& Attribute() const noexcept { return attribute_; }
    // A part of it: its units from `begin` up to, not including, `end`.
    Ref<Region> Part(int begin, int end) const {
        return MakeRef<Region>(text_, start_ + begin, start_ + end, attribute_);
    }

    // In the layer.
    Geometry::RectangleF Bounds;
    int Index = 0;

    // What draws it. One that comes from the attribute belongs to that; another one is disposed of when it
    // goes.
    const Ref<Drawable>& Buffer() const noexcept { return buffer_; }
    void SetBuffer(const Ref<Drawable>& value);

private:
    std::shared_ptr<const std::u16string> text_;
    int start_;
    int end_;
    Attributes attribute_;
    Ref<Drawable> buffer_;
};

// A text in lines of a given width. It places the letters and remembers what draws them; RichTextLayer.h
// makes that.
//
// Lines end between words where they can, and else at the letter that no longer fits. A single wide letter
// may still reach over the edge, and a pair of units is never parted. Letters stand on the bottom of their
// line. Changes take effect at once, and what one knew of regions and lines is out of date then.
class BaseRichTextLayer : public Disposable {
public:
    using RectangleF = Geometry::RectangleF;

    struct Line {
        int Index = 0;
        RectangleF Bounds;
        std::vector<Ref<Region>> Regions;
        RichTextAlignment Anchor = RichTextAlignment::taNA;
    };

    BaseRichTextLayer(float width, RichTextAlignment anchor) : width_(width), alignment_(anchor) {}

    // After each time that lines were placed.
    Event<BaseRichTextLayer&> EndResetLines;

    // An equal text changes nothing. Whoever changes the text afterwards gives it back as another object.
    BaseRichTextLayer& SetString(const Ref<AttributedString>& text);
    const Ref<AttributedString>& GetText() const noexcept { return text_; }
    int TextLength() const { return text_->Length(); }

    float Width() const noexcept { return width_; }
    BaseRichTextLayer& SetWidth(float width);
    // Of lines that say nothing themselves.
    RichTextAlignment Alignment() const noexcept { return alignment_; }
    BaseRichTextLayer& SetAnchor(RichTextAlignment anchor);
    bool IsMultiline() const noexcept { return isMultiline_; }
    BaseRichTextLayer& SetEnableMultiline(bool multiline);
    // Of letters that say nothing themselves.
    int BorderCount() const noexcept { return borderCount_; }
    Display::Color BorderColor() const noexcept { return borderColor_; }
    BaseRichTextLayer& SetBorder(int count, Display::Color color);
    // Between lines, or above 0 from the top of one to the next.
    float LineSpace() const noexcept { return lineSpace_; }
    BaseRichTextLayer& SetLineSpace(float space);
    float FixedLineSpace() const noexcept { return fixedLineSpace_; }
    BaseRichTextLayer& SetFixedLineSpace(float space);
    // Above 0, the height of every line from the next change on.
    void SetIgnoreSpace(float space) noexcept { ignoreSpace_ = space; }
    bool IsEnable() const noexcept { return isEnable_; }
    void SetIsEnable(bool value);

    float ContentWidth() const noexcept { return contentWidth_; }
    float ContentHeight() const noexcept { return contentHeight_; }
    const std::vector<Line>& AllLines() const noexcept { return lines_; }
    const std::vector<Ref<Region>>& AllRegions() const noexcept { return regions_; }
    // The first that begins there or later; null when there is none.
    Ref<Region> GetRegion(int charIndex) const;

    // What shows of a window of the text, `deltaMS` after the last time. Everything moves by (dx, dy).
    virtual void Render(Display::Graphics& g, float dx, float dy, float dw, float dh, float sx, float sy,
                        int deltaMS);
    void Render(Display::Graphics& g, float dx, float dy) {
        Render(g, dx, dy, width_, contentHeight_, 0, 0, 0);
    }

    // Moves all regions to the bottom of a chat bubble of that height, until lines are placed anew. What
    // begins with a "T" stands in the middle of its line, and further lines go below the bubble.
    void FitIntoBubble(int height);

    // The region there, whose attribute may have a link; null when there is none.
    Ref<Region> Click(float cx, float cy) const;

protected:
    void Disposing() override;

    virtual void OnDrawRegion(Display::Graphics&, const Region&, float /*px*/, float /*py*/) {}
    virtual void OnDrawLine(Display::Graphics&, const Line&, float /*px*/, float /*py*/) {}

    // By paths. Null for what cannot be found.
    virtual Ref<Display::Image> AddImage(const std::string& path) = 0;
    virtual Ref<Cell::CPJResource> AddCPJResource(const std::string& path) = 0;
    // Each makes what draws a region.
    virtual Ref<Drawable> CreateDrawable(const Region& region, const TImageRegion& image) = 0;
    virtual Ref<Drawable> CreateDrawable(const Region& region,
                                         const Cell::Game::TSpriteMetaAnimateFrame& sprite) = 0;
    virtual Ref<Drawable> CreateDrawable(const Region& region, const std::string& text) = 0;

private:
    using Sprite = Cell::Game::TSpriteMetaAnimateFrame;
    struct Size {
        float Width = 0, Height = 0;
    };
    // How many units of a region fit, and the size of the region or of what fits.
    struct Fitting {
        int Units = 0;
        Size Bounds;
    };
    // What has been looked for. Nothing without a picture.
    template <class Found>
    using Cache = HashMap<std::string, std::optional<Found>>;

    void ResetChars();
    std::vector<Ref<Region>> CutIntoRegions();
    void BuildLines(const std::vector<Ref<Region>>& runs);
    void ResetLines();

    // What stands in the place of a letter, if it is no letter.
    std::optional<Size> SizeOfUnit(const TextAttribute& ta);
    // A word moves on as a whole unless it is the first one of its line.
    Fitting Fit(const Region& region, float width, bool isFirst);
    void Measure(std::u16string_view text, const TextAttribute& ta, const std::optional<Size>& unit,
                 float& height);
    // Where to end a line of a region whose last place is at `split`; 0 when the whole region moves on.
    int EndOfWord(const Region& region, int split);
    std::optional<TImageRegion> FindImage(const std::string& reference);
    std::optional<Sprite> FindSprite(const std::string& reference);
    void MakeDrawables();

    Ref<AttributedString> text_ = MakeRef<AttributedString>();
    float width_;
    RichTextAlignment alignment_;
    bool isMultiline_ = true;
    int borderCount_ = 0;
    Display::Color borderColor_;
    float lineSpace_ = 0;
    float fixedLineSpace_ = 0;
    float ignoreSpace_ = 0;
    bool isEnable_ = true;

    std::shared_ptr<const std::u16string> units_;  // which all regions share
    std::vector<Ref<Region>> regions_;
    std::vector<Line> lines_;
    float contentWidth_ = 0;
    float contentHeight_ = 0;
    bool lacksDrawables_ = true;
    Cache<TImageRegion> images_;
    Cache<Sprite> sprites_;

    std::vector<float> widths_;  // of the beginnings that were measured last
    float usualUnit_ = 10;       // how wide they were
    // Between these places of the text there is no word.
    int noWordFrom_ = 0;
    int noWordTo_ = 0;
};

}  // namespace Varnis::GUI::RichText
