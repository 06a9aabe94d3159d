#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"

// A version list names all files that a player may have. The list on the update server tells the newest
// release, the one in the save folder tells which files were there last. It is lines of text,
//
//     BEGIN
//     9e107d9d372bb6826bd81d3542a419d6:1024:ui/icons.mpq.z:what the application likes to add
//     END
//
// without anything before BEGIN and behind END, or XML:
//
//     <list><Entries>
//         <Entry md5="9e107d9d372bb6826bd81d3542a419d6" size="1024" key="ui/icons.mpq.z" user="..."/>
//     </Entries></list>
namespace Varnis::MPQ::Updater {

// "a.mpq.z" is what players download of the archive "a.mpq", compressed by zlib.
inline constexpr std::string_view ZIP_EXT = ".z";
inline constexpr std::string_view MPQ_EXT = ".mpq";
inline constexpr std::string_view VERSION_TEXT_BEGIN = "BEGIN";
inline constexpr std::string_view VERSION_TEXT_END = "END";
inline constexpr char Separator = '/';
// The name of the list, on the server and in the save folder.
inline constexpr std::string_view VERSION_FILE = "update_version.txt";

using VersionTextEntryAction =
    std::function<void(std::string_view key, std::string_view md5, std::int64_t fsize, const Text& userdata)>;
using VersionTextSubEntryAction =
    std::function<void(std::string_view parent, std::string_view key, std::string_view md5,
                       std::int64_t fsize, const Text& userdata)>;

// Calls `action` for each file in the order of the text. For an XML entry with <SubEntries>, `subaction` is
// called with each of them instead. False for a text that is no list. A line whose size is no number ends the
// call with an error.
bool TryForEachVersionTextEntrys(std::string_view text, const VersionTextEntryAction& action,
                                 const VersionTextSubEntryAction& subaction = nullptr);

// An entry of a list, and the file on this machine that belongs to it.
struct RemoteFileInfo {
    std::string md5;  // hexadecimal digits in upper or lower case
    std::int64_t size = 0;
    std::string key;   // its path below the folder of the list
    std::string file;  // the full name
    Text userdata;

    // The length in bytes that the file has at this moment; nothing when there is no file.
    std::optional<std::int64_t> Length() const;
    bool Exists() const { return Length().has_value(); }
    // Whether the file has the right length. Its content is not looked at.
    bool IsCompletion() const { return Length() == size; }
};

// Calls `action` for each file of the list, with its place in the folder `root`, which is a full name. Lists
// come from outside: an entry that leads out of the folder, names the saved list, or is impossible is left
// out, with an error in the log.
bool ForEachRemoteFile(std::string_view text, const std::string& root,
                       const std::function<void(RemoteFileInfo info)>& action);

// The file with the same key in another folder.
RemoteFileInfo InFolder(const RemoteFileInfo& info, const std::string& root, const std::string& otherRoot);

// Files in the order of a list.
using RemoteFiles = HashMap<std::string, RemoteFileInfo>;

// Whether the file, or the archive in this download, came with the application. `bundleFiles` go by key.
bool IsBundled(const RemoteFiles& bundleFiles, const RemoteFileInfo& download);
// The archive that a download unpacks to; null when there is none. `archives` go by full name.
const RemoteFileInfo* ArchiveOf(const RemoteFiles& archives, const RemoteFileInfo& download);

}  // namespace Varnis::MPQ::Updater
