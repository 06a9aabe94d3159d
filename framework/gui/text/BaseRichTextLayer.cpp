/*
 * Lays out an attributed string in lines and draws it. ResetChars cuts the text into regions of
 * like attributes, BuildLines measures them with Fit and spreads them over lines, and ResetLines
 * gives lines and regions their places. Setters that can alter a measured size start again at
 * ResetChars, while those that just move things call ResetLines. Drawables are made later:
 * lacksDrawables_ marks them as stale, and the next Render calls MakeDrawables. The image and
 * sprite caches serve both measuring and drawing.
 */
#include "framework/gui/text/BaseRichTextLayer.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/gui/display/GraphicsDriver.h"

namespace Varnis::GUI::RichText {

using Display::GraphicsDriver;

// ---- Regions

Region::Region(std::shared_ptr<const std::u16string> text, int start, int end, Attributes attribute)
    : text_(std::move(text)), start_(start), end_(end), attribute_(std::move(attribute)) {}

std::u16string_view Region::Units() const {
    // The view points into the shared string, so it must not outlive the last owner of that
    // string.
    return std::u16string_view(*text_).substr(static_cast<std::size_t>(start_),
                                              static_cast<std::size_t>(end_ - start_));
}

std::string Region::Text() const {
    return FromUtf16(Units());
}

void Region::SetBuffer(const Ref<Drawable>& value) {
    const Ref<Drawable> former = std::exchange(buffer_, value);
    // The drawable of the attribute is spared, since other regions with the same attribute may
    // show it too.
    if (former && former != value && former != attribute_->drawable) former->Dispose();
}

// ---- What can be set

BaseRichTextLayer& BaseRichTextLayer::SetString(const Ref<AttributedString>& text) {
    if (*text == *text_) return *this;
    text_ = text;
    ResetChars();
    return *this;
}

BaseRichTextLayer& BaseRichTextLayer::SetWidth(float width) {
    if (std::exchange(width_, width) != width) ResetChars();
    return *this;
}

BaseRichTextLayer& BaseRichTextLayer::SetEnableMultiline(bool multiline) {
    if (std::exchange(isMultiline_, multiline) != multiline) ResetChars();
    return *this;
}

BaseRichTextLayer& BaseRichTextLayer::SetBorder(int count, Display::Color color) {
    const bool isSame = count == borderCount_ && color == borderColor_;
    borderCount_ = count;
    borderColor_ = color;
    if (!isSame) ResetChars();
    return *this;
}

BaseRichTextLayer& BaseRichTextLayer::SetAnchor(RichTextAlignment anchor) {
    if (std::exchange(alignment_, anchor) != anchor) ResetLines();
    return *this;
}

BaseRichTextLayer& BaseRichTextLayer::SetLineSpace(float space) {
    if (std::exchange(lineSpace_, space) != space) ResetLines();
    return *this;
}

BaseRichTextLayer& BaseRichTextLayer::SetFixedLineSpace(float space) {
    if (std::exchange(fixedLineSpace_, space) != space) ResetLines();
    return *this;
}

void BaseRichTextLayer::SetIsEnable(bool value) {
    if (std::exchange(isEnable_, value) != value) lacksDrawables_ = true;
}

// ---- Regions and lines

void BaseRichTextLayer::ResetChars() {
    OnBeginResetChars();
    // Names that were searched for in vain are forgotten, because their pictures may have come.
    const auto forgetMissing = [](auto& cache) {
        // The names are collected first, because removing an entry during the loop over the cache
        // could invalidate its iterator.
        std::vector<std::string> missing;
        for (const auto& [reference, found] : cache)
            if (!found) missing.push_back(reference);
        for (const std::string& reference : missing) cache.Remove(reference);
    };
    forgetMissing(images_);
    forgetMissing(sprites_);
    // These positions refer to the former text and would let TestSpellBreak skip words in the new
    // one.
    noWordFrom_ = noWordTo_ = 0;
    regions_.clear();
    lines_.clear();
    BuildLines(CutIntoRegions());
    lacksDrawables_ = true;
    ResetLines();
}

std::vector<Ref<Region>> BaseRichTextLayer::CutIntoRegions() {
    // A changed text gets a new string instead of new contents, because existing regions still
    // look into the former one.
    if (!units_ || *units_ != text_->Units()) units_ = std::make_shared<const std::u16string>(text_->Units());
    std::vector<Ref<Region>> runs;
    const int length = text_->Length();
    for (int start = 0, end; start < length; start = end) {
        const Ref<TextAttribute> attribute = text_->GetAttribute(start);
        // A line break gets a region of its own.
        const auto isBreak = [&](int index) { return isMultiline_ && text_->GetChar(index) == u'\n'; };
        end = start + 1;
        // With several lines, "ab\ncd" in one attribute becomes the regions 0 to 2, 2 to 3 and 3
        // to 5, ends excluded. With a single line, the break stays inside its run. Each unit is
        // compared with the first of the run, not with its neighbour.
        while (!isBreak(start) && end < length && !isBreak(end) &&
               TestSplitByAttribute(*attribute, *text_->GetAttribute(end)))
            ++end;
        runs.push_back(MakeRef<Region>(units_, start, end, attribute));
    }
    return runs;
}

// Fills lines from left to right, with `open` as the line in progress and `used` as its width so
// far. A run that does not fit is cut with Part, and the loop goes on with the rest, so one run
// may yield several regions. Positions stay 0 here, since ResetLines sets them.
void BaseRichTextLayer::BuildLines(const std::vector<Ref<Region>>& runs) {
    Line open;
    float used = 0;
    const auto add = [&](const Ref<Region>& region, const Size& size) {
        region->Bounds = {0, 0, size.Width, size.Height};
        regions_.push_back(region);
        open.Regions.push_back(region);
        used += size.Width;
    };
    const auto endLine = [&] {
        lines_.push_back(std::exchange(open, {}));
        used = 0;
    };
    for (const Ref<Region>& run : runs) {
        Ref<Region> region = run;
        if (!isMultiline_) {
            add(region, Fit(*region, 2147483648.0f, true).Bounds);
            continue;
        }
        while (region) {
            // Rounded down to a whole number: with a width of 100 and 37.5 used, 62 is left.
            float room = std::trunc(width_ - used);
            if (room <= 0) {
                endLine();
                room = std::trunc(width_);
            }
            if (region->IsBreak()) {
                const TextAttribute& ta = *region->Attribute();
                Size size;
                if (const auto unit = SizeOfUnit(ta)) {
                    size.Height = unit->Height;
                } else {
                    GraphicsDriver::Needed().TestTextLineBreak("", ta.fontSize, ta.fontStyle, borderCount_,
                                                               std::numeric_limits<float>::max(), size.Width,
                                                               size.Height);
                }
                add(region, size);
                // The break closes the line it stands in, so a text that ends with a break gets no
                // empty line after it.
                endLine();
                break;
            }
            const Fitting fitting = Fit(*region, room, open.Regions.empty());
            if (fitting.Units == region->CharCount()) {
                add(region, fitting.Bounds);
                break;
            }
            if (fitting.Units > 0) {
                add(region->Part(0, fitting.Units), fitting.Bounds);
                endLine();
                // With 10 units of which 6 fit, the line ends after Part(0, 6), and Part(6, 10) is
                // tried on the next one.
                region = region->Part(fitting.Units, region->CharCount());
            } else if (!open.Regions.empty()) {
                endLine();
            } else {
                // The letter is wider than any line.
                add(region, fitting.Bounds);
                endLine();
                break;
            }
        }
    }
    if (!open.Regions.empty()) endLine();
}

// Finds how many units of the region go on a line of this width; 0 units ask for a new line. The
// first try measures an estimated amount: a width of 200 and a usual unit of 10 give 200 / 10 *
// 1.1 + 8 = 30 units. If they all fit and enough text is left, the next try takes 60.
BaseRichTextLayer::Fitting BaseRichTextLayer::Fit(const Region& region, float width, bool isFirst) {
    const std::u16string_view text = region.Units();
    const TextAttribute& ta = *region.Attribute();
    const std::optional<Size> unit = SizeOfUnit(ta);
    const auto lengthAt = [text](std::size_t at) -> std::size_t {
        const bool isPair =
            at + 1 < text.size() && (text[at] & 0xFC00) == 0xD800 && (text[at + 1] & 0xFC00) == 0xDC00;
        return isPair ? 2 : 1;
    };
    // Measures as much text as should fit, and then more, until something does not fit.
    const float guess = width / usualUnit_ * 1.1f + 8;
    // If `guess` is NaN, this comparison is false and 8 units are measured.
    std::size_t measured =
        std::min(text.size(), guess > 8 ? static_cast<std::size_t>(std::min(guess, 1e6f)) : std::size_t{8});
    std::size_t fits = 0;
    float height = 0;
    for (;; measured = std::min(text.size(), 2 * measured)) {
        // Moves the end behind a surrogate pair that it would cut, because half a pair is no
        // letter.
        if (measured < text.size() && lengthAt(measured - 1) == 2) ++measured;
        Measure(text.substr(0, measured), ta, unit, height);
        while (fits < measured && widths_[fits + lengthAt(fits) - 1] <= width) fits += lengthAt(fits);
        if (fits < measured || measured == text.size()) break;
    }
    // The mean width steers the next guess; the lower limit of 1 keeps that division away from
    // zero. For 30 units that take 240, it is 8.
    usualUnit_ = std::max(1.0f, widths_[measured - 1] / static_cast<float>(measured));
    const auto sizeOf = [&](std::size_t units) { return Size{widths_[units - 1], height}; };
    if (fits == text.size()) return {static_cast<int>(fits), sizeOf(fits)};

    int split = static_cast<int>(fits);
    // A pair is left out here, because TestSpellBreak adds one unit after the split and would cut
    // it in half.
    if (int best = 0; fits > 0 && lengthAt(fits) == 1 && TestSpellBreak(region, split, best)) split = best;
    // The next line would have no more room for the word than this one.
    if (split == 0 && isFirst) split = static_cast<int>(fits);
    if (split > 0) return {split, sizeOf(fits)};
    // fits is below the measured amount here, so the width of one more letter is known.
    return {0, sizeOf(fits + lengthAt(fits))};
}

// Sets widths_[i] to the width of the first i + 1 units, which Fit relies on. With a fixed unit
// size, each unit takes the same room: a width of 20 gives 20, 40, 60.
void BaseRichTextLayer::Measure(std::u16string_view text, const TextAttribute& ta,
                                const std::optional<Size>& unit, float& height) {
    if (!unit) {
        GraphicsDriver::Needed().MeasureBeginnings(FromUtf16(text), ta.fontSize, ta.fontStyle, borderCount_,
                                                   widths_, height);
        widths_.resize(text.size());
        return;
    }
    height = unit->Height;
    widths_.resize(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) widths_[i] = unit->Width * static_cast<float>(i + 1);
}

// Asks the driver where to break before the letter at splitIndex. It is given the line including
// that letter, followed by the first character of the next word. noWordFrom_ and noWordTo_ bound a
// stretch, in positions of the whole text, in which FindWord found nothing, so that later lines of
// a long run need not search it again.
bool BaseRichTextLayer::TestSpellBreak(const Region& region, int splitIndex, int& bestSplitIndex) {
    const std::u16string_view text = region.Units();
    // The driver has to know whether a word follows anywhere. One letter of that word is enough.
    int block = 8;
    const int from = region.CharStartIndex() + splitIndex;
    if (from < noWordFrom_ || from > noWordTo_) noWordFrom_ = noWordTo_ = from;
    std::string word;
    while (word.empty() && noWordTo_ < region.CharEndIndex()) {
        const auto at = static_cast<std::size_t>(noWordTo_ - region.CharStartIndex());
        const std::string next = FromUtf16(text.substr(at, static_cast<std::size_t>(block)));
        const std::size_t found = GraphicsDriver::FindWord(next);
        if (found != std::string::npos) word = next.substr(found, FirstCharacter(next.substr(found)).size);
        const int passed = found == std::string::npos ? block : static_cast<int>(UnitOfByte(next, found));
        noWordTo_ = std::min(noWordTo_ + passed, region.CharEndIndex());
        // The search widens from 8 to 32, 128, 512 and at most 1024 units, so a nearby word costs
        // little and a far one needs few calls.
        block = std::min(block * 4, 1024);
    }
    if (word.empty()) return false;
    const std::string line = FromUtf16(text.substr(0, static_cast<std::size_t>(splitIndex) + 1)) + word;
    return GraphicsDriver::Needed().TestTextSpellBreak(line, splitIndex, bestSplitIndex);
}

void BaseRichTextLayer::ResetLines() {
    contentWidth_ = 1;
    contentHeight_ = 0;
    float left = std::numeric_limits<float>::max(), right = 0;
    int index = 0;
    for (Line& line : lines_) {
        line.Index = index++;
        line.Anchor = RichTextAlignment::taNA;
        float x = 0, height = 0;
        for (const Ref<Region>& region : line.Regions) {
            region->Bounds.X = x;
            x += region->Bounds.Width;
            height = ignoreSpace_ > 0 ? ignoreSpace_ : std::max(height, region->Bounds.Height);
            const RichTextAlignment anchor = region->Attribute()->anchor;
            // The last region with an anchor of its own decides for the line.
            if (anchor != RichTextAlignment::taNA) line.Anchor = anchor;
        }
        if (line.Anchor == RichTextAlignment::taNA) line.Anchor = alignment_;
        float offset = 0;
        // A line of 120 in a width of 200 moves by 80 to the right or by 40 to the centre.
        if (line.Anchor == RichTextAlignment::taRIGHT) offset = width_ - x;
        if (line.Anchor == RichTextAlignment::taCENTER) offset = (width_ - x) * 0.5f;
        for (const Ref<Region>& region : line.Regions) {
            region->Bounds.X += offset;
            region->Bounds.Y = contentHeight_ + height - region->Bounds.Height;
        }
        line.Bounds = {offset, contentHeight_, x, height};
        left = std::min(left, offset);
        right = std::max(right, offset + x);
        // A fixed line space replaces both the height of the line and the extra space.
        contentHeight_ += fixedLineSpace_ > 0 ? fixedLineSpace_ : height + lineSpace_;
    }
    if (left < right) contentWidth_ = right - left;
    EndResetLines(*this);
}

Ref<Region> BaseRichTextLayer::GetRegion(int charIndex) const {
    const auto found = std::ranges::lower_bound(regions_, charIndex, {}, &Region::CharStartIndex);
    return found != regions_.end() ? *found : nullptr;
}

// ---- Pictures and sprites

std::optional<BaseRichTextLayer::Size> BaseRichTextLayer::SizeOfUnit(const TextAttribute& ta) {
    // The order drawable, image, sprite is the same in MakeDrawables and must stay so, or a region
    // would be measured as one thing and drawn as another. A missing picture gives an empty Size
    // rather than no value, since no value means that the text itself is measured.
    if (ta.drawable) return Size{ta.drawable->CharWidth(), ta.drawable->CharHeight()};
    if (!ta.resImage.IsNullOrEmpty()) {
        if (ta.resImageZoom) return Size{ta.resImageZoom->Width, ta.resImageZoom->Height};
        const auto image = FindImage(ta.resImage.Str());
        return image ? Size{image->sw, image->sh} : Size{};
    }
    if (!ta.resSprite.IsNullOrEmpty()) {
        const auto sprite = FindSprite(ta.resSprite.Str());
        if (!sprite) return Size{};
        const auto bounds = sprite->sprite->getVisibleBounds(sprite->anim);
        return Size{bounds->Width(), bounds->Height()};
    }
    return {};
}

namespace {

// Searches only once for each name. A broken file counts as missing, and its error is logged.
template <class Found, class Find>
std::optional<Found> FindOnce(HashMap<std::string, std::optional<Found>>& cache, const std::string& reference,
                              const Find& find) {
    if (const auto* const known = cache.Find(reference)) return *known;
    std::optional<Found> found;
    try {
        found = find(CUtils::Split(reference, ','));
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error, reference + ": ");
    }
    cache.Put(reference, found);
    return found;
}

}  // namespace

std::optional<TImageRegion> BaseRichTextLayer::FindImage(const std::string& reference) {
    // "#a,b,3" names tile 3 of atlas b in resource a. Without the #, the whole reference goes to
    // AddImage, commas included.
    return FindOnce(images_, reference, [&](const auto& parts) -> std::optional<TImageRegion> {
        if (!reference.starts_with('#')) {
            const Ref<Display::Image> image = AddImage(reference);
            if (!image) return {};
            return TImageRegion{image, 0, 0, static_cast<float>(image->Width()),
                                static_cast<float>(image->Height())};
        }
        int tile = 0;
        if (parts.size() < 3 || !TryParseNumber(parts[2], tile)) return {};
        const auto resource = AddCPJResource(std::string(parts[0].substr(1)));
        const auto atlas = resource ? resource->GetAtlas(parts[1]) : nullptr;
        const auto image = atlas ? atlas->GetTile(tile) : nullptr;
        if (!image) return {};
        const Geometry::Rectangle region = atlas->GetAtlasRegion(tile);
        return TImageRegion{image, region.x(), region.y(), region.width(), region.height()};
    });
}

std::optional<BaseRichTextLayer::Sprite> BaseRichTextLayer::FindSprite(const std::string& reference) {
    return FindOnce(sprites_, reference, [&](const auto& parts) -> std::optional<Sprite> {
        // "a,b,2" names sprite b of resource a with animation 2; without a second part, the
        // default sprite is taken.
        const auto resource = AddCPJResource(std::string(parts[0]));
        if (!resource) return {};
        const std::string name =
            parts.size() > 1 ? std::string(parts[1]) : resource->Loader()->DefaultSpriteName().Str();
        Sprite sprite{resource->GetSpriteMeta(name)};
        if (parts.size() > 2) TryParseNumber(parts[2], sprite.anim);
        if (!sprite.sprite) return {};
        // An animation without any picture has no size.
        const auto bounds = sprite.sprite->getVisibleBounds(sprite.anim);
        // SizeOfUnit reads the bounds without a check and relies on this one.
        if (!bounds || !(bounds->X1 <= bounds->X2)) return {};
        return sprite;
    });
}

void BaseRichTextLayer::MakeDrawables() {
    lacksDrawables_ = false;
    int index = 0;
    for (const Ref<Region>& region : regions_) {
        region->Index = index++;
        const TextAttribute& ta = *region->Attribute();
        if (region->IsBreak() && isMultiline_) {
            region->SetBuffer(nullptr);
        } else if (ta.drawable) {
            region->SetBuffer(ta.drawable);
        } else if (!ta.resImage.IsNullOrEmpty()) {
            if (const auto image = FindImage(ta.resImage.Str()))
                region->SetBuffer(CreateDrawable(*region, *image));
        } else if (!ta.resSprite.IsNullOrEmpty()) {
            if (const auto sprite = FindSprite(ta.resSprite.Str()))
                region->SetBuffer(CreateDrawable(*region, *sprite));
        } else {
            region->SetBuffer(CreateDrawable(*region, region->Text()));
        }
    }
}

// ---- Drawing and clicks

void BaseRichTextLayer::Render(Display::Graphics& g, float dx, float dy, float dw, float dh, float sx,
                               float sy, int deltaMS) {
    if (lacksDrawables_) MakeDrawables();
    for (const Line& line : lines_) {
        if (line.Regions.empty()) continue;
        const RectangleF& bounds = line.Bounds;
        // Line bounds are in the layout's own coordinates, in which the window starts at (sx, sy);
        // lines that just touch its edge count as visible.
        const bool shows =
            bounds.X <= sx + dw && sx <= bounds.Right() && bounds.Y <= sy + dh && sy <= bounds.Bottom();
        for (const Ref<Region>& region : line.Regions) {
            const float x = region->Bounds.X + dx, y = region->Bounds.Y + dy;
            const Ref<Drawable>& drawable = region->Buffer();
            if (drawable && shows) drawable->Render(g, *region, x, y, deltaMS);
            if (drawable && !shows) drawable->Hide(*region, x, y);
            if (shows) OnDrawRegion(g, *region, dx, dy);
        }
        if (shows) OnDrawLine(g, line, dx, dy);
    }
}

// Reads the present Y of later lines, so ResetLines has to run before each call. With a height of
// 40 and a region 16 high, `above` is 24: on the first line the region goes to 24, and on a later
// line one at 20 goes to min(20 + 48, 24 + 40) = 64.
void BaseRichTextLayer::FitIntoBubble(int height) {
    for (const Line& line : lines_) {
        for (const Ref<Region>& region : line.Regions) {
            RectangleF& bounds = region->Bounds;
            const float above = static_cast<float>(height) - bounds.Height;
            if (line.Index > 0)
                bounds.Y = std::min(bounds.Y + 2 * above, above + static_cast<float>(height));
            else if (region->Units().starts_with(u'T'))
                bounds.Y = above + (bounds.Height - line.Regions.front()->Bounds.Height) / 2;
            else
                bounds.Y = above;
        }
    }
}

Ref<Region> BaseRichTextLayer::Click(float cx, float cy) const {
    // Expects layout coordinates, without the dx and dy of Render. The first hit in text order
    // wins.
    const auto hit = std::ranges::find_if(
        regions_, [cx, cy](const Ref<Region>& region) { return region->Bounds.Contains(cx, cy); });
    return hit != regions_.end() ? *hit : nullptr;
}

void BaseRichTextLayer::Disposing() {
    // lines_ refers to the same regions, so both lists must be emptied to let them go.
    regions_.clear();
    lines_.clear();
}

}  // namespace Varnis::GUI::RichText
