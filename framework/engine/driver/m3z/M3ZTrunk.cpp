/*
 * Connects a texture's entry in a container to its data: the type picks the decoder that reads the
 * bytes, and later the pixel format in which the device gets them.
 */
#include "framework/engine/driver/m3z/M3ZTrunk.h"

namespace Varnis::Engine3D::Src::M3Z {

using Graphics::PixelFormat;

PixelFormat M3ZTrunk::GetTextureFormat(M3ZType mtype) {
    switch (mtype) {
        case M3ZType::M3Z_TYPE_PVR2:
            return PixelFormat::Pvrtc2;
        case M3ZType::M3Z_TYPE_PVR1:
        case M3ZType::M3Z_TYPE_PVR4:
        case M3ZType::M3Z_TYPE_PVRA:
        case M3ZType::M3Z_TYPE_PKM1:
        case M3ZType::M3Z_TYPE_PKMA:
        case M3ZType::M3Z_TYPE_ATC_E:
        case M3ZType::M3Z_TYPE_ATC_I:
        case M3ZType::M3Z_TYPE_ATC_RGB:
        case M3ZType::M3Z_TYPE_ETC1:
        case M3ZType::M3Z_TYPE_ETCA:
            return PixelFormat::Etc1;
        case M3ZType::M3Z_TYPE_ETC2:
            return PixelFormat::Etc2;
        case M3ZType::M3Z_TYPE_ASTC:
            return PixelFormat::Astc4x4;
        case M3ZType::M3Z_TYPE_A8:
            return PixelFormat::Alpha8;
        case M3ZType::M3Z_TYPE_DXT1:
            return PixelFormat::Bc1;
        case M3ZType::M3Z_TYPE_DXT3:
        case M3ZType::M3Z_TYPE_DXT5:
            return PixelFormat::Bc3;
        default:
            return PixelFormat::Rgba8;
    }
}

std::shared_ptr<Engine::Texture> M3ZTrunk::LoadRawTextureData() const {
    return texData != nullptr ? texData->LoadRawTextureData(*this) : nullptr;
}

// A fresh decoder is made for each call, so loading again replaces the earlier data.
void M3ZTrunk::LoadTextureData(IO::Stream& data, std::uint32_t) {
    const std::int64_t end = data.Position() + texDataSize;
    texData = MakeTextureData(type);
    texData->Decode(*this, data);
    // Decoders may stop early, as the KTX one does after its first picture. The jump to the end
    // keeps the next read in place: data that starts at 100 with a size of 50 leaves the stream at
    // 150.
    data.SetPosition(end);
}

}  // namespace Varnis::Engine3D::Src::M3Z
