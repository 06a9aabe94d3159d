#include "framework/rooms/wire/Snapshots.h"

#include <array>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/GZipCompress.h"
#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

namespace {

template <class Take>
void Unpack(std::span<const std::uint8_t> packed, Take&& take) {
    IO::GZipStream stream(MakeRef<IO::MemoryStream>(packed), IO::CompressionMode::Decompress);
    std::array<std::uint8_t, 16384> piece;
    std::size_t size = 0;
    while (const std::size_t count = stream.Read(piece)) {
        size += count;
        if (size > LongestSnapshot) throw InvalidDataException("a snapshot is too long");
        take(std::span(piece).first(count));
    }
}

}  // namespace

std::vector<std::uint8_t> PackSnapshot(std::span<const std::uint8_t> snapshot) {
    return GZipCompress::Compress(snapshot);
}

bool SnapshotPacker::Step() {
    constexpr std::size_t piece = 32 << 10;
    const auto next = std::span(snapshot_).subspan(done_, std::min(piece, snapshot_.size() - done_));
    stream_.Write(next);
    done_ += next.size();
    if (done_ < snapshot_.size()) return false;
    stream_.Dispose();
    return true;
}

std::vector<std::uint8_t> UnpackSnapshot(std::span<const std::uint8_t> packed) {
    std::vector<std::uint8_t> snapshot;
    Unpack(packed, [&](std::span<const std::uint8_t> piece) {
        snapshot.insert(snapshot.end(), piece.begin(), piece.end());
    });
    return snapshot;
}

void CheckSnapshot(std::span<const std::uint8_t> packed) {
    Unpack(packed, [](std::span<const std::uint8_t>) {});
}

}  // namespace Varnis::Rooms
