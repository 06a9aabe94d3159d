/*
 * Parses the table at the beginning of an archive and then reads the files' bytes by position.
 * initEntrys lets a TableReader draw bytes through ReadAt and keeps them in table_, where the
 * entries' keys point; it has to run once, before entries are read. ReadAt uses pread, which moves
 * no shared file position, so threads can read side by side. ReadAll holds a permit of readers_,
 * and Dispose waits by taking all permits; an EntryStream takes none and keeps the archive alive
 * by its Ref.
 */
#include "framework/archive/MPQStream.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <system_error>
#include <thread>
#include <unistd.h>

#include "framework/core/util/Format.h"

namespace Varnis::MPQ {

// Number copies bytes from the file as they are, which gives the right value only on a
// little-endian machine.
static_assert(std::endian::native == std::endian::little);

namespace {

[[noreturn]] void Fail(const std::string& path) {
    throw IOException(path + ": " + std::system_category().message(errno));
}

// Reads a file from its beginning, and only as far as it is needed.
class TableReader {
public:
    using Source = std::function<std::size_t(std::int64_t position, std::span<std::uint8_t> buffer)>;

    explicit TableReader(Source source) : source_(std::move(source)) {}

    bool Has(std::string_view magic) {
        const std::size_t begin = Take(magic.size());
        return std::memcmp(&bytes_[begin], magic.data(), magic.size()) == 0;
    }
    template <class T>
    T Number() {
        T number;
        const std::size_t begin = Take(sizeof(number));
        std::memcpy(&number, &bytes_[begin], sizeof(number));
        return number;
    }
    // Where a text begins and how long it is.
    std::pair<std::size_t, std::size_t> Text() {
        // Gives positions and not pointers, because bytes_ may move when a later Take makes it
        // grow.
        const std::size_t length = Number<std::uint16_t>();
        return {Take(length), length};
    }

    std::size_t Position() const { return position_; }
    std::vector<std::uint8_t> Taken() && {
        // Take reads ahead into the data behind the table; only the taken bytes are kept.
        bytes_.resize(position_);
        bytes_.shrink_to_fit();
        return std::move(bytes_);
    }

private:
    std::size_t Take(std::size_t count) {
        while (bytes_.size() - position_ < count) {
            const std::size_t before = bytes_.size();
            bytes_.resize(std::max<std::size_t>(2 * before, 4096));
            // Cuts back to what really came, so that the size is also the next position in the
            // file. With 5000 bytes in all, it goes from 0 to 4096, then to 8192 and back to 5000.
            bytes_.resize(before +
                          source_(static_cast<std::int64_t>(before), std::span(bytes_).subspan(before)));
            if (bytes_.size() == before) throw IOException("EOF of stream");
        }
        return std::exchange(position_, position_ + count);
    }

    const Source source_;
    std::vector<std::uint8_t> bytes_;
    std::size_t position_ = 0;
};

}  // namespace

std::string MPQFileEntry::ToString() const {
    return Format("{0}({1})", key, f_size);
}

int MPQStream::ConcurrentCount() {
    // hardware_concurrency may give 0, which max turns into 1; 8 gives 7. The value is fixed once,
    // since Dispose has to take exactly as many permits as the constructor made.
    static const int count = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) - 1);
    return count;
}

MPQStream::MPQStream(std::string path)
    : path_(std::move(path)), file_(open(path_.c_str(), O_RDONLY | O_CLOEXEC)), readers_(ConcurrentCount()) {
    if (file_ < 0) Fail(path_);
    struct stat state {};
    // If this fails, length_ stays 0 and ReadAll refuses all files.
    if (fstat(file_, &state) == 0) length_ = state.st_size;
}

MPQStream::~MPQStream() {
    close(file_);
}

std::size_t MPQStream::ReadAt(std::int64_t position, std::span<std::uint8_t> buffer) const {
    std::size_t count = 0;
    while (count < buffer.size()) {
        // pread may give fewer bytes than asked for, so the loop goes on until the buffer is full
        // or the file ends.
        const ssize_t read = pread(file_, buffer.data() + count, buffer.size() - count,
                                   position + static_cast<std::int64_t>(count));
        if (read < 0 && errno == EINTR) continue;
        if (read < 0) Fail(path_);
        if (read == 0) break;
        count += static_cast<std::size_t>(read);
    }
    return count;
}

bool MPQStream::initEntrys() {
    TableReader reader(
        [this](std::int64_t position, std::span<std::uint8_t> buffer) { return ReadAt(position, buffer); });
    if (!reader.Has(FS_HEAD_START)) return false;
    reader.Number<std::uint32_t>();
    reader.Number<std::int64_t>();
    if (!reader.Has(FS_ENTRY_START)) return false;

    const std::int32_t count = reader.Number<std::int32_t>();
    std::vector<std::pair<std::size_t, std::size_t>> keys;
    // No memory is reserved for `count`: if the number is too large, the reader runs out of bytes
    // and throws.
    for (std::int32_t i = 0; i < count; ++i) {
        MPQFileEntry& entry = entries_.emplace_back();
        entry.fs = this;
        entry.hash = reader.Number<std::int64_t>();
        reader.Number<std::int32_t>();
        keys.push_back(reader.Text());
        reader.Number<std::int32_t>();
        reader.Text();
        entry.f_start = reader.Number<std::int64_t>();
        entry.f_size = reader.Number<std::int32_t>();
        entry.f_date = reader.Number<std::int64_t>();
        reader.Text();
    }
    if (!reader.Has(FS_TRUNK_START)) return false;
    trunkStart_ = static_cast<std::int64_t>(reader.Position());

    table_ = std::move(reader).Taken();
    // The keys are set only now, since the table's bytes have reached their final place.
    for (std::size_t i = 0; i < keys.size(); ++i)
        entries_[i].key = {reinterpret_cast<const char*>(&table_[keys[i].first]), keys[i].second};
    return true;
}

void MPQStream::RequireOwn(const MPQFileEntry& entry) const {
    // The positions of a foreign entry would point at unrelated bytes in this file.
    if (entry.fs != this) throw Exception("MPQStream read error");
}

std::vector<std::uint8_t> MPQStream::ReadAll(const MPQFileEntry& entry) {
    RequireOwn(entry);
    readers_.acquire();
    struct Release {
        std::counting_semaphore<>& Readers;
        ~Release() { Readers.release(); }
    } const release{readers_};
    try {
        // Checked with a permit in hand: Dispose sets the flag while it holds all permits, so the
        // two cannot overlap.
        if (isDisposed_) Throw<ObjectDisposedException>();
        // The table may be damaged. What it says must not decide how much memory is taken.
        const std::int64_t room = length_ - trunkStart_;
        // Subtracts instead of adding f_start and f_size, whose sum could overflow. With room for
        // 1000 bytes and a size of 100, a start of 900 passes and 901 does not.
        if (entry.f_start < 0 || entry.f_size < 0 || entry.f_start > room - entry.f_size)
            throw IOException("EOF of stream");
        std::vector<std::uint8_t> data(static_cast<std::size_t>(entry.f_size));
        if (ReadAt(trunkStart_ + entry.f_start, data) < data.size()) throw IOException("EOF of stream");
        return data;
    } catch (const std::exception& error) {
        throw Exception(std::string("MPQStream read error : ") + error.what(), std::current_exception());
    }
}

class MPQStream::EntryStream final : public IO::Stream {
public:
    EntryStream(Ref<MPQStream> archive, const MPQFileEntry& entry)
        : archive_(std::move(archive)), entry_(entry) {}

    std::size_t Read(std::span<std::uint8_t> buffer) override {
        if (archive_ == nullptr) throw ObjectDisposedException("EntryStream");
        // A position right at the end is allowed and reads 0 bytes. SetPosition takes all values,
        // so they are checked here.
        if (position_ < 0 || position_ > entry_.f_size)
            throw IOException(Format("EOF Position Out Of Range : file={0} pos={1}", entry_.key, position_));
        // A damaged table may point beyond the end of the archive, where there is nothing to read.
        if (entry_.f_start < 0 || entry_.f_start > archive_->length_) return 0;
        const auto left = static_cast<std::size_t>(entry_.f_size - position_);
        const std::size_t count = archive_->ReadAt(archive_->trunkStart_ + entry_.f_start + position_,
                                                   buffer.first(std::min(buffer.size(), left)));
        position_ += static_cast<std::int64_t>(count);
        return count;
    }
    std::int64_t Position() const override { return position_; }
    void SetPosition(std::int64_t position) override { position_ = position; }
    std::int64_t Length() const override { return entry_.f_size; }
    void Write(std::span<const std::uint8_t>) override { Throw<NotSupportedException>(); }
    void SetLength(std::int64_t) override { Throw<NotSupportedException>(); }

private:
    void Disposing() override { archive_ = nullptr; }

    Ref<MPQStream> archive_;
    const MPQFileEntry entry_;
    std::int64_t position_ = 0;
};

Ref<IO::Stream> MPQStream::OpenStream(const MPQFileEntry& entry) {
    RequireOwn(entry);
    return MakeRef<EntryStream>(shared_from_this(), entry);
}

void MPQStream::Dispose() {
    const int count = ConcurrentCount();
    for (int i = 0; i < count; ++i) readers_.acquire();
    isDisposed_ = true;
    // Gives the permits back, so that waiting and later calls of ReadAll get in, see the flag and
    // fail instead of waiting forever.
    readers_.release(count);
}

}  // namespace Varnis::MPQ
