#include "framework/archive/updater/Journal.h"

#include <filesystem>

#include "framework/archive/updater/VersionList.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/StreamReads.h"

namespace Varnis::MPQ::Updater {

namespace {

std::string FileFor(const std::string& saveRoot) {
    return saveRoot + ".journal";
}

}  // namespace

// Each line consists of an MD5, a tab and a key. No key has a line break.
Journal::Journal(const std::string& saveRoot) : output_(FileFor(saveRoot), IO::FileMode::Write) {
    const std::vector<std::uint8_t> bytes = IO::IOUtil::ReadToEnd(output_);
    // A last line without an end was cut off while it was written. Its file was not begun.
    std::string_view text = AsText(bytes);
    text = text.substr(0, text.rfind('\n') + 1);
    output_.SetLength(static_cast<std::int64_t>(text.size()));
    output_.SetPosition(output_.Length());
    for (; !text.empty(); text.remove_prefix(text.find('\n') + 1)) {
        const std::string_view line = text.substr(0, text.find('\n'));
        const std::size_t tab = line.rfind('\t');
        if (tab != std::string_view::npos)
            begun_.Put(std::string(line.substr(tab + 1)), std::string(line.substr(0, tab)));
    }
}

void Journal::Add(const RemoteFileInfo& file) {
    const std::string* const known = MD5Of(file.key);
    if (known != nullptr && *known == file.md5) return;
    output_.Write(BytesOf(file.md5 + '\t' + file.key + '\n'));
    output_.Flush();
    begun_.Put(file.key, file.md5);
}

void Journal::Delete(const std::string& saveRoot) {
    std::filesystem::remove(FileFor(saveRoot));
}

}  // namespace Varnis::MPQ::Updater
