#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

enum class FileMode : std::uint8_t {
    Read,    // an existing file, from its start
    Write,   // from its start, keeping what is there; a missing file is created
    Create,  // an empty file in place of any old one
};

// The file is open elsewhere, in this process or another one.
class FileInUseException : public IOException {
public:
    using IOException::IOException;
};

// The disk has no room left, or this user may take no more of it.
class DiskFullException : public IOException {
public:
    using IOException::IOException;
};

// A buffered stream over a file. Several streams may read a file at the same time; one that writes has the
// file alone. This holds for all FileStreams of this machine: to open a file that is in use raises
// FileInUseException. Every IOException names the path.
class FileStream : public Stream {
public:
    FileStream(const std::filesystem::path& path, FileMode mode);
    // Closes the file without reporting errors; Dispose reports them.
    ~FileStream() override;

    std::size_t Read(std::span<std::uint8_t> buffer) override;
    void Write(std::span<const std::uint8_t> data) override;

    std::int64_t Position() const override;
    void SetPosition(std::int64_t position) override;
    std::int64_t Length() const override;
    void SetLength(std::int64_t length) override;
    void Flush() override;

    const std::string& Path() const noexcept { return path_; }

protected:
    void Disposing() override;

private:
    enum class Use : std::uint8_t { None, Reading, Writing };

    std::FILE* RequireOpen() const;
    // The C library wants its file positioned anew between reading and writing.
    std::FILE* TurnTo(Use use);
    [[noreturn]] void Fail(int error) const;

    std::string path_;
    std::FILE* file_ = nullptr;
    std::int64_t position_ = 0;
    Use use_ = Use::None;
    bool writable_ = false;
};

// The content of a whole file.
std::vector<std::uint8_t> ReadAllBytes(const std::filesystem::path& path);

}  // namespace Varnis::IO
