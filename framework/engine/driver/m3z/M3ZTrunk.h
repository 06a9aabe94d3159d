#pragma once

#include <cstdint>
#include <memory>

#include "framework/engine/driver/m3z/TextureData.h"
#include "framework/gui/m3z/M3ZHeaderMeta.h"
#include "platform/engine/assets/Texture.h"

namespace Varnis::Engine3D::Src::M3Z {

// One texture of a container, with its data.
class M3ZTrunk final : public M3ZTrunkMeta {
public:
    // The format in which a graphics device gets this type. Unknown types count as plain pixels.
    static Graphics::PixelFormat GetTextureFormat(M3ZType mtype);

    // Null when the trunk was not read yet. Too few pixels for the size raise EOFException.
    std::shared_ptr<Engine::Texture> LoadRawTextureData() const;

    std::unique_ptr<ICompressTextureData> texData;

protected:
    void LoadTextureData(IO::Stream& data, std::uint32_t version) override;
};

using M3ZHeader = GUI::M3Z::M3ZHeaderMeta<M3ZTrunk>;

}  // namespace Varnis::Engine3D::Src::M3Z
