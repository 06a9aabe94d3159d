/*
 * Turns the bytes of a file into display nodes that paint its content. ShowFile picks the kind
 * from the name and, for XML, from the content, and loads everything first, because the nodes take
 * their sizes from the data in their constructors. The nodes with content of their own share
 * Sheet, which ties position and size to one rectangle for the mouse. A screen becomes a tree of
 * components, a cell project a group of sprites and atlases, and a letter a single node.
 */
#include "framework/engine/canvas/FileNode.h"

#include <algorithm>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/engine/canvas/LayoutPainter.h"
#include "framework/gui/UIFactory.h"
#include "framework/gui/cell/game/CSpriteController.h"
#include "framework/gui/data/UIEditorMeta.h"
#include "framework/gui/display/GraphicsUtils.h"
#include "framework/gui/scenegraph/InteractiveComponent.h"
#include "framework/gui/text/TextDrawableFactory.h"
#include "framework/io/xml/XmlUtil.h"

namespace Varnis::Engine3D::Canvas {

using namespace GUI::Data;
using namespace GUI::RichText;
using namespace GUI::SceneGraph;
using Geometry::Vector2;
using GUI::Cell::CPJResource;
using GUI::Cell::Game::CSpriteController;
using GUI::Display::Color;
using GUI::Display::Graphics;

namespace {

constexpr Color Paper = Color::Ivory;

int Milliseconds(const GraphicsArgs& args) {
    return static_cast<int>(args.IntervalSEC * 1000);
}

// A rectangle that can be picked and dragged.
class Sheet : public DisplayNode {
public:
    // The place is the top left corner. The pick rectangle starts at 0, 0 because it is relative
    // to the node and moves with it.
    Sheet(const Vector2& place, const Vector2& size) : size_(size) {
        SetPosition({place.X, place.Y, 0});
        component_ = Components().AddComponent(MakeRef<RectInteracviteComponent>(0.0f, 0.0f, size.X, size.Y));
    }

protected:
    // Constant because the pick rectangle is made from it just once; a later change would no
    // longer match the area that reacts to the mouse.
    const Vector2 size_;
    Ref<RectInteracviteComponent> component_;
};

// ---- Letters

class Letter final : public Sheet {
public:
    static constexpr float Width = 640, Margin = 24;

    // The text has to be set beforehand, as its height is read here for the paper and not again.
    // With the margins, the paper is 688 wide and starts at x -344, so the text starts at -320 and
    // its middle falls on 0.
    Letter(const Ref<RichTextLayer>& text, const Ref<TextDrawableFactory>& things)
        : Sheet({-Width / 2 - Margin, -text->ContentHeight() / 2 - Margin},
                {Width + 2 * Margin, text->ContentHeight() + 2 * Margin}),
          things_(things),
          text_(text) {
        // The text is drawn one margin in from the corner, so a click at 30, 50 asks the text for
        // 6, 26. When no region is found, the answer becomes empty and the line below the letter
        // goes away.
        component_->MouseClick.Add([this](InteractiveComponent&, const MouseArgs& args) {
            const auto region = text_->Click(args.Location.X - Margin, args.Location.Y - Margin);
            answer_ = region ? region->Attribute()->link : Varnis::Text();
        });
    }
    ~Letter() override { text_->Dispose(); }

protected:
    void OnDrawBegin(const GraphicsArgs& args) override {
        Graphics& g = args.Graphics;
        g.SetColor(Paper);
        g.FillRoundRect(0, 0, size_.X, size_.Y, Margin, Margin);
        text_->Render(g, Margin, Margin, text_->Width(), text_->ContentHeight(), 0, 0, Milliseconds(args));
        if (answer_.IsNullOrEmpty()) return;
        g.SetColor(Color::White);
        g.SetFontSize(24);
        g.DrawString("→ " + answer_.Str(), Vector2(Margin, size_.Y + 12));
    }

private:
    Ref<TextDrawableFactory> things_;
    Ref<RichTextLayer> text_;
    Varnis::Text answer_;
};

// ---- Cell projects

class PlayingSprite final : public Sheet {
public:
    PlayingSprite(const Vector2& place, const Vector2& size, const Ref<GUI::Cell::Game::CSpriteMeta>& sprite)
        : Sheet(place, size), sprite_(sprite) {
        Play(0);
    }

protected:
    void OnUpdate(const UpdateArgs& args) override {
        sprite_.Update(static_cast<int>(args.IntervalSEC * 1000));
    }
    void OnDrawBegin(const GraphicsArgs& args) override {
        const auto bounds = sprite_.Meta()->getVisibleBounds();
        // Brings the middle of the visible bounds to the middle of the sheet, wherever the
        // sprite's own origin lies. Bounds from -10 to 30 have their middle at 10; on a sheet 80
        // wide the offset is 30, and the sprite covers 20 to 60.
        sprite_.Meta()->render(args.Graphics, sprite_.CurrentAnimate(), sprite_.CurrentFrame(),
                               size_.X / 2 - bounds.MedianX(), size_.Y / 2 - bounds.MedianY());
    }

private:
    // Keeps itself going: at the end of an animation the callback calls this again with the next
    // number. The first call passes a total of 40, the second 80.
    void Play(int animation) {
        // The controller counts all plays together, so each animation gets 40 more.
        plays_ += 40;
        sprite_.PlayAnimate(animation, plays_,
                            [this](CSpriteController& ended) { Play(ended.CurrentAnimate() + 1); });
    }

    CSpriteController sprite_;
    int plays_ = 0;
};

class Clips final : public Sheet {
public:
    Clips(const Vector2& place, const Vector2& size, const Ref<GUI::Cell::CPJAtlas>& atlas)
        : Sheet(place, size), atlas_(atlas) {}

    // Has to add up the same steps as OnDrawBegin, or clips would reach past the sheet. Clips of
    // 30 by 20 and 50 by 40 give 40 + 60 + 10 = 110 by 40 + 20 = 60. An atlas without clips gets
    // 10 by 20.
    static Vector2 SizeOf(const GUI::Cell::CPJAtlas& atlas) {
        Vector2 size;
        for (const auto& clip : atlas.Set()->Clips)
            size = {size.X + static_cast<float>(clip.W) + Gap, std::max(size.Y, static_cast<float>(clip.H))};
        return size + Vector2(Gap, 2 * Gap);
    }

protected:
    void OnDrawBegin(const GraphicsArgs& args) override {
        float x = Gap;
        for (int i = 0; i < static_cast<int>(atlas_->Set()->Clips.size()); ++i) {
            atlas_->render(args.Graphics, i, x, Gap, GUI::Display::Trans::TRANS_NONE);
            x += static_cast<float>(atlas_->Clip(i).W) + Gap;
        }
    }

private:
    static constexpr float Gap = 10;

    Ref<GUI::Cell::CPJAtlas> atlas_;
};

// Shows the sprites in a row, and below them each atlas in a row of its own.
class Project final : public DisplayNode {
public:
    // Sprites stand on the line y 0, each placed at minus its height, and the atlases are stacked
    // downwards from there. row.X is first the sum of the sprite widths, then the width of the
    // widest row, half of which is the shift at the end.
    explicit Project(const Ref<CPJResource>& project) : project_(project) {
        Vector2 row;
        for (const auto& [name, set] : project->Loader()->SprTable) {
            const auto sprite = project->GetSpriteMeta(name);
            if (!sprite || sprite->getAnimateCount() == 0) continue;
            const auto bounds = sprite->getVisibleBounds();
            // Leaves 20 free on each side, since PlayingSprite centres the bounds.
            const Vector2 size(bounds.Width() + 40, bounds.Height() + 40);
            AddChild(MakeRef<PlayingSprite>(Vector2(row.X, -size.Y), size, sprite));
            row.X += size.X;
        }
        float y = 0;
        for (const auto& [name, set] : project->Loader()->ImgTable) {
            const auto atlas = project->GetAtlas(name);
            const Vector2 size = Clips::SizeOf(*atlas);
            AddChild(MakeRef<Clips>(Vector2(0, y), size, atlas));
            row.X = std::max(row.X, size.X);
            y += size.Y;
        }
        SetPosition({-row.X / 2, 0, 0});
    }
    ~Project() override { project_->Dispose(); }

private:
    Ref<CPJResource> project_;
};

// ---- Screens of the editor

class Widget final : public Sheet {
public:
    Widget(const Ref<UIComponentMeta>& meta, const Ref<TextDrawableFactory>& things, const Vector2& place)
        : Sheet(place, {meta->Width, meta->Height}), meta_(meta), things_(things) {
        Name = meta->EditorName;
        const auto write = [this](const Varnis::Text& text, int size, std::uint32_t color,
                                  TextAnchor anchor) {
            Write(MakeRef<AttributedString>(
                      text, MakeRef<TextAttribute>(TextAttribute{.fontColor = Color::ToRGBA(color),
                                                                 .fontSize = static_cast<float>(size)})),
                  anchor);
        };
        if (const auto text = meta.As<UETextComponentMeta>()) {
            write(text->text, text->textFontSize, text->textColor, text->text_anchor);
            // Comes after write, which sets textPlace_.Y afresh; an offset added to it earlier
            // would be lost.
            textPlace_ = textPlace_ + Vector2(text->text_offset_x, text->text_offset_y);
        }
        if (const auto button = meta.As<UEButtonMeta>()) {
            write(button->text, button->textFontSize, button->unfocusTextColor, button->text_anchor);
            textPlace_ = textPlace_ + Vector2(button->text_offset_x, button->text_offset_y);
        }
        if (const auto input = meta.As<UETextInputBaseMeta>())
            write(input->Text, input->textFontSize, input->textColor, TextAnchor::L_C);
        if (const auto box = meta.As<UETextBoxMeta>())
            write(box->Text, box->text_size, box->textColor, TextAnchor::L_T);
        // An empty string is not well-formed XML, so an empty element takes its place.
        if (const auto box = meta.As<UETextBoxHtmlMeta>())
            Write(AttributedStringDecoder().CreateFromXML(
                      box->HtmlText.IsNullOrEmpty() ? "<t/>" : box->HtmlText.View(),
                      MakeRef<TextAttribute>(TextAttribute{.fontColor = Color::ToRGBA(box->textColor),
                                                           .fontSize = static_cast<float>(box->text_size)})),
                  TextAnchor::L_T);
        if (const auto box = meta.As<UEImageBoxMeta>())
            ShowPicture(box->imageAtlas.IsNullOrEmpty() ? box->imagePath : box->imageAtlas);
        // Children come last, because this return skips whatever follows. A hidden child is left
        // out with everything below it, as its own children are only visited by its Widget.
        if (!meta->Childs) return;
        for (const Ref<UIComponentMeta>& child : *meta->Childs)
            if (child && child->Visible)
                AddChild(MakeRef<Widget>(child, things, Vector2(child->X, child->Y)));
    }
    ~Widget() override {
        if (text_) text_->Dispose();
    }

protected:
    void OnDrawBegin(const GraphicsArgs& args) override {
        Graphics& g = args.Graphics;
        if (meta_->Layout) PaintLayout(g, *meta_->Layout, things_->Pictures, size_.X, size_.Y);
        if (const auto gauge = meta_.As<UEGaugeMeta>(); gauge && gauge->custom_layout_up) {
            const double range = gauge->gaugeMax - gauge->gaugeMin;
            // A range of zero or less gives an empty gauge instead of a division by zero. From 0
            // to 200, a value of 50 is a share of 0.25, so a gauge 120 wide gets its upper layout
            // 30 wide.
            const double share =
                range > 0 ? std::clamp((gauge->gaugeValue - gauge->gaugeMin) / range, 0.0, 1.0) : 0;
            PaintLayout(g, *gauge->custom_layout_up, things_->Pictures, size_.X * static_cast<float>(share),
                        size_.Y);
        }
        if (text_) text_->Render(g, textPlace_.X, textPlace_.Y, size_.X, size_.Y, 0, 0, Milliseconds(args));
    }

private:
    // Shows the picture in the place of a letter.
    void ShowPicture(const Varnis::Text& picture) {
        if (!picture.IsNullOrEmpty())
            Write(MakeRef<AttributedString>("x", MakeRef<TextAttribute>(TextAttribute{.resImage = picture})),
                  TextAnchor::C_C);
    }
    // Reads the anchor as a place in a grid of three columns, counted row by row: 5 is column 2,
    // row 1. The layer's alignment takes care of the column, so only Y is set here. A text 20 high
    // in a component 100 high starts at 0, 40 or 80 for rows 0, 1 and 2.
    void Write(const Ref<AttributedString>& text, TextAnchor anchor) {
        const int column = static_cast<int>(anchor) % 3, row = static_cast<int>(anchor) / 3;
        constexpr RichTextAlignment sides[] = {RichTextAlignment::taLEFT, RichTextAlignment::taCENTER,
                                               RichTextAlignment::taRIGHT};
        // The clamp matters for a negative anchor, whose remainder could otherwise index before
        // the array.
        text_ = GUI::UIFactory::Current().CreateRichTextLayer(size_.X, sides[std::clamp(column, 0, 2)]);
        text_->Pictures.Root = things_->Pictures.Root;
        text_->SetString(text);
        textPlace_.Y = (size_.Y - text_->ContentHeight()) * static_cast<float>(row) / 2;
    }

    Ref<UIComponentMeta> meta_;
    Ref<TextDrawableFactory> things_;  // shared by all widgets of the screen
    Ref<RichTextLayer> text_;
    Vector2 textPlace_;
};

}  // namespace

Ref<DisplayNode> ShowFile(const std::filesystem::path& file) {
    return ShowFile(file, IO::ReadAllBytes(file));
}

// The path still decides the kind and the folder for pictures, even though the content comes from
// the bytes.
Ref<DisplayNode> ShowFile(const std::filesystem::path& file, std::span<const std::uint8_t> bytes) {
    const std::string path = std::filesystem::absolute(file).string();
    const std::string folder = "file://" + path.substr(0, path.rfind('/') + 1);
    const bool isBinary = path.ends_with(".bin");
    // Null for binary files, so later uses have to check isBinary first.
    const XmlDocument document = isBinary ? nullptr : XmlUtil::LoadXML(bytes, path);

    const auto things = MakeRef<TextDrawableFactory>();
    things->Pictures.Root = folder;
    // Has to come before the test for cell projects, since .gui.bin also ends in .bin.
    if (path.ends_with(".gui.xml") || path.ends_with(".gui.bin")) {
        const auto meta =
            isBinary ? UIEditorMeta::CreateFromBin(bytes) : UIEditorMeta::CreateFromXml(document);
        if (!meta) throw FormatException("There is no component in " + path);
        return MakeRef<Widget>(meta, things, Vector2(-meta->Width / 2, -meta->Height / 2));
    }
    if (isBinary || !document->document_element().child("resource").empty()) {
        // The cast gives both branches a common type, which two different loaders would not have.
        const Ref<GUI::Cell::CPJLoader> loader =
            isBinary ? Ref<GUI::Cell::CPJLoader>(MakeRef<GUI::Cell::CPJLoaderBIN>())
                     : MakeRef<GUI::Cell::CPJLoaderXML>();
        IO::MemoryStream stream(bytes);
        // The loader reads the bytes itself; the parsed document only told the kind. Project walks
        // through the loader's tables in its constructor, so they have to be filled by then.
        loader->Load("file://" + path, stream);
        return MakeRef<Project>(MakeRef<CPJResource>(loader));
    }
    auto& factory = GUI::UIFactory::Current();
    const auto text = factory.CreateRichTextLayer(Letter::Width, RichTextAlignment::taLEFT);
    text->Pictures.Root = folder;
    text->SetString(factory.DecodeAttributedString(document, nullptr));
    return MakeRef<Letter>(text, things);
}

}  // namespace Varnis::Engine3D::Canvas
