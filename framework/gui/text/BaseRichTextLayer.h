#pragma once

#include <memory>
#include <vector>

#include "base/events/Event.h"
#include "framework/gui/cell/CPJResource.h"
#include "framework/gui/text/AttributedString.h"

namespace Varnis::GUI::RichText {

// An image, and the part of it that a clip covers, in pixels.
struct TImageRegion {
    Ref<Display::Image> image;
    float sx = 0, sy = 0, sw = 0, sh = 0;
};

// A run of letters in one line that look the same.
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
    // A part of the region: its units from `begin` up to, not including, `end`.
    Ref<Region> Part(int begin, int end) const {
        return MakeRef<Region>(text_, start_ + begin, start_ + end, attribute_);
    }

    // In the coordinates of the layer.
    Geometry::RectangleF Bounds;
    int Index = 0;

    // Draws the region. A drawable from the attribute belongs to the attribute; any other one is disposed
    // when it is replaced.
    const Ref<Drawable>& Buffer() const noexcept { return buffer_; }
    void SetBuffer(const Ref<Drawable>& value);

private:
    std::shared_ptr<const std::u16string> text_;
    int start_;
    int end_;
    Attributes attribute_;
    Ref<Drawable> buffer_;
};

// A text broken into lines of a given width. This class places the letters and keeps the drawables for them;
// RichTextLayer makes these.
//
// A line ends between two words if possible, otherwise at the first letter that does not fit. A single wide
// letter may reach over the edge, and a surrogate pair is never split. Letters stand on the bottom of their
// line. A change takes effect at once, and all regions and lines from before are out of date then.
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

    // Raised each time after lines were placed.
    Event<BaseRichTextLayer&> EndResetLines;

    // A text that equals the present one changes nothing. So after changing a text, pass it as another
    // object.
    BaseRichTextLayer& SetString(const Ref<AttributedString>& text);
    const Ref<AttributedString>& GetText() const noexcept { return text_; }
    int TextLength() const { return text_->Length(); }

    float Width() const noexcept { return width_; }
    BaseRichTextLayer& SetWidth(float width);
    // For lines whose letters have no alignment of their own.
    RichTextAlignment Alignment() const noexcept { return alignment_; }
    BaseRichTextLayer& SetAnchor(RichTextAlignment anchor);
    bool IsMultiline() const noexcept { return isMultiline_; }
    BaseRichTextLayer& SetEnableMultiline(bool multiline);
    // For letters that have no border of their own.
    int BorderCount() const noexcept { return borderCount_; }
    Display::Color BorderColor() const noexcept { return borderColor_; }
    BaseRichTextLayer& SetBorder(int count, Display::Color color);
    // LineSpace is the room between two lines. A FixedLineSpace above 0 replaces it: the distance from the
    // top of one line to the top of the next.
    float LineSpace() const noexcept { return lineSpace_; }
    BaseRichTextLayer& SetLineSpace(float space);
    float FixedLineSpace() const noexcept { return fixedLineSpace_; }
    BaseRichTextLayer& SetFixedLineSpace(float space);
    // If above 0, the height of every line. Takes effect when lines are placed the next time.
    void SetIgnoreSpace(float space) noexcept { ignoreSpace_ = space; }
    bool IsEnable() const noexcept { return isEnable_; }
    void SetIsEnable(bool value);

    float ContentWidth() const noexcept { return contentWidth_; }
    float ContentHeight() const noexcept { return contentHeight_; }
    const std::vector<Line>& AllLines() const noexcept { return lines_; }
    const std::vector<Ref<Region>>& AllRegions() const noexcept { return regions_; }
    // The first region that begins at `charIndex` or later. Null if there is none.
    Ref<Region> GetRegion(int charIndex) const;

    // Draws the lines that lie in a window of the text, which begins at (sx, sy) and has the size dw × dh.
    // Everything is moved by (dx, dy). `deltaMS` is the time since the last call, in milliseconds.
    virtual void Render(Display::Graphics& g, float dx, float dy, float dw, float dh, float sx, float sy,
                        int deltaMS);
    void Render(Display::Graphics& g, float dx, float dy) {
        Render(g, dx, dy, width_, contentHeight_, 0, 0, 0);
    }

    // Moves all regions to the bottom of a chat bubble of this height, until lines are placed again. A region
    // that begins with "T" is put into the middle of its line, and further lines go below the bubble.
    void FitIntoBubble(int height);

    // The region at this place, whose attribute may have a link. Null if there is none.
    Ref<Region> Click(float cx, float cy) const;

protected:
    void Disposing() override;

    virtual void OnDrawRegion(Display::Graphics&, const Region&, float /*px*/, float /*py*/) {}
    virtual void OnDrawLine(Display::Graphics&, const Line&, float /*px*/, float /*py*/) {}

    // Called before the text is cut into regions.
    virtual void OnBeginResetChars() {}
    // Whether a letter with the attribute `ta` joins the region before it, which has `rg`.
    virtual bool TestSplitByAttribute(const TextAttribute& rg, const TextAttribute& ta) { return rg == ta; }
    // Finds the place to end a line that is full at `splitIndex`, so that a word stays whole: 0 if the whole
    // region moves to the next line. False if the line ends at `splitIndex`.
    virtual bool TestSpellBreak(const Region& region, int splitIndex, int& bestSplitIndex);

    // Load a picture or a cell project by its path. Null if it cannot be found.
    virtual Ref<Display::Image> AddImage(const std::string& path) = 0;
    virtual Ref<Cell::CPJResource> AddCPJResource(const std::string& path) = 0;
    // Make the drawable for a region.
    virtual Ref<Drawable> CreateDrawable(const Region& region, const TImageRegion& image) = 0;
    virtual Ref<Drawable> CreateDrawable(const Region& region,
                                         const Cell::Game::TSpriteMetaAnimateFrame& sprite) = 0;
    virtual Ref<Drawable> CreateDrawable(const Region& region, const std::string& text) = 0;

private:
    using Sprite = Cell::Game::TSpriteMetaAnimateFrame;
    struct Size {
        float Width = 0, Height = 0;
    };
    // How many units of a region fit, and the size of the region or of the part that fits.
    struct Fitting {
        int Units = 0;
        Size Bounds;
    };
    // Pictures by the names in the text. An entry without a value was searched for in vain.
    template <class Found>
    using Cache = HashMap<std::string, std::optional<Found>>;

    void ResetChars();
    std::vector<Ref<Region>> CutIntoRegions();
    void BuildLines(const std::vector<Ref<Region>>& runs);
    void ResetLines();

    // The size of what is drawn in place of each letter. Nothing for ordinary letters.
    std::optional<Size> SizeOfUnit(const TextAttribute& ta);
    // Finds how much of a region fits into `width`. A word moves to the next line as a whole, unless it is
    // the first one of its line.
    Fitting Fit(const Region& region, float width, bool isFirst);
    void Measure(std::u16string_view text, const TextAttribute& ta, const std::optional<Size>& unit,
                 float& height);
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

    std::shared_ptr<const std::u16string> units_;  // the text, shared by all regions
    std::vector<Ref<Region>> regions_;
    std::vector<Line> lines_;
    float contentWidth_ = 0;
    float contentHeight_ = 0;
    bool lacksDrawables_ = true;
    Cache<TImageRegion> images_;
    Cache<Sprite> sprites_;

    std::vector<float> widths_;  // widths of the beginnings of the text that was measured last
    float usualUnit_ = 10;       // average width of a unit in that text
    // There is no word between these two places of the text.
    int noWordFrom_ = 0;
    int noWordTo_ = 0;
};

}  // namespace Varnis::GUI::RichText
