#pragma once

#include <cstdint>
#include <span>

#include "framework/core/pool/StreamPools.h"

namespace Varnis::Engine3D::Src::M3Z {

// A container of textures, packed as a whole (files ".g3z").
class G3ZStream {
public:
    // The container itself, at its start. Memory grows with the bytes that are really unpacked; fewer than
    // the file promises raise EOFException, damaged ones and more than textures can have
    // InvalidDataException.
    static AllocWrap<PooledMemoryStream> AllocDecompressToStream(std::span<const std::uint8_t> data);
};

}  // namespace Varnis::Engine3D::Src::M3Z
