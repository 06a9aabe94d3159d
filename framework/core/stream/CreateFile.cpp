/*
 * Creates missing folders and turns the error codes of the filesystem library into exceptions that
 * name the folder.
 */
#include "framework/core/stream/CreateFile.h"

#include <system_error>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis::IO::CFiles {

std::filesystem::path CreateDir(const std::filesystem::path& dir) {
    std::error_code error;
    std::filesystem::create_directories(dir, error);
    // Must come before the general case, which would otherwise hide a full disk.
    if (error == std::errc::no_space_on_device)
        throw DiskFullException(error.message() + ": " + dir.string());
    if (error) throw IOException(error.message() + ": " + dir.string());
    return dir;
}

std::filesystem::path CreateFile(const std::filesystem::path& file) {
    // A bare name such as a.txt has no parent path and needs no folder.
    if (file.has_parent_path()) CreateDir(file.parent_path());
    return file;
}

}  // namespace Varnis::IO::CFiles
