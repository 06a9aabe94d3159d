#include "platform/engine/WholeFile.h"

#include <cerrno>
#include <fcntl.h>
#include <fstream>
#include <iterator>
#include <system_error>
#include <unistd.h>

namespace Engine {

namespace {

[[noreturn]] void Fail(const std::filesystem::path& file) {
    throw std::system_error(errno, std::generic_category(), file.string());
}

// Closes the descriptor, also on failure.
void WriteAndClose(int descriptor, std::string_view content, const std::filesystem::path& file) {
    while (!content.empty()) {
        const ssize_t written = ::write(descriptor, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) break;
        content.remove_prefix(static_cast<std::size_t>(written));
    }
    const int error = errno;
    ::close(descriptor);
    errno = error;
    if (!content.empty()) Fail(file);
}

// Makes sure that the content of a file, or the list of names in a folder, is on the disk. Some file systems
// do not support that (EINVAL), which counts as success.
bool BringToDisk(const std::filesystem::path& path) {
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    const bool isThere = ::fsync(descriptor) == 0 || errno == EINVAL;
    const int error = errno;
    ::close(descriptor);
    errno = error;
    return isThere;
}

}  // namespace

std::string ReadWholeFile(const std::filesystem::path& file) {
    if (!std::filesystem::is_regular_file(file)) return "";
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator(stream), {}};
}

void WriteWholeFile(const std::filesystem::path& file, std::string_view content) {
    std::filesystem::path temporary = file;
    temporary += ".new";
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    const int descriptor = ::open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (descriptor < 0) Fail(temporary);
    WriteAndClose(descriptor, content, temporary);
    PutInPlace(temporary, file);
}

void PutInPlace(const std::filesystem::path& written, const std::filesystem::path& file) {
    // Without this, a power cut after the renaming could leave an empty file.
    if (!BringToDisk(written)) Fail(written);
    std::filesystem::rename(written, file);
    BringToDisk(std::filesystem::absolute(file).parent_path());
}

void WriteBehind(const std::filesystem::path& file, std::uint64_t length, std::string_view content) {
    std::filesystem::resize_file(file, length);
    const int descriptor = ::open(file.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    if (descriptor < 0) Fail(file);
    WriteAndClose(descriptor, content, file);
    if (!BringToDisk(file)) Fail(file);
}

}  // namespace Engine
