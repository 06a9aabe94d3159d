/*
 * Each loader hands its way of creating an object to Hold, which runs it only if nothing is held
 * and the name is not null.
 */
#include "framework/gui/text/Loaders.h"

#include "framework/gui/display/GraphicsDriver.h"

namespace Varnis::GUI::RichText {

Ref<Display::Image> ImageLoader::GetImage(const std::string& filePath) {
    return Hold([&] { return Display::GraphicsDriver::Needed().CreateImage(filePath); });
}

Ref<Cell::CPJResource> AtlasLoader::GetAtlasResource(const std::string& filePath) {
    return Hold([&] { return Cell::CPJResource::CreateResource(filePath); });
}

}  // namespace Varnis::GUI::RichText
