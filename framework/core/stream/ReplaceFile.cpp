#include "framework/core/stream/ReplaceFile.h"

#include <optional>
#include <system_error>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "platform/engine/WholeFile.h"

namespace Varnis::IO {

void ReplaceFile(const std::filesystem::path& file, const std::function<void(Stream& output)>& write,
                 std::optional<std::filesystem::perms> permissions) {
    std::error_code error;
    const std::filesystem::file_status status = std::filesystem::status(file, error);
    std::optional<FileStream> old;
    std::filesystem::path target = file;
    if (std::filesystem::exists(status)) {
        old.emplace(file, FileMode::Write);
        // A symbolic link stays; the file that it leads to is replaced.
        target = std::filesystem::canonical(file, error);
        if (!permissions) permissions = status.permissions();
    }
    const std::filesystem::path unfinished = target.string() + ".unfinished";
    FileStream output(unfinished, FileMode::Create);
    try {
        if (permissions) std::filesystem::permissions(unfinished, *permissions, error);
        write(output);
        output.Dispose();
        Engine::PutInPlace(unfinished, target);
    } catch (const std::system_error& failure) {
        std::filesystem::remove(unfinished, error);
        throw IOException(failure.what());
    } catch (...) {
        std::filesystem::remove(unfinished, error);
        throw;
    }
}

void ReplaceFile(const std::filesystem::path& file, std::span<const std::uint8_t> content) {
    ReplaceFile(file, [&](Stream& output) { output.Write(content); });
}

}  // namespace Varnis::IO
