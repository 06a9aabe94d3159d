#pragma once

#include <cstdint>

#include "framework/core/base/Text.h"
#include "framework/core/stream/Stream.h"
#include "framework/gui/m3z/M3ZType.h"

namespace Varnis::GUI::M3Z {

// One texture of a container. This class skips the texture's data; derive from it to use them.
class M3ZTrunkMeta {
public:
    M3ZTrunkMeta() = default;
    virtual ~M3ZTrunkMeta() = default;

    // Reads the whole trunk in the format of the container's version. Data that does not fit into the stream
    // raises EOFException.
    void Read(IO::Stream& data, std::uint32_t version);

    M3ZType type{};
    std::uint32_t flags = 0;  // not in version 256
    bool hasAlpha = false;
    // The size of the texture, and that of its used part, in pixels.
    std::int32_t pixelW = 0;
    std::int32_t pixelH = 0;
    std::int32_t realPixelW = 0;
    std::int32_t realPixelH = 0;
    Text extUTFData;  // only in version 256
    std::int32_t texDataSize = 0;

protected:
    // Must take exactly `texDataSize` bytes, because the next trunk follows directly.
    virtual void LoadTextureData(IO::Stream& data, std::uint32_t version);
};

}  // namespace Varnis::GUI::M3Z
