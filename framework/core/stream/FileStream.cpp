#include "framework/core/stream/FileStream.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <utility>

#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

FileStream::FileStream(const std::filesystem::path& path, FileMode mode)
    : path_(path.string()), writable_(mode != FileMode::Read) {
    const int descriptor = open(path_.c_str(), (writable_ ? O_RDWR | O_CREAT : O_RDONLY) | O_CLOEXEC, 0666);
    if (descriptor < 0) Fail(errno);
    // The lock belongs to this opening of the file, so it holds against this process too. A file system that
    // knows no locks is used without them. Only the owner of the lock may empty the file.
    const bool refused =
        flock(descriptor, (writable_ ? LOCK_EX : LOCK_SH) | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    // An empty file stays as it is: file systems write emptied ones to the disk as soon as they are closed.
    struct stat facts {};
    const bool isEmpty = fstat(descriptor, &facts) == 0 && facts.st_size == 0;
    const bool prepared = !refused && (mode != FileMode::Create || isEmpty || ftruncate(descriptor, 0) == 0);
    if (prepared) file_ = fdopen(descriptor, writable_ ? "r+b" : "rb");
    if (file_ != nullptr) return;
    const int error = errno;
    close(descriptor);
    if (refused) throw FileInUseException("The file is in use elsewhere: " + path_);
    Fail(error);
}

FileStream::~FileStream() {
    if (file_ != nullptr) std::fclose(file_);
}

std::size_t FileStream::Read(std::span<std::uint8_t> buffer) {
    std::FILE* file = TurnTo(Use::Reading);
    if (buffer.empty()) return 0;
    const std::size_t count = std::fread(buffer.data(), 1, buffer.size(), file);
    if (count < buffer.size() && std::ferror(file)) Fail(errno);
    position_ += static_cast<std::int64_t>(count);
    return count;
}

void FileStream::Write(std::span<const std::uint8_t> data) {
    if (!writable_) throw NotSupportedException("The file is open for reading only: " + path_);
    std::FILE* file = TurnTo(Use::Writing);
    if (data.empty()) return;
    if (std::fwrite(data.data(), 1, data.size(), file) < data.size()) Fail(errno);
    position_ += static_cast<std::int64_t>(data.size());
}

std::int64_t FileStream::Position() const {
    RequireOpen();
    return position_;
}

void FileStream::SetPosition(std::int64_t position) {
    RequireOpen();
    if (position < 0) throw ArgumentException("The position in a file cannot be negative.");
    position_ = position;
    use_ = Use::None;
}

std::int64_t FileStream::Length() const {
    std::FILE* file = RequireOpen();
    struct stat facts {};
    if ((writable_ && std::fflush(file) != 0) || fstat(fileno(file), &facts) != 0) Fail(errno);
    return facts.st_size;
}

void FileStream::SetLength(std::int64_t length) {
    std::FILE* file = RequireOpen();
    if (length < 0) throw ArgumentException("The length of a file cannot be negative.");
    if (std::fflush(file) != 0 || ftruncate(fileno(file), length) != 0) Fail(errno);
    SetPosition(std::min(position_, length));
}

void FileStream::Flush() {
    std::FILE* file = RequireOpen();
    if (writable_ && std::fflush(file) != 0) Fail(errno);
}

void FileStream::Disposing() {
    std::FILE* file = std::exchange(file_, nullptr);
    if (file != nullptr && std::fclose(file) != 0) Fail(errno);
}

std::FILE* FileStream::RequireOpen() const {
    if (file_ == nullptr) throw ObjectDisposedException("Cannot access a closed file.");
    return file_;
}

std::FILE* FileStream::TurnTo(Use use) {
    std::FILE* file = RequireOpen();
    if (use == use_) return file;
    // This also writes buffered data to its old position.
    if (fseeko(file, position_, SEEK_SET) != 0) Fail(errno);
    use_ = use;
    return file;
}

void FileStream::Fail(int error) const {
    const std::string reason = std::generic_category().message(error) + ": " + path_;
    if (error == ENOSPC || error == EDQUOT) throw DiskFullException(reason);
    throw IOException(reason);
}

std::vector<std::uint8_t> ReadAllBytes(const std::filesystem::path& path) {
    FileStream file(path, FileMode::Read);
    // Some files of the system report a length of 0 although they have content.
    std::vector<std::uint8_t> data(static_cast<std::size_t>(file.Length()) + 1000);
    std::size_t filled = 0;
    while (const std::size_t count = file.Read(std::span(data).subspan(filled))) {
        filled += count;
        if (filled == data.size()) data.resize(2 * filled);
    }
    data.resize(filled);
    return data;
}

}  // namespace Varnis::IO
