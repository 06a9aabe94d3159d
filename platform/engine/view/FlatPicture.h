#pragma once

#include <memory>

#include "platform/engine/view/Renderers.h"

namespace Engine {

class Texture;

// A flat picture in the scene, with its middle at its object. It faces viewers who look along the object's
// Forward.
class FlatPicture final : public SheetRenderer {
public:
    using SheetRenderer::SheetRenderer;

    // The picture is multiplied by this colour.
    Colour Tint;
    // The number of the picture's pixels for each metre of the scene.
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
