#include "app/play/UpdateServer.h"

#include <set>

#include "app/game/ClientHome.h"
#include "framework/archive/packer/Packer.h"
#include "framework/archive/updater/VersionList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/json/PlainJson.h"

namespace Play {

namespace fs = std::filesystem;

using Varnis::JsonUtil::FromPlainJson;
using Varnis::JsonUtil::ToPlainJson;

namespace {

// In bytes. Small, so that there are several archives: the package has the first one, and the update brings
// the others.
constexpr std::int64_t kArchiveSize = 8 << 20;

void Write(const fs::path& file, const std::string& content) {
    Varnis::IO::ReplaceFile(file, Varnis::BytesOf(content));
}

// Copies a file, or all files of a folder, if they differ in age. A copy gets the age of its source, since
// the same player may also start an older version of the game.
void CopyWhatIsNew(const fs::path& from, const fs::path& to) {
    if (fs::is_directory(from)) {
        fs::create_directories(to);
        for (const auto& entry : fs::directory_iterator(from))
            CopyWhatIsNew(entry.path(), to / entry.path().filename());
    } else if (!fs::exists(to) || fs::last_write_time(to) != fs::last_write_time(from)) {
        Varnis::IO::ReplaceFile(to, Varnis::IO::ReadAllBytes(from));
        fs::last_write_time(to, fs::last_write_time(from));
    }
}

// Makes a folder with links to the project's data and bundles, arranged as on a phone, and with a list of
// servers.
fs::path LinkContents(const fs::path& folder, const std::string& gameServer) {
    fs::remove_all(folder);
    fs::create_directories(folder / "StreamingAssets/android");
    fs::create_directory_symlink(fs::absolute("build/art/res"), folder / "StreamingAssets/android/res");
    for (const auto& entry : fs::directory_iterator("data"))
        if (entry.path().filename() != "serverlist.xml")
            fs::create_symlink(fs::absolute(entry.path()), folder / entry.path().filename());
    const fs::path list = folder.parent_path() / "serverlist.xml";
    Quen::ClientHome::WriteServerList(list, gameServer);
    fs::create_symlink(list, folder / "serverlist.xml");
    return folder;
}

// Names, sizes and dates of all files in a folder.
std::string Describe(const fs::path& folder) {
    std::set<std::string> files;
    for (const auto& entry :
         fs::recursive_directory_iterator(folder, fs::directory_options::follow_directory_symlink))
        if (entry.is_regular_file())
            files.insert(Varnis::Format("{0} {1} {2}\n", entry.path().string(), entry.file_size(),
                                        entry.last_write_time().time_since_epoch().count()));
    std::string text;
    for (const std::string& file : files) text += file;
    return text;
}

// Packs only when a file or an archive has changed, since packing takes longer than the rest of a start.
void PackWhatIsNew(const fs::path& contents, const fs::path& release) {
    const fs::path packed = release.parent_path() / "packed.txt";
    const auto describe = [&] { return Describe(contents) + Describe(release); };
    fs::create_directories(release);
    if (fs::exists(packed) && Varnis::CUtils::ReadAllText(packed.string()) == describe()) return;
    const auto pack = [&] { Varnis::MPQ::Pack(contents, release, kArchiveSize); };
    try {
        pack();
    } catch (const Varnis::InvalidDataException&) {  // the list of the release is damaged
        fs::remove_all(release);
        pack();
    }
    Write(packed, describe());
}

// A link, so that a changed file is shown at the next opening of the notice.
void LinkAnnouncement(const fs::path& address) {
    fs::create_directories(address.parent_path());
    fs::remove(address);
    fs::create_symlink(fs::absolute("app/play/announcement.xml"), address);
}

fs::path Created(fs::path folder) {
    fs::create_directories(folder);
    return folder;
}

}  // namespace

UpdateServer::UpdateServer(const Settings& settings)
    : package_(Created(PackageIn(settings.Folder))),
      server_({.Folder = Created(settings.Folder / "server")}) {
    const fs::path release = settings.Folder / "server/update/dev/mpq/android";
    PackWhatIsNew(LinkContents(settings.Folder / "contents", settings.GameServer), release);
    MakePackage(release, settings.Moderation);
    LinkAnnouncement(settings.Folder / "server/api/client/test_notices");
}

void UpdateServer::MakePackage(const fs::path& release,
                               const Quen::YiDunManager::Settings& moderation) const {
    CopyWhatIsNew("app/play/package", package_);

    // Files that the first screen needs before any archive is mounted.
    for (const std::string name : {"font/game.ab", "ui/commonpackage.ab", "ui/updatepackage.ab", "ui/lang"}) {
        const fs::path target = package_ / "Update/res" / name;
        fs::create_directories(target.parent_path());
        CopyWhatIsNew("build/art/res/" + name, target);
    }

    // The server has another port each time.
    const fs::path file = package_ / "configuration.json";
    const auto configuration =
        FromPlainJson(Varnis::CUtils::ReadAllText("app/play/package/configuration.json"))
            .As<Varnis::Ref<Varnis::HashMap<Varnis::Text, Varnis::Value>>>();
    configuration->Put("update_url", server_.AddressOf("/update"));
    configuration->Put("gmt_url", server_.AddressOf("/content"));
    configuration->Put("notice_url", server_.AddressOf(""));
    configuration->Put("textCheckApiUrl", moderation.textCheckApiUrl);
    configuration->Put("textSecretKey", moderation.textSecretKey);
    Write(file, ToPlainJson(Varnis::Value(configuration)));

    // Archives of an existing package are kept, as on a phone.
    const fs::path archives = package_ / "mpq/android";
    fs::create_directories(archives);
    for (const std::string_view name : {Varnis::MPQ::Updater::VERSION_FILE, kPackagedArchive})
        if (!fs::exists(archives / name)) CopyWhatIsNew(release / name, archives / name);
}

}  // namespace Play
