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
    // TextureMask has the alpha of the other texture. It is null when there is no such mask.
    virtual std::shared_ptr<Engine::Texture> Texture() = 0;
    virtual std::shared_ptr<Engine::Texture> TextureMask() = 0;
};

// A picture of the engine driver: a texture, perhaps a second one with its alpha, and the size of the part
// that is the picture. A picture that came from a path can release its textures, and loads them again when
// they are needed.
class EngineImage final : public GUI::Display::Image, public IEngineImageInterface {
public:
    // `res` is the path from which the picture came, or empty. The other arguments are those of
    // ResestTexture2D.
    EngineImage(std::span<const std::uint8_t> data, const std::string& name, std::string res);
    EngineImage(std::shared_ptr<Engine::Texture> tex, const std::string& name, std::string res);
    EngineImage(std::shared_ptr<Engine::Texture> tex, int logicW, int logicH, const std::string& name,
                std::string res);

    // Replaces the picture. A name that ends with ".m3z" or ".g3z" means that `data` is a container of
    // textures. Otherwise it is a PNG or JPEG file. Broken data raises an error, and the picture stays as it
    // was.
    void ResestTexture2D(std::span<const std::uint8_t> data, const std::string& name);
    // Replaces the picture by a whole texture, or by the part of this size in its corner.
    void ResestTexture2D(std::shared_ptr<Engine::Texture> tex, const std::string& name);
    void ResestTexture2D(std::shared_ptr<Engine::Texture> tex, int logicW, int logicH,
                         const std::string& name);
    // A container without a texture raises InvalidDataException.
    void InitWithM3Z(const Src::M3Z::M3ZHeader& header);

    // Makes the texture smooth, and lets it end at its edges instead of repeating.
    static void FilterTexture(Engine::Texture& tex);

    const std::string& ResourceStr() const noexcept { return mResStr; }

    int Width() const override { return mLogicW; }
    int Height() const override { return mLogicH; }
    float MaxU() const override { return mMaxU; }
    float MaxV() const override { return mMaxV; }
    // The textures are loaded again if need be. Null when that fails.
    std::shared_ptr<Engine::Texture> Texture() override;
    std::shared_ptr<Engine::Texture> TextureMask() override;
    // The texture with the alpha of the mask, for drawing with a single texture. Made on first use.
    std::shared_ptr<Engine::Texture> TextureWithMask();
    void CheckReload();

    // The material that draws the picture. Made on first use.
    std::shared_ptr<Engine::Material> GetMaterial();

    void ReleaseTexture() override;
    bool SupportReleaseTexture = true;

    // Copies pixels from another EngineImage. Places are those of the textures, whose rows count from the
    // bottom.
    void CopyPixels(Image& srci, int sx, int sy, int sw, int sh, int dx, int dy) override;
    // Does nothing, because the painter notices changed pixels by itself.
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
