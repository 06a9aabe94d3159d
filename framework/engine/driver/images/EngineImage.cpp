/*
 * Holds the textures of a picture, which can be dropped and loaded again, and the things made from
 * them. The ResestTexture2D forms and InitWithM3Z all end in Take, which swaps the textures in and
 * works out how much of them is the picture. Texture, TextureMask and GetMaterial call CheckReload
 * first; if the texture is gone, it asks the GraphicsDriver to reload this picture. The combined
 * texture and the material are caches built from the present textures, so Forget clears all of
 * them together.
 */
#include "framework/engine/driver/images/EngineImage.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "framework/core/util/TextOrder.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/images/EngineShaders.h"
#include "framework/engine/driver/m3z/G3ZStream.h"
#include "platform/engine/Application.h"
#include "platform/engine/view/IPainter.h"

namespace Varnis::Engine3D::Impl {

namespace {

using Engine::Texture;
using Src::M3Z::G3ZStream;
using Src::M3Z::M3ZHeader;

bool HasEnding(std::string_view name, std::string_view ending) {
    return name.size() >= ending.size() && EqualsIgnoreCase(name.substr(name.size() - ending.size()), ending);
}

// Textures that are part of the program have a name already.
void NameTexture(Texture& texture, const std::string& name) {
    if (texture.Name().empty()) texture.SetName(name);
}

// The share of a texture's side that the picture fills: 100 of 128 gives 0.78125. A picture size
// larger than the texture, such as 200 of 128, is held at 1.
float PartOf(int logic, int whole) {
    return std::min(static_cast<float>(logic) / static_cast<float>(whole), 1.0f);
}

}  // namespace

EngineImage::EngineImage(std::span<const std::uint8_t> data, const std::string& name, std::string res)
    : Image("EngineImage"), mResStr(std::move(res)) {
    ResestTexture2D(data, name);
}

EngineImage::EngineImage(std::shared_ptr<Engine::Texture> tex, const std::string& name, std::string res)
    : Image("EngineImage"), mResStr(std::move(res)) {
    ResestTexture2D(std::move(tex), name);
}

EngineImage::EngineImage(std::shared_ptr<Engine::Texture> tex, int logicW, int logicH,
                         const std::string& name, std::string res)
    : Image("EngineImage"), mResStr(std::move(res)) {
    ResestTexture2D(std::move(tex), logicW, logicH, name);
}

void EngineImage::ResestTexture2D(std::span<const std::uint8_t> data, const std::string& newName) {
    if (HasEnding(newName, ".m3z") || HasEnding(newName, ".g3z")) {
        // The name has to be set before InitWithM3Z, which builds the names of the trunks from it.
        name = newName;
        IO::MemoryStream plain(data);
        if (HasEnding(newName, ".m3z")) return InitWithM3Z(M3ZHeader(plain));
        return InitWithM3Z(M3ZHeader(*G3ZStream::AllocDecompressToStream(data)));
    }
    ResestTexture2D(Engine::Texture::Read(data), newName);
}

void EngineImage::ResestTexture2D(std::shared_ptr<Engine::Texture> tex, const std::string& newName) {
    const int width = tex->Width(), height = tex->Height();
    ResestTexture2D(std::move(tex), width, height, newName);
}

void EngineImage::ResestTexture2D(std::shared_ptr<Engine::Texture> tex, int logicW, int logicH,
                                  const std::string& newName) {
    name = newName;
    NameTexture(*tex, name);
    Take(std::move(tex), nullptr, logicW, logicH);
}

void EngineImage::InitWithM3Z(const M3ZHeader& header) {
    if (header.trunks.empty()) throw InvalidDataException("There is no texture in the M3Z data");
    const auto load = [&](std::size_t index) -> std::shared_ptr<Engine::Texture> {
        // A second trunk is optional. Without it the mask is null, and the picture is drawn from
        // one texture.
        if (index >= header.trunks.size()) return nullptr;
        auto texture = header.trunks[index].LoadRawTextureData();
        NameTexture(*texture, name + "(Trunk" + std::to_string(index) + ")");
        return texture;
    };
    auto texture = load(0);
    // Both trunks are loaded before Take runs, so an error in either one leaves the old textures
    // in place.
    Take(std::move(texture), load(1), header.srcWidth, header.srcHeight);
}

void EngineImage::Take(std::shared_ptr<Engine::Texture> texture, std::shared_ptr<Engine::Texture> mask,
                       int logicW, int logicH) {
    // Clears the caches too, since they were built from the old textures. The new textures are
    // held by the parameters, so they survive even if they are the ones being forgotten.
    Forget();
    mTexture = std::move(texture);
    mTextureMask = std::move(mask);
    FilterTexture(*mTexture);
    if (mTextureMask) FilterTexture(*mTextureMask);
    mLogicW = logicW;
    mLogicH = logicH;
    mMaxU = PartOf(logicW, mTexture->Width());
    mMaxV = PartOf(logicH, mTexture->Height());
}

void EngineImage::FilterTexture(Engine::Texture& tex) {
    tex.IsSmooth = true;
    tex.Repeats = false;
}

std::shared_ptr<Engine::Texture> EngineImage::Texture() {
    CheckReload();
    return mTexture;
}

std::shared_ptr<Engine::Texture> EngineImage::TextureMask() {
    CheckReload();
    return mTextureMask;
}

std::shared_ptr<Engine::Texture> EngineImage::TextureWithMask() {
    // Has to come before the look at mTextureMask, because a reload may replace the mask as well.
    // Without a mask or a painter the plain texture is the answer.
    const auto texture = Texture();
    Engine::IPainter* const painter = Engine::Application::Current().Painter();
    if (!texture || !mTextureMask || painter == nullptr) return texture;
    if (!mTextureWithMask) {
        // The graphics device copies the pixels, because only it can read every format.
        const auto target = Engine::Texture::CreateTarget(texture->Width(), texture->Height());
        // Both textures are read through the same target, so their arrays have equal length and
        // index i means the same pixel in both. The bytes are copied out because the next read
        // overwrites the target.
        const auto read = [&](const Engine::Texture& one) {
            painter->Copy(one, *target);
            target->ReadBack();
            return std::vector(target->Bytes().begin(), target->Bytes().end());
        };
        std::vector<std::byte> pixels = read(*texture);
        // The new alpha is the mask's red times its alpha over 255. Red 128 with alpha 255 gives
        // 128, and so does red 255 with alpha 128. The first texture's own alpha is replaced.
        const std::vector<std::byte> mask = read(*mTextureMask);
        // Some masks keep the alpha as red, others have it as their own alpha.
        for (std::size_t i = 0; i < pixels.size(); i += 4)
            pixels[i + 3] = static_cast<std::byte>(std::to_integer<int>(mask[i]) *
                                                   std::to_integer<int>(mask[i + 3]) / 255);
        mTextureWithMask = Engine::Texture::Create(texture->Width(), texture->Height(),
                                                   Engine::PixelFormat::Rgba8, std::move(pixels));
        FilterTexture(*mTextureWithMask);
    }
    return mTextureWithMask;
}

void EngineImage::CheckReload() {
    if (mTexture && mTexture->Exists()) return;
    if (GUI::Display::GraphicsDriver* const driver = GUI::Display::GraphicsDriver::Instance())
        driver->ReloadImage(*this);
}

std::shared_ptr<Engine::Material> EngineImage::GetMaterial() {
    // Must come first: a reload goes through Take, which drops the material. In the other order,
    // the caller could get a material that still has the lost textures.
    CheckReload();
    if (!mMaterial) mMaterial = EngineShaders::CreateMaterialMIVU(*this);
    return mMaterial;
}

void EngineImage::ReleaseTexture() {
    // A picture without a path keeps its textures, because nothing could load them again.
    if (SupportReleaseTexture && !mResStr.empty()) Forget();
}

void EngineImage::Forget() {
    // The size and the MaxU and MaxV values stay, so a released picture can still be measured
    // without a reload.
    mTexture = nullptr;
    mTextureMask = nullptr;
    mTextureWithMask = nullptr;
    mMaterial = nullptr;
}

void EngineImage::CopyPixels(Image& srci, int sx, int sy, int sw, int sh, int dx, int dy) {
    const auto from = dynamic_cast<EngineImage&>(srci).Texture();
    const auto to = Texture();
    // The combined texture was made from the pixels that now change, so it is built again on its
    // next use.
    mTextureWithMask = nullptr;
    if (from && to) EngineDriver::Platform().CopyPixels(*from, sx, sy, sw, sh, *to, dx, dy);
}

void EngineImage::Disposing() {
    Forget();
    Image::Disposing();
}

}  // namespace Varnis::Engine3D::Impl
