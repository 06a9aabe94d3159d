#include "framework/archive/updater/VersionList.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <system_error>

#include "framework/archive/updater/UpdaterLog.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/xml/XmlNodes.h"

namespace Varnis::MPQ::Updater {

namespace {

std::string KeyOf(std::string_view text) {
    std::string key(text);
    std::ranges::replace(key, '\\', Separator);
    return key;
}

// Reads "md5:size:key:userdata". The userdata may have further ":" in it.
void ReadLine(std::string_view line, const VersionTextEntryAction& action) {
    std::array<std::string_view, 3> parts;
    Text userdata;
    for (std::string_view& part : parts) {
        const std::size_t end = line.find(':');
        const bool isLast = &part == &parts.back();
        if (end == std::string_view::npos && !isLast) return;
        part = CUtils::Trim(line.substr(0, end));
        if (end == std::string_view::npos) break;
        line.remove_prefix(end + 1);
        if (isLast) userdata = line;
    }
    action(KeyOf(parts[2]), parts[0], ParseNumber<std::int64_t>(parts[1]), userdata);
}

// Calls `action` if the element has all that an entry needs.
void ReadElement(const pugi::xml_node& e, const VersionTextEntryAction& action) {
    Text key, md5, size;
    std::int64_t fsize = 0;
    if (XmlUtil::TryGetAttribute(e, "key", key, true, true) &&
        XmlUtil::TryGetAttribute(e, "md5", md5, true, true) &&
        XmlUtil::TryGetAttribute(e, "size", size, true, true) && TryParseNumber(size, fsize))
        action(KeyOf(key), md5, fsize, XmlUtil::GetAttribute(e, "user", false, true));
}

// The path to which a key leads from any folder, without detours. Empty when it leads out of the folder, or
// to the saved list. Control characters are refused: the machine reads a name only up to a zero, and no real
// name has any other.
std::string NameOf(std::string_view key) {
    if (std::ranges::any_of(key, [](char letter) { return letter >= 0 && letter < ' '; })) return {};
    std::filesystem::path name = std::filesystem::path(key).relative_path().lexically_normal();
    if (!name.has_filename()) name = name.parent_path();
    if (name.empty() || *name.begin() == "." || *name.begin() == "..") return {};
    // Some machines do not tell upper from lower case in names.
    if (EqualsIgnoreCase(name.begin()->string(), VERSION_FILE)) return {};
    return name.string();
}

std::string_view WithoutZip(std::string_view name) {
    if (name.ends_with(ZIP_EXT)) name.remove_suffix(ZIP_EXT.size());
    return name;
}

}  // namespace

bool TryForEachVersionTextEntrys(std::string_view text, const VersionTextEntryAction& action,
                                 const VersionTextSubEntryAction& subaction) {
    if (text.starts_with(VERSION_TEXT_BEGIN) && text.ends_with(VERSION_TEXT_END)) {
        while (!text.empty()) {
            const std::size_t end = text.find('\n');
            ReadLine(text.substr(0, end), action);
            text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
        }
        return true;
    }

    XmlDocument doc;
    if (!XmlUtil::TryFromString(text, doc)) return false;
    const pugi::xml_node entries = XmlUtil::FindChild(doc->document_element(), "Entries");
    if (!entries) return false;
    XmlUtil::ForEachChilds(entries, "Entry", [&](const pugi::xml_node& e) {
        const pugi::xml_node subEntries = XmlUtil::FindChild(e, "SubEntries");
        ReadElement(
            e, [&](std::string_view key, std::string_view md5, std::int64_t fsize, const Text& userdata) {
                if (!subEntries) return action(key, md5, fsize, userdata);
                if (!subaction) return;
                XmlUtil::ForEachChilds(subEntries, "SubEntry", [&](const pugi::xml_node& sub) {
                    ReadElement(sub, std::bind_front(subaction, key));
                });
            });
    });
    return true;
}

std::optional<std::int64_t> RemoteFileInfo::Length() const {
    std::error_code error;
    const std::uintmax_t length = std::filesystem::file_size(file, error);
    return error ? std::nullopt : std::optional(static_cast<std::int64_t>(length));
}

bool ForEachRemoteFile(std::string_view text, const std::string& root,
                       const std::function<void(RemoteFileInfo info)>& action) {
    return TryForEachVersionTextEntrys(text, [&](std::string_view key, std::string_view md5,
                                                 std::int64_t fsize, const Text& userdata) {
        const std::string name = NameOf(key);
        if (name.empty() || fsize < 0)
            Log().ErrorFormat("The version list has an entry that cannot be: {0}:{1}:{2}", md5, fsize, key);
        else
            action({std::string(md5), fsize, std::string(key), root + Separator + name, userdata});
    });
}

RemoteFileInfo InFolder(const RemoteFileInfo& info, const std::string& root, const std::string& otherRoot) {
    RemoteFileInfo other = info;
    other.file = otherRoot + info.file.substr(root.size());
    return other;
}

bool IsBundled(const RemoteFiles& bundleFiles, const RemoteFileInfo& download) {
    const RemoteFileInfo* const bundled = bundleFiles.Find(WithoutZip(download.key));
    return bundled != nullptr && bundled->Exists();
}

const RemoteFileInfo* ArchiveOf(const RemoteFiles& archives, const RemoteFileInfo& download) {
    return download.file.ends_with(ZIP_EXT) ? archives.Find(WithoutZip(download.file)) : nullptr;
}

}  // namespace Varnis::MPQ::Updater
