#include "framework/core/stream/ReplaceFile.h"

#include <cerrno>
#include <fcntl.h>
#include <optional>
#include <system_error>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis::IO {

namespace {

// What was written to a file, or which names a folder has. Gives 0, or the number of an error.
int BringToDisk(const std::filesystem::path& path) {
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return errno;
    const int error = ::fsync(descriptor) == 0 ? 0 : errno;
    ::close(descriptor);
    return error;
}

}  // namespace

void ReplaceFile(const std::filesystem::path& file, const std::function<void(Stream& output)>& write,
                 Readers readers) {
    std::error_code error;
    const std::filesystem::file_status status = std::filesystem::status(file, error);
    std::optional<FileStream> old;
    std::filesystem::path target = file;
    if (std::filesystem::exists(status)) {
        old.emplace(file, FileMode::Write);
        // Links go on leading to it.
        target = std::filesystem::canonical(file, error);
    }
    const std::filesystem::path unfinished = target.string() + ".unfinished";
    FileStream output(unfinished, FileMode::Create);
    try {
        using std::filesystem::perms;
        if (readers == Readers::OnlyOwner)
            std::filesystem::permissions(unfinished, perms::owner_read | perms::owner_write);
        else if (old)
            std::filesystem::permissions(unfinished, status.permissions(), error);
        write(output);
        output.Dispose();
        // Else a power cut could leave an empty file. Some file systems know nothing of that.
        if (const int failure = BringToDisk(unfinished); failure != 0 && failure != EINVAL)
            throw IOException(std::generic_category().message(failure) + ": " + unfinished.string());
        std::filesystem::rename(unfinished, target, error);
        if (error) throw IOException(error.message() + ": " + target.string());
    } catch (...) {
        std::filesystem::remove(unfinished, error);
        throw;
    }
    BringToDisk(std::filesystem::absolute(target).parent_path());
}

void ReplaceFile(const std::filesystem::path& file, std::span<const std::uint8_t> content, Readers readers) {
    ReplaceFile(
        file, [&](Stream& output) { output.Write(content); }, readers);
}

}  // namespace Varnis::IO
