#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "framework/core/stream/Stream.h"
#include "framework/gui/m3z/M3ZTrunkMeta.h"
#include "platform/engine/assets/Texture.h"

namespace Varnis::Engine3D::Src::M3Z {

using GUI::M3Z::M3ZTrunkMeta;
using GUI::M3Z::M3ZType;

// The texture in a trunk. Most types begin with the head of a file format, which is kept as it was read.
// Nothing in it is checked.
class ICompressTextureData {
public:
    virtual ~ICompressTextureData() = default;

    // The bytes that the graphics device takes.
    const std::vector<std::uint8_t>& RawData() const noexcept { return rawData; }

    // Reads from the first byte of a trunk's data. Data that is longer than the trunk raises EOFException.
    virtual void Decode(const M3ZTrunkMeta& trunk, IO::Stream& stream) = 0;
    // Writes what Decode can read.
    virtual void Encode(IO::Stream& stream) const = 0;

    // A texture of the size that the trunk tells. Too few bytes for it raise EOFException. Only if the pixels
    // are a whole picture file, the texture has the size of that picture.
    std::shared_ptr<Engine::Texture> LoadRawTextureData(const M3ZTrunkMeta& trunk) const;

protected:
    std::vector<std::uint8_t> rawData;
};

// Reads and writes the fields that `Head` lists.
template <class Head>
class TextureData : public ICompressTextureData {
public:
    void Decode(const M3ZTrunkMeta& trunk, IO::Stream& stream) final;
    void Encode(IO::Stream& stream) const final;
};

// There is no head.
struct UnknowTexHeader final : TextureData<UnknowTexHeader> {
    static void Fields(auto&, const auto&) {}
};

struct ASTCTexHeader final : TextureData<ASTCTexHeader> {
    std::array<std::uint8_t, 4> magic{};
    std::uint8_t blockdim_x = 0, blockdim_y = 0, blockdim_z = 0;
    std::array<std::uint8_t, 3> xsize{}, ysize{}, zsize{};

    static void Fields(auto& head, const auto& field) {
        field(head.magic), field(head.blockdim_x), field(head.blockdim_y), field(head.blockdim_z);
        field(head.xsize), field(head.ysize), field(head.zsize);
    }
};

struct PVRTexHeader final : TextureData<PVRTexHeader> {
    std::uint32_t headerLength = 0, height = 0, width = 0, numMipmaps = 0, flags = 0, dataLength = 0, bpp = 0,
                  bitmaskRed = 0, bitmaskGreen = 0, bitmaskBlue = 0, bitmaskAlpha = 0, pvrTag = 0,
                  numSurfs = 0;

    static void Fields(auto& head, const auto& field) {
        field(head.headerLength), field(head.height), field(head.width), field(head.numMipmaps);
        field(head.flags), field(head.dataLength), field(head.bpp), field(head.bitmaskRed);
        field(head.bitmaskGreen), field(head.bitmaskBlue), field(head.bitmaskAlpha), field(head.pvrTag);
        field(head.numSurfs);
    }
};

struct PKMTexHeader final : TextureData<PKMTexHeader> {
    std::array<std::uint8_t, 4> MagicNumber{};
    std::array<std::uint8_t, 2> Version{}, DataType{};
    std::uint16_t ExtWidth = 0, ExtHeight = 0, SrcWidth = 0, SrcHeight = 0;  // the high byte first

    static void Fields(auto& head, const auto& field) {
        field(head.MagicNumber), field(head.Version), field(head.DataType);
        field(head.ExtWidth), field(head.ExtHeight), field(head.SrcWidth), field(head.SrcHeight);
    }
};

// Only the largest picture of the file is read.
struct KTXTexHeader final : TextureData<KTXTexHeader> {
    std::array<std::uint8_t, 12> identifier{};
    std::uint32_t endianness = 0, glType = 0, glTypeSize = 0, glFormat = 0, glInternalFormat = 0,
                  glBaseInternalFormat = 0, pixelWidth = 0, pixelHeight = 0, pixelDepth = 0,
                  numberOfArrayElements = 0, numberOfFaces = 0, numberOfMipmapLevels = 0;

    static void Fields(auto& head, const auto& field) {
        field(head.identifier), field(head.endianness), field(head.glType), field(head.glTypeSize);
        field(head.glFormat), field(head.glInternalFormat), field(head.glBaseInternalFormat);
        field(head.pixelWidth), field(head.pixelHeight), field(head.pixelDepth);
        field(head.numberOfArrayElements), field(head.numberOfFaces), field(head.numberOfMipmapLevels);
    }
};

// Reads textures of this type.
std::unique_ptr<ICompressTextureData> MakeTextureData(M3ZType type);

}  // namespace Varnis::Engine3D::Src::M3Z
