/*
 * Turns paths, streams, bytes and pixels into pictures, and hands the measuring of text to the
 * platform. A path goes through FindPicture, which searches the built-in textures and the resource
 * loaders and gives what it finds to a callback: CreateEngineImage makes a new picture from it,
 * ReloadImage refills an old one. Pictures from the other sources keep no path, so ReloadImage
 * leaves them alone. Exceptions raised while a picture is made are logged through Report, and the
 * caller gets null, or for a path perhaps a default picture.
 */
#include "framework/engine/driver/images/DrawingDriver.h"

#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/io/Resource.h"
#include "framework/io/files/StreamReads.h"

namespace Varnis::Engine3D::Impl {

namespace {

// The log gets this text, and then the error itself as a second entry, with its stack.
void Report(const std::string& what, const std::exception& error) {
    Log::LoggerFactory::GetLogger("EngineDriver")->Error(what + error.what(), error);
}

// Calls `take` with the resource at a path, as a texture or as the bytes of a file, and gives its answer.
// Nothing when there is no such resource.
template <class Take>
auto FindPicture(const std::string& path, const Take& take)
    -> decltype(take(std::span<const std::uint8_t>())) {
    const auto builtIn = [&](std::string_view name) {
        return EngineDriver::LoadFromResources<Engine::Texture>(name);
    };
    constexpr std::string_view res = EngineDriver::PREFIX_RES;
    const bool isBuiltIn = path.starts_with(res);
    // With the prefix, a built-in texture of that name wins, and the loaders get the full path
    // only when there is none. Without it the order is turned round: the loaders come first, and a
    // built-in texture is the last resort.
    if (isBuiltIn)
        if (const auto texture = builtIn(std::string_view(path).substr(res.size()))) return take(texture);
    // These paths always lead to archives and files, even if something else has the same path.
    const bool isPlain =
        !path.starts_with(EngineDriver::PREFIX_MPQ) && !path.starts_with(EngineDriver::PREFIX_FILE);
    const IO::ResourceData data =
        isPlain ? IO::Resource::LoadData(path) : IO::DefaultResourceLoader().LoadData(path);
    if (data) return take(std::span(*data));
    if (isPlain && !isBuiltIn)
        if (const auto texture = builtIn(path)) return take(texture);
    // The empty answer is a null picture for CreateEngineImage and false for ReloadImage.
    return {};
}

// `fill` gets a transparent texture.
Ref<EngineImage> MakeImage(int width, int height, const std::function<void(Engine::Texture&)>& fill) {
    const std::string name = "createRGBImage(" + std::to_string(width) + "," + std::to_string(height) + ")";
    try {
        auto texture = Engine::Texture::Create(width, height);
        fill(*texture);
        return MakeRef<EngineImage>(std::move(texture), name, "");
    } catch (const std::exception& error) {
        Report(name + " : ", error);
        return nullptr;
    }
}

}  // namespace

Ref<EngineImage> DrawingDriver::CreateEngineImage(std::string_view resource) {
    std::string path(resource);
    try {
        if (RedirectImage) path = RedirectImage(path);
        // The picture keeps the redirected path, so a later ReloadImage goes there without asking
        // RedirectImage again. A null from FindPicture goes to the caller as it is, because
        // OnGetDefaultImg is asked only after an exception.
        return FindPicture(path,
                           [&](auto found) { return MakeRef<EngineImage>(std::move(found), path, path); });
    } catch (const std::exception& error) {
        Report("Resource Read Error : " + path + "\n", error);
        return OnGetDefaultImg ? OnGetDefaultImg(path) : nullptr;
    }
}

void DrawingDriver::MeasureBeginnings(const Text& text, float size, FontStyle style, int borderTime,
                                      std::vector<float>& widths, float& height) {
    // When the platform answers false, the base class measures instead, with the same arguments.
    if (!EngineDriver::Platform().MeasureBeginnings(text, size, style, borderTime, widths, height))
        GraphicsDriver::MeasureBeginnings(text, size, style, borderTime, widths, height);
}

void DrawingDriver::ReloadImage(Image& img) {
    auto* const image = dynamic_cast<EngineImage*>(&img);
    if (image == nullptr || image->ResourceStr().empty()) return;
    const std::string& path = image->ResourceStr();
    try {
        // When nothing is found, the callback does not run and the picture is left as it was, so
        // the answer can be dropped.
        FindPicture(path, [&](auto found) {
            image->ResestTexture2D(std::move(found), path);
            return true;
        });
    } catch (const std::exception& error) {
        Report("Resource Read Error : " + path + "\n", error);
    }
}

Ref<EngineImage> DrawingDriver::CreateEngineImage(const Ref<IO::Stream>& stream) {
    if (!stream) {
        Engine::Application::Current().Log().Error("Invalid Param : create Image from stream");
        return nullptr;
    }
    try {
        return MakeRef<EngineImage>(IO::IOUtil::ReadToEnd(*stream), "createImage(stream)", "");
    } catch (const std::exception& error) {
        Report("Stream Read Error ", error);
        return nullptr;
    }
}

Ref<EngineImage> DrawingDriver::CreateEngineImage(std::span<const std::uint8_t> imageData, int imageOffset,
                                                  int imageLength) {
    try {
        const auto offset = static_cast<std::size_t>(imageOffset),
                   length = static_cast<std::size_t>(imageLength);
        // The offset is checked before the subtraction, which would otherwise wrap round to a huge
        // number. With 10 bytes, offset 8 and length 5, only 2 bytes are left, so this throws.
        // Offset 10 with length 0 passes and gives an empty span.
        if (imageOffset < 0 || imageLength < 0 || offset > imageData.size() ||
            length > imageData.size() - offset)
            throw IndexOutOfRangeException();
        return MakeRef<EngineImage>(imageData.subspan(offset, length), "createImage(byte[])", "");
    } catch (const std::exception& error) {
        Report("ImageData Read Error ", error);
        return nullptr;
    }
}

Ref<EngineImage> DrawingDriver::CreateEngineRGBImage(int width, int height,
                                                     std::span<const std::uint32_t> rgba) {
    return MakeImage(width, height, [&](Engine::Texture& texture) {
        // Counts the whole columns' worth of pixels by division, so that no product can overflow.
        // For 4 by 3, 12 pixels give 3 and pass, while 11 give 2 and throw. Pixels beyond the
        // needed number are ignored.
        if (rgba.size() / static_cast<std::size_t>(width) < static_cast<std::size_t>(height))
            throw ArgumentException("There are only " + std::to_string(rgba.size()) + " pixels");
        auto pixel = rgba.begin();
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y) {
                // The pixel for x and y is number x * height + y. In a picture 2 wide and 3 high,
                // number 4 lands at x 1, y 1.
                const GUI::Display::Color colour = *pixel++;
                texture.SetPixel(x, y, {colour.R8(), colour.G8(), colour.B8(), colour.A8()});
            }
    });
}

Ref<EngineImage> DrawingDriver::CreateEngineRGBImage(int width, int height) {
    return MakeImage(width, height, [](Engine::Texture&) {});
}

Ref<EngineTextLayer> DrawingDriver::CreateEngineTextLayer(const Text& text, float size, FontStyle style) {
    return MakeRef<EngineTextLayer>(text, style, size);
}

Ref<EngineVertexBuffer> DrawingDriver::CreateEngineVertexBuffer(int capacity) {
    return MakeRef<EngineVertexBuffer>(capacity);
}

bool DrawingDriver::TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime,
                                      float testWidth, float& realWidth, float& realHeight) {
    return EngineDriver::Platform().TestTextLineBreak(text, size, style, borderTime, testWidth, realWidth,
                                                      realHeight);
}

}  // namespace Varnis::Engine3D::Impl
