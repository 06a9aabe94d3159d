#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "framework/engine/driver/m3z/M3ZTrunk.h"
#include "framework/gui/display/Image.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Texture.h"

namespace Varnis::Engine3D::Impl {

// What drawing needs to know of a picture.
class IEngineImageInterface {
public:
    virtual ~IEngineImageInterface() = default;

    virtual int Width() const = 0;
    virtual int Height() const = 0;
    virtual float MaxU() const = 0;
    virtual float MaxV() const = 0;
    // The second one has the alpha of the first, or is null.
    virtual std::shared_ptr<Engine::Texture> Texture() = 0;
    virtual std::shared_ptr<Engine::Texture> TextureMask() = 0;
};

// A picture of the engine driver: a texture, perhaps another one with its alpha, and how much of them is the
// picture. One that came from a path can give its textures back, and loads them again when they are asked
// for.
class EngineImage final : public GUI::Display::Image, public IEngineImageInterface {
public:
    // `res` is the path that it came from, or empty. What each of them takes is told at ResestTexture2D.
    EngineImage(std::span<const std::uint8_t> data, const std::string& name, std::string res);
    EngineImage(std::shared_ptr<Engine::Texture> tex, const std::string& name, std::string res);
    EngineImage(std::shared_ptr<Engine::Texture> tex, int logicW, int logicH, const std::string& name,
                std::string res);

    // Shows another picture from now on. A name that ends in ".m3z" or ".g3z" tells that the file is a
    // container of textures; others are PNG or JPEG files. What is broken raises an error, and the picture
    // stays as it was.
    void ResestTexture2D(std::span<const std::uint8_t> data, const std::string& name);
    // The whole texture, or a picture of that size in its corner.
    void ResestTexture2D(std::shared_ptr<Engine::Texture> tex, const std::string& name);
    void ResestTexture2D(std::shared_ptr<Engine::Texture> tex, int logicW, int logicH,
                         const std::string& name);
    // A container without a texture raises InvalidDataException.
    void InitWithM3Z(const Src::M3Z::M3ZHeader& header);

    // Smooth, and without an end at its edges.
    static void FilterTexture(Engine::Texture& tex);

    const std::string& ResourceStr() const noexcept { return mResStr; }

    int Width() const override { return mLogicW; }
    int Height() const override { return mLogicH; }
    float MaxU() const override { return mMaxU; }
    float MaxV() const override { return mMaxV; }
    // Loaded again if need be. Null when that fails.
    std::shared_ptr<Engine::Texture> Texture() override;
    std::shared_ptr<Engine::Texture> TextureMask() override;
    // Both in one, for those who draw with a single texture. Made when it is first asked for.
    std::shared_ptr<Engine::Texture> TextureWithMask();
    void CheckReload();

    // What draws the picture. Made when it is first asked for.
    std::shared_ptr<Engine::Material> GetMaterial();

    void ReleaseTexture() override;
    bool SupportReleaseTexture = true;

    // From another EngineImage. Places are those of the textures, whose rows count from the bottom.
    void CopyPixels(Image& srci, int sx, int sy, int sw, int sh, int dx, int dy) override;
    // Whoever draws takes changed pixels by itself.
    void Flush() override {}

protected:
    void Disposing() override;

private:
    void Take(std::shared_ptr<Engine::Texture> texture, std::shared_ptr<Engine::Texture> mask, int logicW,
              int logicH);
    void Forget();

    std::shared_ptr<Engine::Texture> mTexture;
    std::shared_ptr<Engine::Texture> mTextureMask;
    std::shared_ptr<Engine::Texture> mTextureWithMask;
    std::shared_ptr<Engine::Material> mMaterial;
    int mLogicW = 0;
    int mLogicH = 0;
    float mMaxU = 1;
    float mMaxV = 1;
    const std::string mResStr;
};

}  // namespace Varnis::Engine3D::Impl
