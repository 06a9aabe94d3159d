#include "platform/engine/FileWithCopy.h"

#include <algorithm>
#include <system_error>

#include "platform/engine/Log.h"
#include "platform/engine/WholeFile.h"

namespace Engine {

namespace {

std::filesystem::path CopyOf(const std::filesystem::path& file) {
    return file.string() + ".copy";
}

void SetAside(const std::filesystem::path& file) {
    if (!std::filesystem::exists(file)) return;
    std::filesystem::path aside;
    for (int number = 1; aside.empty() || std::filesystem::exists(aside); ++number)
        aside = file.string() + ".damaged" + std::to_string(number);
    std::filesystem::rename(file, aside);
}

}  // namespace

void WriteWithCopy(const std::filesystem::path& file, std::string_view content) {
    WriteWholeFile(file, content);
    WriteWholeFile(CopyOf(file), content);
}

std::vector<std::string> ReadWithCopy(const std::filesystem::path& file) {
    if (!std::filesystem::is_regular_file(file)) return {};
    return {ReadWholeFile(file), ReadWholeFile(CopyOf(file))};
}

void MendByCopy(const std::filesystem::path& file,
                const std::function<bool(std::string_view content)>& isWhole, Log& log) {
    const std::vector<std::string> held = ReadWithCopy(file);
    if (held.empty()) return;
    const std::filesystem::path copy = CopyOf(file);
    try {
        const auto whole = std::ranges::find_if(held, isWhole);
        if (whole == held.end()) {
            SetAside(file);
            SetAside(copy);
            log.Error("Neither " + file.string() + " nor its copy can be read. Both have other names now.");
            return;
        }
        // Renaming works on a full disk, too.
        if (whole != held.begin()) {
            PutInPlace(copy, file);
            log.Warning(file.string() + " was damaged. Its copy has taken its place.");
        }
        if (held.front() != held.back()) WriteWholeFile(copy, *whole);
    } catch (const std::system_error& error) {
        log.Error(std::string("A damaged file or its copy cannot be mended: ") + error.what());
    }
}

}  // namespace Engine
