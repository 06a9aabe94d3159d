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
    bool IsNew;  // players of the release before have to download it
};

// Turns a folder into a release, which is what an update server holds:
//
//     data-001.mpq, data-002.mpq, …   archives with the folder's files: "/ui/hat.png" is ui/hat.png
//     data-001.mpq.z, …               the same for downloads, as zlib streams
//     .dir                            the keys of all files
//     update_version.txt              all of these, with their MD5 and size
//
// The release replaces the one before it, if the folder `release` holds one. Players download an archive
// again when a byte of it has changed, so every file stays in its archive, and with its date as long as its
// bytes are the same. New files go into one of the archives that are there, up to `archiveSize`, and then
// into further ones. Dates only order the releases: files of the first have 1.
//
// The new files take their places when all are written, and the list last. Whatever fails before leaves the
// old release as it was. ArgumentException names all files that cannot be packed.
std::vector<PackedArchive> Pack(const std::filesystem::path& folder, const std::filesystem::path& release,
                                std::int64_t archiveSize = 4 << 20);

}  // namespace Varnis::MPQ
