#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/view/Renderers.h"
#include "platform/fonts/Lines.h"

namespace Engine {

// A text in the scene, with its middle at its object. It faces viewers who look along the object's Forward.
// Each text has a picture of its own, so use it for few texts only.
class SceneText final : public SheetRenderer {
public:
    using SheetRenderer::SheetRenderer;

    // The colour of the letters.
    Colour Tint;

    const std::string& Text() const noexcept { return text_; }
    // A line end in the text begins a new line. Setting the same text again costs nothing.
    void SetText(std::string text);
    // Null shows nothing.
    void SetFont(std::shared_ptr<FontAsset> font);
    // The size of the letters, in metres.
    void SetSize(float size);

    // The width of the longest line, in units of the object.
    float PreferredWidth() const noexcept { return width_; }

    BoundingBox Bounds() const override;
    void Draw(const Vector3& eye, Sheet& sheet) const override;
    void Describe(Fields& fields) override;

private:
    void OnCreated() override { Refresh(); }
    void Refresh();
    std::shared_ptr<Texture> DrawPicture(const std::vector<Fonts::Letter>& letters,
                                         const std::vector<Fonts::Line>& lines);
    Matrix Place() const;

    std::string text_;
    std::shared_ptr<FontAsset> font_;
    float size_ = 1;
    float width_ = 0;
    Vector2 area_;  // the size of the picture, in multiples of size_
};

}  // namespace Engine
