#pragma once

#include <memory>

#include "platform/engine/view/Renderers.h"

namespace Engine {

class Texture;

// A picture that stands in the scene, around its object and facing those who look along its Forward.
class FlatPicture final : public SheetRenderer {
public:
    using SheetRenderer::SheetRenderer;

    // By which the picture is multiplied.
    Colour Tint;
    // How many of its pixels are a metre.
    float PixelsPerMetre = 100;

    // Null shows nothing.
    const std::shared_ptr<Texture>& Picture() const noexcept { return picture_; }
    void SetPicture(std::shared_ptr<Texture> picture);

    BoundingBox Bounds() const override;
    void Draw(const Vector3& eye, Sheet& sheet) const override;
    void Describe(Fields& fields) override;

private:
    void OnCreated() override { SetPicture(picture_); }
    Matrix Place() const;

    std::shared_ptr<Texture> picture_;
};

}  // namespace Engine
