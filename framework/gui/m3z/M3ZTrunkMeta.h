#pragma once

#include <cstdint>

#include "framework/core/base/Text.h"
#include "framework/core/stream/Stream.h"
#include "framework/gui/m3z/M3ZType.h"

namespace Varnis::GUI::M3Z {

// One texture of a container. This class passes its data by; whoever wants them derives from it.
class M3ZTrunkMeta {
public:
    M3ZTrunkMeta() = default;
    virtual ~M3ZTrunkMeta() = default;

    // From the trunk's first byte to behind its last one, by the version of its container. What does not fit
    // into the stream raises EOFException.
    void Read(IO::Stream& data, std::uint32_t version);

    M3ZType type{};
    std::uint32_t flags = 0;  // not in version 256
    bool hasAlpha = false;
    // Of the texture, and of the part of it that means something.
    std::int32_t pixelW = 0;
    std::int32_t pixelH = 0;
    std::int32_t realPixelW = 0;
    std::int32_t realPixelH = 0;
    Text extUTFData;  // only in version 256
    std::int32_t texDataSize = 0;

protected:
    // Takes `texDataSize` bytes, no more and no less, or the next trunk is read from the wrong place.
    virtual void LoadTextureData(IO::Stream& data, std::uint32_t version);
};

}  // namespace Varnis::GUI::M3Z
