/*
 * Checks how a layer breaks rich text into lines and regions, where it places them and what it
 * draws. A test passes text in through Show or ShowMarkup, and then reads the result from Lines,
 * from the bounds or from the calls that the graphics wrote down. Changing the width, the anchor
 * or the line space lays the same text out again. The layer is 100 wide at first, so ten letters
 * of size 20 fill a line.
 */
#include <gtest/gtest.h>

#include "framework/gui/text/AttributedStringDecoder.h"
#include "framework/gui/text/RichTextLayer.h"
#include "tests/framework/gui/PlainDriver.h"
#include "tests/framework/gui/WritingGraphics.h"

namespace Varnis::GUI::RichText {
namespace {

// Letters are 10 units wide and 20 high.
class RichTextLayerTest : public testing::Test {
protected:
    ~RichTextLayerTest() override { layer.Dispose(); }

    void Show(const std::string& text) {
        layer.SetString(
            MakeRef<AttributedString>(text, MakeRef<TextAttribute>(TextAttribute{.fontSize = 20})));
    }
    void ShowMarkup(const std::string& text) {
        layer.SetString(AttributedStringDecoder().CreateFromXML("<t size='20'>" + text + "</t>"));
    }
    // The text of all lines. "," ends a region and "|" a line.
    std::string Lines() const {
        std::string lines;
        for (const auto& line : layer.AllLines()) {
            for (const auto& region : line.Regions) lines += region->Text() + ",";
            lines += "|";
        }
        return lines;
    }

    // Declared before the layer, so it is created first and destroyed last, and the layer can use
    // it during its whole life.
    Display::PlainDriver driver;
    RichTextLayer layer{100, RichTextAlignment::taLEFT};
};

TEST_F(RichTextLayerTest, FitsIntoABubble) {
    Show("hello wonderful");
    layer.FitIntoBubble(60);
    // Both lines are 60 high and the letters stand on the bottom: 60 - 20 = 40, and 60 + 40 = 100
    // for the second line.
    EXPECT_EQ(layer.AllLines()[0].Regions[0]->Bounds.Y, 40);
    EXPECT_EQ(layer.AllLines()[1].Regions[0]->Bounds.Y, 100);
}

TEST_F(RichTextLayerTest, EndsLinesWhereItCan) {
    // A newline is a region of its own that ends its line, and no empty line follows if the text
    // ends there. Nine letters and a pair are eleven units, so the pair moves on whole instead of
    // being cut in half. Punctuation marks are no word, so a row of them is cut where the line is
    // full.
    const struct {
        std::string text, lines;
    } cases[] = {
        {"", ""},
        {"hello", "hello,|"},
        {"a\n\nb", "a,\n,|\n,|b,|"},
        {"ab\n", "ab,\n,|"},
        {"hello big world", "hello big ,|world,|"},
        {"hello wonderful", "hello ,|wonderful,|"},
        {"aaaaaaaaaaaaa", "aaaaaaaaaa,|aaa,|"},  // a word is cut only if it begins its line
        {"春眠不觉晓，处处闻啼鸟。", "春眠不觉晓，处处闻啼,|鸟。,|"},
        {"aaaaaaaaa😀a", "aaaaaaaaa,|😀a,|"},
        {"hello !!!!!!!!!", "hello !!!!,|!!!!!,|"},
    };
    for (const auto& one : cases) {
        Show(one.text);
        EXPECT_EQ(one.lines, Lines()) << one.text;
    }
    // On a single line, a newline is a letter like others: 27 letters make a width of 270.
    layer.SetEnableMultiline(false);
    Show("a long line\nthat never ends");
    EXPECT_EQ("a long line\nthat never ends,|", Lines());
    EXPECT_EQ(270, layer.ContentWidth());
    layer.SetEnableMultiline(true).SetWidth(200);
    // At 20 letters a line, 45 letters need lines of 20, 20 and 5.
    Show(std::string(45, 'a'));
    EXPECT_EQ(3u, layer.AllLines().size()) << "longer ones are cut";
}

TEST_F(RichTextLayerTest, HalvesOfPairsAreLettersLikeOthers) {
    // Very small letters after large ones. More of them fit into the line than an estimate by the large ones
    // allows.
    std::string halves;
    // Each is a first half of a pair without its second half, so a line may end between any two of
    // them.
    for (int i = 0; i < 60; ++i) halves += "\xED\xA0\x80";
    ShowMarkup("<s size='40'>aaaa</s><s size='2'>" + halves + "</s>");
    ASSERT_EQ(3u, layer.AllRegions().size());
    // The large letters are 20 wide each and take 80. The 20 units left hold 20 letters that are 1
    // wide.
    EXPECT_EQ(20, layer.AllRegions()[1]->CharCount());
}

TEST_F(RichTextLayerTest, WhatIsTooWideStandsAlone) {
    layer.SetWidth(5);
    // Not even one letter fits into a width of 5. The region "ab" stays whole, and the next one
    // begins a new line.
    ShowMarkup("ab<s link='x'>c</s>");
    EXPECT_EQ("ab,|c,|", Lines());
    layer.SetWidth(0);
    // At width 0, an empty line comes before the text. Only the beginning of the result is
    // compared.
    EXPECT_EQ("|ab,|", Lines().substr(0, 5));
}

TEST_F(RichTextLayerTest, PlacesLines) {
    ShowMarkup("ab<s size='40'>c</s><br/><s anchor='taRIGHT'>d</s>e");
    ASSERT_EQ(2u, layer.AllLines().size());
    // The line is as wide as its letters, 10 + 10 + 20, and as high as the highest one. The break
    // adds no width.
    EXPECT_EQ(Geometry::RectangleF(0, 0, 40, 40), layer.AllLines()[0].Bounds);
    EXPECT_EQ(20, layer.AllRegions()[0]->Bounds.Y) << "on the bottom of the line";
    // The anchor of "d" moves the whole line, so its 20 units begin at 100 - 20 = 80.
    EXPECT_EQ(Geometry::RectangleF(80, 40, 20, 20), layer.AllLines()[1].Bounds);
    EXPECT_EQ(60, layer.ContentHeight());
    EXPECT_EQ(100, layer.ContentWidth());

    int placed = 0;
    // Counts the layouts. Setting a value that the layer already has must not cause another one.
    layer.EndResetLines.Add([&](BaseRichTextLayer&) { ++placed; });
    layer.SetAnchor(RichTextAlignment::taCENTER);
    layer.SetAnchor(RichTextAlignment::taCENTER);
    // The anchor of the layer centres the first line at (100 - 40) / 2 = 30. The second line keeps
    // the anchor from its markup.
    EXPECT_EQ(30, layer.AllLines()[0].Bounds.X);
    EXPECT_EQ(80, layer.AllLines()[1].Bounds.X);
    layer.SetFixedLineSpace(30);
    EXPECT_EQ(60, layer.ContentHeight());
    EXPECT_EQ(2, placed);
    layer.SetString(layer.GetText());
    EXPECT_EQ(2, placed);

    // Lines are now 30 high, so y = 35 is in the second one, where "d" covers x from 80 to 90.
    EXPECT_EQ("d", layer.Click(85, 35)->Text());
    EXPECT_EQ(nullptr, layer.Click(5, 35));
    // The index is that of a letter in the whole text, with the break at 3, so "d" is 4 and 6 is
    // past the end.
    EXPECT_EQ("d", layer.GetRegion(4)->Text());
    EXPECT_EQ(nullptr, layer.GetRegion(6));
}

TEST_F(RichTextLayerTest, PicturesStandBetweenWords) {
    layer.Pictures.Root = "ui/";
    ShowMarkup("a<s img='coin.png'>xx</s><s img='missing.png'>yyy</s><s img='b.png' img_zoom='5,5'>z</s>");
    EXPECT_EQ("a,xx,yyy,z,|", Lines());
    // A picture takes its own width, not that of the letters it replaces: 10 + 20 + 20 + 5.
    EXPECT_EQ(55, layer.ContentWidth());
    Display::WritingGraphics g;
    layer.Render(g, 100, 100);
    // Pictures stand on the bottom of the line, which is 20 high. Those 10 high are drawn at 100 +
    // 20 - 10 = 110, and the zoomed one at 115.
    EXPECT_EQ(
        "DrawTextLayer 100 100 0\nBeginImage\nDrawImageRegion 0 0 20 10 110 110 20 10\nDrawImageRegion 0 0 "
        "20 10 "
        "130 110 20 10\nBeginImage\nDrawImageRegion 0 0 20 10 150 115 5 5\nSetBlend 0\n",
        g.Take());
    EXPECT_EQ(3u, driver.loaded.size()) << "looked for once";
    layer.SetWidth(60);
    // The new layout loads one picture again, and the ones that were found are kept.
    EXPECT_EQ(4u, driver.loaded.size()) << "it may have come";
    layer.SetIsEnable(false);
    layer.Render(g, 0, 0, 60, 10, 0, 50, 0);
    // A disabled layer changes the blend even if it draws no region, and sets it back at the end.
    EXPECT_EQ("SetBlend 240\nSetBlend 0\n", g.Take()) << "nothing is in view";
}

TEST_F(RichTextLayerTest, ALoaderKeepsItsPictureUntilItsEnd) {
    ImageLoader loader("coin");
    const auto coin = loader.GetImage("a.png");
    // Once the loader has a picture, it returns that one for any other path. Only Dispose makes it
    // load again.
    EXPECT_EQ(coin, loader.GetImage("b.png"));
    loader.Dispose();
    EXPECT_TRUE(coin->IsDisposed());
    EXPECT_FALSE(loader.IsLoaded());
    EXPECT_NE(nullptr, loader.GetImage("b.png"));
    // Without a name, the loader returns nothing and does not ask the driver, as the list below
    // shows.
    EXPECT_EQ(nullptr, ImageLoader(nullptr).GetImage("a.png"));
    EXPECT_EQ((std::vector<std::string>{"a.png", "b.png"}), driver.loaded);
}

TEST_F(RichTextLayerTest, AThingOfTheTextOutlivesItsRegions) {
    ShowMarkup("<s image='a.png'>x</s>");
    Display::WritingGraphics g;
    layer.Render(g, 0, 0);
    // The new width replaces the regions. The drawable belongs to the attribute of the text, so it
    // must not be disposed with them.
    layer.SetWidth(50);
    EXPECT_FALSE(layer.GetText()->GetAttribute(0)->drawable->IsDisposed());
    // Drops what the first rendering wrote, so that the next comparison sees the second one alone.
    g.Take();
    layer.Render(g, 0, 0);
    EXPECT_EQ("BeginImage\nDrawImageZoom 0 0 20 10\nSetBlend 0\n", g.Take());
}

TEST_F(RichTextLayerTest, AnotherLayerHasItsOwnRules) {
    // Colours do not matter, and lines end behind a dash.
    class Own : public RichTextLayer {
    public:
        using RichTextLayer::RichTextLayer;
        int Begins = 0;

    protected:
        void OnBeginResetChars() override { ++Begins; }
        // True keeps neighbouring letters in one region, so here only another link begins a new
        // one.
        bool TestSplitByAttribute(const TextAttribute& rg, const TextAttribute& ta) override {
            return rg.link == ta.link;
        }
        // Searches backwards from the place where the line is full and splits behind the dash.
        // Without a dash it returns false, and the layer goes by its result instead of the index.
        // In "ab cd-e f ghi" the dash is at 5, so the split is at 6.
        bool TestSpellBreak(const Region& region, int splitIndex, int& bestSplitIndex) override {
            const auto dash = region.Units().rfind(u'-', static_cast<std::size_t>(splitIndex));
            bestSplitIndex = static_cast<int>(dash) + 1;
            return dash != std::u16string_view::npos;
        }
    } own(100, RichTextAlignment::taLEFT);
    own.SetString(AttributedStringDecoder().CreateFromXML(
        "<t size='20'>ab c<s color='FF00FF00'>d-e f ghi</s><s link='x'>j</s></t>"));
    EXPECT_EQ(1, own.Begins);
    ASSERT_EQ(3u, own.AllRegions().size());
    EXPECT_EQ("ab cd-", own.AllRegions()[0]->Text());
    EXPECT_EQ("e f ghi", own.AllRegions()[1]->Text());
    // The fixture disposes only its own layer.
    own.Dispose();
}

TEST_F(RichTextLayerTest, OneLongRunTakesAsLongAsItsLines) {
    std::string text;
    for (int i = 0; i < 2000; ++i) text += "ab !";
    Show(text);
    // A third "ab " would end past the tenth letter, so a line takes 8 of the 8000 letters.
    EXPECT_EQ(1000u, layer.AllLines().size());
    // Each line may be measured letter by letter, with a few measurements more.
    EXPECT_LT(driver.measurements, 40000);
}

}  // namespace
}  // namespace Varnis::GUI::RichText
