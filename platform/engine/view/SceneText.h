#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/view/Renderers.h"
#include "platform/fonts/Lines.h"

namespace Engine {

// Letters that stand in the scene, around their object and facing those who look along its Forward. There are
// few of them: each keeps a picture of its own.
class SceneText final : public SheetRenderer {
public:
    using SheetRenderer::SheetRenderer;

    // Of the letters, which are white.
    Colour Tint;

    const std::string& Text() const noexcept { return text_; }
    // Line ends begin a new line. The text that is there already costs nothing.
    void SetText(std::string text);
    // Null shows nothing.
    void SetFont(std::shared_ptr<FontAsset> font);
    // How high letters are, in metres.
    void SetSize(float size);

    // Of the longest line, in the measure of its object.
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
    Vector2 area_;  // of the picture, as a share of the size
};

}  // namespace Engine
