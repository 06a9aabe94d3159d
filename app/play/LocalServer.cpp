#include "app/play/LocalServer.h"

#include "framework/archive/packer/Packer.h"
#include "framework/archive/updater/VersionList.h"
#include "framework/core/collections/HashMap.h"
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

// Small, so that there is something to update; a phone has the first archive already.
constexpr std::int64_t kArchiveSize = 8 << 20;

void Write(const fs::path& file, const std::string& content) {
    Varnis::IO::ReplaceFile(file,
                            [&](Varnis::IO::Stream& output) { output.Write(Varnis::BytesOf(content)); });
}

// The project's data and bundles, as a phone has them: links to both, and a list of servers.
fs::path LinkContents(const fs::path& folder, const std::string& gameServer) {
    fs::remove_all(folder);
    fs::create_directories(folder / "StreamingAssets/android");
    fs::create_directory_symlink(fs::absolute("build/art/res"), folder / "StreamingAssets/android/res");
    for (const auto& entry : fs::directory_iterator("data"))
        fs::create_symlink(fs::absolute(entry.path()), folder / entry.path().filename());
    const std::string servers = Varnis::Format(
        R"(<servers><serverList><server id="1" name="Home" address="{0}"/></serverList></servers>)",
        gameServer);
    fs::remove(folder / "serverlist.xml");
    Write(folder / "serverlist.xml", servers);
    return folder;
}

fs::path Created(fs::path folder) {
    fs::create_directories(folder);
    return folder;
}

}  // namespace

LocalServer::LocalServer(const Settings& settings)
    : package_(Created(settings.Folder / "package")),
      server_({.Folder = Created(settings.Folder / "server")}) {
    const fs::path release = settings.Folder / "server/update/dev/mpq/android";
    Varnis::MPQ::Pack(LinkContents(settings.Folder / "contents", settings.GameServer), release, kArchiveSize);
    MakePackage(release, settings.Moderation);
}

void LocalServer::MakePackage(const fs::path& release, const Quen::YiDunManager::Settings& moderation) const {
    fs::copy("app/play/package", package_, fs::copy_options::recursive | fs::copy_options::update_existing);

    // What the first screen shows before any archive is there.
    for (const std::string name : {"font/game.ab", "ui/commonpackage.ab", "ui/updatepackage.ab", "ui/lang"}) {
        const fs::path target = package_ / "Update/res" / name;
        fs::create_directories(target.parent_path());
        fs::copy("build/art/res/" + name, target,
                 fs::copy_options::recursive | fs::copy_options::update_existing);
    }

    // The server has another port each time.
    const fs::path file = package_ / "configuration.json";
    const auto configuration = FromPlainJson(Varnis::CUtils::ReadAllText(file.string()))
                                   .As<Varnis::Ref<Varnis::HashMap<Varnis::Text, Varnis::Value>>>();
    configuration->Put("update_url", server_.AddressOf("/update"));
    configuration->Put("gmt_url", server_.AddressOf("/content"));
    configuration->Put("textCheckApiUrl", moderation.textCheckApiUrl);
    configuration->Put("textSecretKey", moderation.textSecretKey);
    Write(file, ToPlainJson(Varnis::Value(configuration)));

    const fs::path archives = package_ / "mpq/android";
    if (fs::exists(archives)) return;
    fs::create_directories(archives);
    for (const std::string_view name : {Varnis::MPQ::Updater::VERSION_FILE, kPackagedArchive})
        fs::copy(release / name, archives);
}

}  // namespace Play
