#pragma once

#include <cstdint>
#include <span>

#include "framework/core/pool/StreamPools.h"

namespace Varnis::Engine3D::Src::M3Z {

// A container of textures, packed as a whole (files ".g3z").
class G3ZStream {
public:
    // The unpacked container, at its start. Memory is only taken for bytes that are really there. Fewer bytes
    // than the file promises raise EOFException. Damaged bytes raise InvalidDataException, and so do more
    // bytes than textures can have.
    static AllocWrap<PooledMemoryStream> AllocDecompressToStream(std::span<const std::uint8_t> data);
};

}  // namespace Varnis::Engine3D::Src::M3Z
