#pragma once

#include "framework/gui/text/BaseRichTextLayer.h"
#include "framework/gui/text/PictureStore.h"

namespace Varnis::GUI::RichText {

// A text that draws itself, with pictures and sprites between its words. While it is not enabled, it is grey.
//
//     RichTextLayer layer(400, RichTextAlignment::taLEFT);
//     layer.SetString(decoder.CreateFromXML("<t size='20'>Two <i img='coin.png'>x</i> for you</t>"));
//     layer.Render(g, 10, 10);
class RichTextLayer : public BaseRichTextLayer {
public:
    // For tests: shows the bounds of all regions and of the whole text.
    static bool TestDraw;
    static Display::Color TestFillContentSize;
    static Display::Color TestDrawRegionSize;
    // The Pictures.Root of new layers.
    static std::string DefaultImageRoot;

    RichTextLayer(float width, RichTextAlignment anchor);

    PictureStore Pictures;

    using BaseRichTextLayer::Render;
    void Render(Display::Graphics& g, float px, float py, float pw, float ph, float cx, float cy,
                int deltaMS) override;

protected:
    void Disposing() override;

    void OnDrawRegion(Display::Graphics& g, const Region& region, float px, float py) override;
    Ref<Display::Image> AddImage(const std::string& path) override { return Pictures.LoadImage(path); }
    Ref<Cell::CPJResource> AddCPJResource(const std::string& path) override {
        return Pictures.LoadResource(path);
    }
    Ref<Drawable> CreateDrawable(const Region& region, const TImageRegion& image) override;
    Ref<Drawable> CreateDrawable(const Region& region,
                                 const Cell::Game::TSpriteMetaAnimateFrame& sprite) override;
    Ref<Drawable> CreateDrawable(const Region& region, const std::string& text) override;
};

}  // namespace Varnis::GUI::RichText
