/*
 * Reads and writes the textures of a container, each as a head of fields followed by raw bytes,
 * and makes engine textures of them. MakeTextureData picks the head type. Its Fields list is
 * walked by a reader in Decode and by a writer in Encode, so both keep the same field order.
 * LoadRawTextureData needs the bytes from Decode, but takes size and format from the trunk, not
 * from the head.
 */
#include "framework/engine/driver/m3z/TextureData.h"

#include <algorithm>
#include <span>

#include "framework/core/base/Exceptions.h"
#include "framework/engine/driver/m3z/M3ZTrunk.h"
#include "framework/io/stream/FixedEdian.h"

namespace Varnis::Engine3D::Src::M3Z {

namespace {

using IO::BigEdian;
using IO::LittleEdian;

// The type of a field chooses its byte order. Only the PKM head has 16-bit fields, and they are
// big-endian: the bytes 01 00 give 256. The 32-bit fields are little-endian, so 01 00 00 00 gives
// 1.
struct FieldReader {
    IO::Stream& stream;

    void operator()(std::uint8_t& value) const { value = LittleEdian::GetU8(stream); }
    void operator()(std::uint16_t& value) const { value = BigEdian::GetU16(stream); }
    void operator()(std::uint32_t& value) const { value = LittleEdian::GetU32(stream); }
    template <std::size_t Size>
    void operator()(std::array<std::uint8_t, Size>& value) const {
        IO::IOUtil::ReadToEnd(stream, value);
    }
};

struct FieldWriter {
    IO::Stream& stream;

    void operator()(std::uint8_t value) const { LittleEdian::PutU8(stream, value); }
    void operator()(std::uint16_t value) const { BigEdian::PutU16(stream, value); }
    void operator()(std::uint32_t value) const { LittleEdian::PutU32(stream, value); }
    void operator()(std::span<const std::uint8_t> value) const { stream.Write(value); }
};

// How many bytes of texture follow the head: the rest of the trunk, unless the head tells it.
std::int64_t SizeOf(const ICompressTextureData&, IO::Stream&, std::int64_t left) {
    return left;
}
std::int64_t SizeOf(const PVRTexHeader& head, IO::Stream&, std::int64_t) {
    return head.dataLength;
}
// The head takes 60 bytes. If the length read there is 32, the position goes from 64 to 96, the
// picture's size is read at 96, and the picture starts at 100.
std::int64_t SizeOf(const KTXTexHeader&, IO::Stream& stream, std::int64_t) {
    const std::uint32_t bytesOfKeyValueData = LittleEdian::GetU32(stream);
    stream.SetPosition(stream.Position() + bytesOfKeyValueData);
    return LittleEdian::GetU32(stream);
}

void PutSize(const ICompressTextureData&, IO::Stream&) {}
// The key and value data was skipped in reading and is not kept, so its length is written as 0.
void PutSize(const KTXTexHeader& head, IO::Stream& stream) {
    constexpr std::uint32_t bytesOfKeyValueData = 0;
    LittleEdian::PutU32(stream, bytesOfKeyValueData);
    LittleEdian::PutU32(stream, static_cast<std::uint32_t>(head.RawData().size()));
}

bool IsPictureFile(std::span<const std::uint8_t> bytes) {
    constexpr std::array<std::uint8_t, 8> png = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    constexpr std::array<std::uint8_t, 3> jpeg = {0xFF, 0xD8, 0xFF};
    const auto begins = [&](std::span<const std::uint8_t> mark) {
        // A file that ends right after its mark does not count as a picture.
        return bytes.size() > mark.size() && std::ranges::equal(mark, bytes.first(mark.size()));
    };
    return begins(png) || begins(jpeg);
}

}  // namespace

template <class Head>
void TextureData<Head>::Decode(const M3ZTrunkMeta& trunk, IO::Stream& stream) {
    auto& head = static_cast<Head&>(*this);
    const std::int64_t end = stream.Position() + trunk.texDataSize;
    Head::Fields(head, FieldReader{stream});
    const std::int64_t size = SizeOf(head, stream, end - stream.Position());
    // The position is asked again because SizeOf may have moved it. If it went past the end of the
    // trunk, the difference is negative, and even a size of 0 is refused.
    if (size < 0 || size > end - stream.Position()) throw EOFException("EOF of stream");
    rawData = IO::IOUtil::ReadExpect(stream, size);
}

template <class Head>
void TextureData<Head>::Encode(IO::Stream& stream) const {
    const auto& head = static_cast<const Head&>(*this);
    Head::Fields(head, FieldWriter{stream});
    PutSize(head, stream);
    stream.Write(rawData);
}

std::shared_ptr<Engine::Texture> ICompressTextureData::LoadRawTextureData(const M3ZTrunkMeta& trunk) const {
    const bool mayBeFile = trunk.type == M3ZType::M3Z_TYPE_PNG || trunk.type == M3ZType::M3Z_TYPE_JPG;
    // Trunks of these two types may also hold plain pixels, so the first bytes decide. Without a
    // mark, they go on as Rgba8.
    if (mayBeFile && IsPictureFile(rawData)) return Engine::Texture::Read(rawData);

    const Graphics::PixelFormat format = M3ZTrunk::GetTextureFormat(trunk.type);
    // Sides below 1 are refused before BytesOf has to calculate with them. More bytes than needed
    // are accepted.
    if (trunk.pixelW < 1 || trunk.pixelH < 1 ||
        rawData.size() < Graphics::BytesOf(format, trunk.pixelW, trunk.pixelH))
        throw EOFException("EOF of stream");
    const auto bytes = std::as_bytes(std::span(rawData));
    return Engine::Texture::Create(trunk.pixelW, trunk.pixelH, format, {bytes.begin(), bytes.end()});
}

std::unique_ptr<ICompressTextureData> MakeTextureData(M3ZType type) {
    switch (type) {
        case M3ZType::M3Z_TYPE_PVR1:
        case M3ZType::M3Z_TYPE_PVR2:
        case M3ZType::M3Z_TYPE_PVR4:
        case M3ZType::M3Z_TYPE_PVRA:
            return std::make_unique<PVRTexHeader>();
        case M3ZType::M3Z_TYPE_ETC1:
        case M3ZType::M3Z_TYPE_ETCA:
            return std::make_unique<KTXTexHeader>();
        case M3ZType::M3Z_TYPE_PKM1:
        case M3ZType::M3Z_TYPE_PKMA:
        case M3ZType::M3Z_TYPE_ETC2:
            return std::make_unique<PKMTexHeader>();
        case M3ZType::M3Z_TYPE_ASTC:
            return std::make_unique<ASTCTexHeader>();
        // Types without a head, such as PNG, A8 and DXT, keep the whole trunk as raw bytes.
        default:
            return std::make_unique<UnknowTexHeader>();
    }
}

}  // namespace Varnis::Engine3D::Src::M3Z
