/*
 * Reads the fields of one trunk in file order and then hands the stream to LoadTextureData, which
 * has to leave it at the next trunk. The version decides which fields exist, so a wrong one would
 * shift all that follow.
 */
#include "framework/gui/m3z/M3ZTrunkMeta.h"

#include "framework/core/base/Exceptions.h"
#include "framework/gui/m3z/M3ZHeaderMeta.h"
#include "framework/io/stream/FixedEdian.h"

namespace Varnis::GUI::M3Z {

using IO::LittleEdian;

void M3ZTrunkMeta::Read(IO::Stream& data, std::uint32_t version) {
    const bool isExtended = version == M3Z_EXTENDED;
    type = M3ZType(LittleEdian::GetU32(data));
    if (!isExtended) flags = LittleEdian::GetU32(data);
    hasAlpha = LittleEdian::GetBool(data);
    pixelW = LittleEdian::GetS32(data);
    pixelH = LittleEdian::GetS32(data);
    // Other versions store no used size, so the whole texture counts as used.
    realPixelW = isExtended ? LittleEdian::GetS32(data) : pixelW;
    realPixelH = isExtended ? LittleEdian::GetS32(data) : pixelH;
    if (isExtended) extUTFData = LittleEdian::GetUTF(data);
    texDataSize = LittleEdian::GetS32(data);
    // Checked before LoadTextureData, so that an override can reserve `texDataSize` bytes knowing
    // that the stream's length covers them.
    if (texDataSize < 0 || texDataSize > data.Length() - data.Position()) throw EOFException("EOF of stream");
    LoadTextureData(data, version);
}

void M3ZTrunkMeta::LoadTextureData(IO::Stream& data, std::uint32_t) {
    data.SetPosition(data.Position() + texDataSize);
}

}  // namespace Varnis::GUI::M3Z
