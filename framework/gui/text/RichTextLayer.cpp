/*
 * Gives the base layer its pictures, its drawables and its grey look. The base decides what each
 * region shows and calls CreateDrawable for it; pictures and cell projects come from Pictures, and
 * letters become a text layer of the graphics driver. Render wraps the drawing of the base in a
 * blend state of its own.
 */
#include "framework/gui/text/RichTextLayer.h"

#include "framework/gui/display/GraphicsDriver.h"
#include "framework/gui/text/Drawables.h"

namespace Varnis::GUI::RichText {

bool RichTextLayer::TestDraw = false;
Display::Color RichTextLayer::TestFillContentSize = 0x80808080;
Display::Color RichTextLayer::TestDrawRegionSize = Display::Color::COLOR_BLACK;
std::string RichTextLayer::DefaultImageRoot;

RichTextLayer::RichTextLayer(float width, RichTextAlignment anchor) : BaseRichTextLayer(width, anchor) {
    Pictures.Root = DefaultImageRoot;
}

void RichTextLayer::Render(Display::Graphics& g, float px, float py, float pw, float ph, float cx, float cy,
                           int deltaMS) {
    // The blend is popped on both ways out, also after an exception, so that the grey does not
    // reach whatever is drawn next.
    g.PushBlend();
    try {
        if (!IsEnable()) g.SetBlend(Display::Blend::BLEND_MODE_GRAY);
        if (TestDraw && Alignment() != RichTextAlignment::taNA) {
            // With a width of 400 and a content width of 300, the room is 100, and x becomes 0 for
            // left, 50 for center and 100 otherwise.
            const float room = Width() - ContentWidth();
            const float x = Alignment() == RichTextAlignment::taLEFT     ? 0
                            : Alignment() == RichTextAlignment::taCENTER ? room * 0.5f
                                                                         : room;
            g.SetColor(TestFillContentSize);
            g.FillRect(x, 0, ContentWidth(), ContentHeight());
        }
        // Comes after the test box, so that the text lies on top of it.
        BaseRichTextLayer::Render(g, px, py, pw, ph, cx, cy, deltaMS);
    } catch (...) {
        g.PopBlend();
        throw;
    }
    g.PopBlend();
}

void RichTextLayer::Disposing() {
    BaseRichTextLayer::Disposing();
    // Pictures goes last, as drawables of the base may refer to its images and sprites until then.
    Pictures.Dispose();
}

void RichTextLayer::OnDrawRegion(Display::Graphics& g, const Region& region, float px, float py) {
    if (!TestDraw) return;
    g.SetColor(TestDrawRegionSize);
    g.DrawRect(region.Bounds.X + px, region.Bounds.Y + py, region.Bounds.Width, region.Bounds.Height);
}

Ref<Drawable> RichTextLayer::CreateDrawable(const Region& region, const TImageRegion& image) {
    return MakeRef<DrawImage>(image, region.Attribute()->resImageZoom);
}

Ref<Drawable> RichTextLayer::CreateDrawable(const Region&,
                                            const Cell::Game::TSpriteMetaAnimateFrame& sprite) {
    return MakeRef<DrawSprite>(sprite);
}

Ref<Drawable> RichTextLayer::CreateDrawable(const Region& region, const std::string& text) {
    const TextAttribute& ta = *region.Attribute();
    const auto layer = Display::GraphicsDriver::Needed().CreateTextLayer(text, ta.fontSize, ta.fontStyle);
    const int border = static_cast<int>(ta.borderCount);
    layer->SetIsEnable(IsEnable());
    layer->SetFontColor(ta.fontColor);
    // Count and color are chosen by the same test, so they come from the same place. A borderColor
    // in an attribute without a count has no effect here.
    layer->SetBorderColor(border > 0 ? ta.borderColor : BorderColor());
    layer->SetBorderTime(border > 0 ? border : BorderCount());
    return MakeRef<DrawText>(layer);
}

}  // namespace Varnis::GUI::RichText
