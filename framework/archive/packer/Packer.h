#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace Varnis::MPQ {

// An archive of a release.
struct PackedArchive {
    std::string Name;
    std::size_t FileCount;
    std::int64_t Size;
    std::int64_t DownloadSize;
    bool IsNew;  // players who have the release before must download it
};

// Turns a folder into a release, which is what an update server holds:
//
//     data-001.mpq, data-002.mpq, …   archives with the folder's files: "/ui/hat.png" is ui/hat.png
//     data-001.mpq.z, …               the same for downloads, as zlib streams
//     .dir                            the keys of all files
//     update_version.txt              all of these, with their MD5 and size
//
// The new release replaces the one in the folder `release`, if there is one. Players download an archive
// again when a single byte of it has changed. So every file stays in its archive, and keeps its date as long
// as its bytes stay the same. New files go into the smallest archive that is there until it has `archiveSize`
// bytes, and then into further ones. Dates only tell the order of releases: files of the first one have 1.
//
// New files are moved to their places when all of them are written, the list last. An error before that
// leaves the old release as it was. An ArgumentException names all files that cannot be packed.
std::vector<PackedArchive> Pack(const std::filesystem::path& folder, const std::filesystem::path& release,
                                std::int64_t archiveSize = 4 << 20);

}  // namespace Varnis::MPQ
