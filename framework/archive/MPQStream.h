#pragma once

#include <cstdint>
#include <memory>
#include <semaphore>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"
#include "framework/core/types/DateTime.h"

namespace Varnis::MPQ {

class MPQStream;

// A file in an archive. It can be used as long as the archive's MPQStream lives.
struct MPQFileEntry {
    std::int64_t hash;
    std::string_view key;  // the full path, "/ui/icons/hat.png"
    std::int64_t f_start;  // in bytes from the beginning of the data
    std::int32_t f_size;
    std::int64_t f_date;  // seconds since 1970
    MPQStream* fs;

    DateTime Date() const {
        return DateTime(1970, 1, 1) + TimeSpan::FromSeconds(static_cast<double>(f_date));
    }
    // For example "/ui/icons/hat.png(1024)".
    std::string ToString() const;
};

// An archive: many files in one, with a table of them at the beginning. Numbers are little-endian. In front
// of a text stands its length in bytes, as a U16:
//
//     "QXFS", 4 bytes of version, S64
//     "QXET", S32 number of entries
//         S64 hash, S32, text key, S32, text, S64 start, S32 size, S64 date, text
//     "QXTK", the data, from which `start` counts
//
// Any number of threads may read. Whole files are read by as many threads at once as there are processors,
// less one.
class MPQStream : public std::enable_shared_from_this<MPQStream> {
public:
    static constexpr std::string_view FS_HEAD_START = "QXFS";
    static constexpr std::string_view FS_ENTRY_START = "QXET";
    static constexpr std::string_view FS_TRUNK_START = "QXTK";
    static constexpr std::uint8_t VERSION[] = {2, 0, 0, 1};

    explicit MPQStream(std::string path);
    ~MPQStream();
    MPQStream(const MPQStream&) = delete;
    MPQStream& operator=(const MPQStream&) = delete;

    const std::string& MPQFile() const noexcept { return path_; }

    // Reads the table. False for a file that is no archive. An archive that ends too early raises an
    // IOException.
    bool initEntrys();
    // The files in the order of the table.
    std::span<const MPQFileEntry> Entries() const noexcept { return entries_; }
    std::int64_t TrunkStart() const noexcept { return trunkStart_; }

    std::vector<std::uint8_t> ReadAll(const MPQFileEntry& entry);
    // Reading beyond the file raises an IOException.
    Ref<IO::Stream> OpenStream(const MPQFileEntry& entry);

    // Waits for calls of ReadAll that are under way; later ones fail. Open streams can still be read.
    void Dispose();

private:
    class EntryStream;

    static int ConcurrentCount();
    // The number of bytes that were read. There are fewer than `buffer` holds only at the end of the archive.
    std::size_t ReadAt(std::int64_t position, std::span<std::uint8_t> buffer) const;
    void RequireOwn(const MPQFileEntry& entry) const;

    const std::string path_;
    const int file_;
    std::int64_t length_ = 0;
    std::int64_t trunkStart_ = 0;
    std::vector<std::uint8_t> table_;  // the keys of the entries point into it
    std::vector<MPQFileEntry> entries_;
    std::counting_semaphore<> readers_;
    bool isDisposed_ = false;
};

}  // namespace Varnis::MPQ
