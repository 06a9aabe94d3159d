#include "framework/rooms/wire/Snapshots.h"

#include <array>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/GZipCompress.h"
#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

std::vector<std::uint8_t> PackSnapshot(std::span<const std::uint8_t> snapshot) {
    return GZipCompress::Compress(snapshot);
}

std::vector<std::uint8_t> UnpackSnapshot(std::span<const std::uint8_t> packed) {
    IO::GZipStream stream(MakeRef<IO::MemoryStream>(packed), IO::CompressionMode::Decompress);
    std::vector<std::uint8_t> snapshot;
    std::array<std::uint8_t, 16384> piece;
    while (const std::size_t count = stream.Read(piece)) {
        const auto next = std::span(piece).first(count);
        snapshot.insert(snapshot.end(), next.begin(), next.end());
        if (snapshot.size() > LongestSnapshot) throw InvalidDataException("a snapshot is too long");
    }
    return snapshot;
}

}  // namespace Varnis::Rooms
