#include "framework/archive/updater/UpdateInfo.h"

#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/files/CFiles.h"

namespace Varnis::MPQ::Updater {

namespace {

std::string DownloadList(const std::string& url) {
    const std::string text = MPQDriverFactory::Instance().CreateDriver()->DownloadString(url);
    return std::string(CUtils::Trim(text));
}

}  // namespace

bool MPQUpdater::CheckNeedUpdate(const std::string& remote_version_url, const std::string& local_save_root) {
    const std::string text = DownloadList(remote_version_url);
    if (!text.starts_with(VERSION_TEXT_BEGIN) || !text.ends_with(VERSION_TEXT_END)) return true;
    return text != CUtils::ReadAllText(local_save_root + Separator + std::string(VERSION_FILE));
}

MPQUpdater::UpdateInfo MPQUpdater::CheckNeedUpdate(const std::string& remote_version_url,
                                                   const std::string& local_save_root,
                                                   const std::string& local_bundle_root,
                                                   const BeforeCheck& beforeCheck,
                                                   const CheckVaildHandler& checkVaild) {
    UpdateInfo result{.RemoteVersionURL = remote_version_url,
                      .LocalSaveRoot = IO::CFiles::FullName(local_save_root),
                      .LocalBundleRoot = IO::CFiles::FullName(local_bundle_root),
                      .VersionText = DownloadList(remote_version_url)};

    std::vector<RemoteFileInfo> entries;
    ForEachRemoteFile(result.VersionText, result.LocalSaveRoot, [&](const RemoteFileInfo& info) {
        const RemoteFileInfo bundled = InFolder(info, result.LocalSaveRoot, result.LocalBundleRoot);
        const bool isBundled = bundled.IsCompletion();
        if (isBundled) result.bundleFiles.Put(bundled.key, bundled);
        entries.push_back(isBundled ? bundled : info);
    });
    if (beforeCheck) beforeCheck(entries);

    RemoteFiles zips, archives, others;
    for (const RemoteFileInfo& info : entries) {
        if (result.bundleFiles.ContainsKey(info.key) || (checkVaild && !checkVaild(info))) continue;
        const std::string key = ToLower(info.key);
        const bool isArchive = key.ends_with(MPQ_EXT);
        (key.ends_with(ZIP_EXT) ? zips : isArchive ? archives : others).Put(info.file, info);
        if (!isArchive) result.TotalDownloadBytes += info.size;
    }

    for (const RemoteFiles* files : {&zips, &others}) {
        for (const RemoteFileInfo& info : files->Values()) {
            const RemoteFileInfo* const archive = ArchiveOf(archives, info);
            const bool isPresent =
                IsBundled(result.bundleFiles, info) || (archive != nullptr && archive->IsCompletion());
            result.CurrentDownloadBytes += isPresent ? info.size : info.Length().value_or(0);
        }
    }
    return result;
}

}  // namespace Varnis::MPQ::Updater
