/*
 * Draws a picture as one square in a sheet, sized by its pixels and placed by its object.
 */
#include "platform/engine/view/FlatPicture.h"

#include <utility>

#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

void FlatPicture::SetPicture(std::shared_ptr<Texture> picture) {
    picture_ = std::move(picture);
    // Each call makes a new material, so pictures do not share one.
    const auto material = std::make_shared<Material>("Picture");
    material->SetTexture(Material::MainTexture, picture_);
    SetMaterials({material});
}

Matrix FlatPicture::Place() const {
    const float width = picture_ ? static_cast<float>(picture_->Width()) : 0;
    const float height = picture_ ? static_cast<float>(picture_->Height()) : 0;
    // The size applies first, in the object's own space: 200 by 50 pixels at 100 a metre make 2 by
    // 0.5 metres, before the object's own scale. Without a picture the size is 0, and Bounds
    // shrinks to a point.
    return Space::Place({}, Quaternion::Identity, {width / PixelsPerMetre, height / PixelsPerMetre, 1}) *
           Object().Transform().ToWorld();
}

BoundingBox FlatPicture::Bounds() const {
    return Around({Vector3(-0.5f, -0.5f, 0), Vector3(0.5f, 0.5f, 0)}, Place());
}

void FlatPicture::Draw(const Vector3&, Sheet& sheet) const {
    if (picture_) sheet.AddSquare(Place(), {0, 0, 1, 1}, Tint);
}

void FlatPicture::Describe(Fields& fields) {
    // Without the material, which SetPicture makes.
    fields("sortingOrder", SortingOrder);
    fields("picture", picture_);
    fields("colour", Tint);
    fields("pixelsPerMetre", PixelsPerMetre);
}

}  // namespace Engine
