#pragma once

#include <concepts>
#include <cstdint>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/stream/Stream.h"
#include "framework/gui/m3z/M3ZTrunkMeta.h"

namespace Varnis::GUI::M3Z {

// The version of containers that also have free texts, and the size of the used part of a texture.
inline constexpr std::uint32_t M3Z_EXTENDED = 256;

// The fields at the beginning of a container. The trunks follow.
struct M3ZFields {
    static constexpr std::uint32_t M3Z_HEADER = FourLetters("QX3Z");

    std::uint32_t header = 0;
    std::uint32_t version = 0;
    // The size of the picture from which the textures were made, in pixels.
    std::int32_t srcWidth = 0;
    std::int32_t srcHeight = 0;
    bool srcHasAlpha = false;
    Text extUTFData;  // only in version 256
    std::int32_t trunkCount = 0;

protected:
    void Read(IO::Stream& data);
};

// A picture as one or several textures, each with a format of its own (files ".m3z"): the first one has the
// colours, a second one their alpha. Reading ends behind the container's last byte.
//
// Another kind of file raises "Invalid M3Z data". A file that ends early, or announces more than it has,
// raises EOFException. Memory grows only with the trunks that really come.
template <std::derived_from<M3ZTrunkMeta> T = M3ZTrunkMeta>
struct M3ZHeaderMeta : M3ZFields {
    explicit M3ZHeaderMeta(IO::Stream& data) {
        Read(data);
        while (static_cast<std::int32_t>(trunks.size()) < trunkCount)
            trunks.emplace_back().Read(data, version);
    }

    std::vector<T> trunks;
};

}  // namespace Varnis::GUI::M3Z
