#include "framework/gui/text/TextDrawableFactory.h"

#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/gui/text/Drawables.h"

namespace Varnis::GUI::RichText {

namespace {

// Implements Clone and Equals by the functions Copy and IsLike of the derived class.
template <class Self>
class Single : public TextDrawable {
public:
    Ref<TextDrawable> Clone() const override { return static_cast<const Self*>(this)->Copy(); }
    bool Equals(const TextDrawable& other) const override {
        const auto* const same = dynamic_cast<const Self*>(&other);
        return same != nullptr && static_cast<const Self*>(this)->IsLike(*same);
    }
};

class ImageDraw final : public Single<ImageDraw> {
public:
    ImageDraw(Ref<Display::Image> image, float width, float height)
        : image_(std::move(image)), width_(width), height_(height) {}

    float CharWidth() const override { return width_; }
    float CharHeight() const override { return height_; }
    void Render(Display::Graphics& g, const Region&, float x, float y, int) override {
        g.BeginImage(image_);
        g.DrawImageZoom(x, y, width_, height_);
    }

    Ref<TextDrawable> Copy() const { return MakeRef<ImageDraw>(image_, width_, height_); }
    bool IsLike(const ImageDraw& other) const {
        return image_ == other.image_ && width_ == other.width_ && height_ == other.height_;
    }

private:
    Ref<Display::Image> image_;
    float width_;
    float height_;
};

class AtlasDraw final : public Single<AtlasDraw> {
public:
    AtlasDraw(Ref<Cell::CPJAtlas> atlas, int tile) : atlas_(std::move(atlas)), tile_(tile) {}

    float CharWidth() const override { return static_cast<float>(atlas_->Clip(tile_).W); }
    float CharHeight() const override { return static_cast<float>(atlas_->Clip(tile_).H); }
    void Render(Display::Graphics& g, const Region&, float x, float y, int) override {
        atlas_->render(g, tile_, x, y, Display::Trans::TRANS_NONE);
    }

    Ref<TextDrawable> Copy() const { return MakeRef<AtlasDraw>(atlas_, tile_); }
    bool IsLike(const AtlasDraw& other) const { return atlas_ == other.atlas_ && tile_ == other.tile_; }

private:
    Ref<Cell::CPJAtlas> atlas_;
    int tile_;
};

class SpriteDraw final : public Single<SpriteDraw> {
public:
    SpriteDraw(const Ref<Cell::Game::CSpriteMeta>& sprite, int anim) : sprite_(sprite, anim, 0) {}

    float CharWidth() const override { return sprite_.Width(); }
    float CharHeight() const override { return sprite_.Height(); }
    void Render(Display::Graphics& g, const Region&, float x, float y, int deltaMS) override {
        sprite_.Draw(g, x, y);
        sprite_.Step(deltaMS);
    }

    Ref<TextDrawable> Copy() const { return MakeRef<SpriteDraw>(sprite_.Sprite(), sprite_.Anim()); }
    bool IsLike(const SpriteDraw& other) const {
        return sprite_.Sprite() == other.sprite_.Sprite() && sprite_.Anim() == other.sprite_.Anim();
    }

private:
    PlayedSprite sprite_;
};

}  // namespace

Ref<TextDrawable> TextDrawableFactory::CreateTextDrawable(std::string_view name, const Text& value) {
    if (name != "image" && name != "atlas" && name != "sprite") return nullptr;
    std::vector<std::string_view> parts = CUtils::Split(value, ',');
    std::erase(parts, "");
    if (parts.empty()) return nullptr;
    if (name == "image") {
        const Ref<Display::Image> image = Pictures.LoadImage(std::string(parts[0]));
        if (!image) return nullptr;
        auto width = static_cast<float>(image->Width()), height = static_cast<float>(image->Height());
        if (parts.size() > 2) {
            // A text that is no number gives 0.
            TryParseNumber(parts[1], width);
            TryParseNumber(parts[2], height);
        }
        return MakeRef<ImageDraw>(image, width, height);
    }
    int number = 0;
    if (parts.size() < 3 || !TryParseNumber(parts[2], number)) return nullptr;
    const auto resource = Pictures.LoadResource(std::string(parts[0]));
    if (!resource) return nullptr;
    if (name == "atlas") {
        const auto atlas = resource->GetAtlas(parts[1]);
        if (!atlas) return nullptr;
        atlas->Clip(number);  // raises an error if there is no such clip
        return MakeRef<AtlasDraw>(atlas, number);
    }
    const auto sprite = resource->GetSpriteMeta(parts[1]);
    if (!sprite) return nullptr;
    sprite->getFrameCount(number);  // raises an error if there is no such animation
    return MakeRef<SpriteDraw>(sprite, number);
}

}  // namespace Varnis::GUI::RichText
