/*
 * Wraps a bare texture in a sheet and a picture that covers all of it, and ties a callback to the
 * end of that sheet.
 */
#include "framework/uikit/drawing/Picture.h"

#include <utility>

namespace Kui {

std::shared_ptr<const Picture> PictureOf(std::shared_ptr<const Engine::Texture> texture,
                                         std::function<void()> onRelease) {
    // The size is read first, since the texture is moved away below.
    const Vector2 size(static_cast<float>(texture->Width()), static_cast<float>(texture->Height()));
    // Copies of the picture, such as one with corners, share the sheet.
    const std::shared_ptr<const Sheet> sheet(new Sheet{.Texture = std::move(texture)},
                                             [onRelease = std::move(onRelease)](const Sheet* ended) {
                                                 // The sheet goes first, so its hold on the texture
                                                 // has ended when the callback runs.
                                                 delete ended;
                                                 if (onRelease) onRelease();
                                             });
    return std::make_shared<Picture>(Picture{.Sheet = sheet, .Size = size});
}

}  // namespace Kui
