#include "framework/core/stream/ReplaceFile.h"

#include <optional>
#include <system_error>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis::IO {

void ReplaceFile(const std::filesystem::path& target, const std::function<void(Stream& output)>& write) {
    std::optional<FileStream> old;
    if (std::filesystem::exists(target)) old.emplace(target, FileMode::Write);
    const std::filesystem::path unfinished = target.string() + ".unfinished";
    FileStream output(unfinished, FileMode::Create);
    std::error_code error;
    try {
        write(output);
        output.Dispose();
        std::filesystem::rename(unfinished, target, error);
        if (error) throw IOException(error.message() + ": " + target.string());
    } catch (...) {
        std::filesystem::remove(unfinished, error);
        throw;
    }
}

}  // namespace Varnis::IO
