#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "framework/core/components/BitSet.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

// Containers, of which the files of worlds, terrains and path finders consist:
//
//   4 characters  which kind it is
//   S64           length, from this field to the end of the body
//   S16, S32      4, and the flags; bit 0 says that the body is packed
//   S64           length of the body
//   body          as it is, or as CachedGZipStream writes it
//
// The stream below has to be able to move back.
namespace Varnis::Voxel::Data::VoxelStream {

using Writer = std::function<void(IO::OutputStream& body)>;
using Reader = std::function<void(IO::InputStream& body)>;

inline bool IsGZip(BitSet32 flags) {
    return flags.Get(0);
}
inline void SetGZip(BitSet32& flags, bool value) {
    flags.Set(0, value);
}

void Save(IO::OutputStream& outputT, std::string_view fileHead, BitSet32 flags, const Writer& write);

// `read` may leave a part of the body; the stream stands after the container all the same. Raises an
// Exception for another head, and for a length that does not fit.
void Load(IO::InputStream& inputT, std::string_view fileHead, BitSet32& flags, const Reader& read);

// Raises "Bad File Head" unless these characters come next.
void CheckHead(IO::InputStream& input, std::string_view fileHead);

}  // namespace Varnis::Voxel::Data::VoxelStream
