#pragma once

#include <cstdint>
#include <string>

#include "framework/archive/updater/MPQUpdater.h"

namespace Varnis::MPQ::Updater {

// How much an update would download:
//
//     const MPQUpdater::UpdateInfo info = MPQUpdater::CheckNeedUpdate(url, save, bundle);
//     if (info.NeedDownload() > 0) AskPlayer(info.NeedDownload());
struct MPQUpdater::UpdateInfo {
    std::string RemoteVersionURL;
    std::string LocalSaveRoot;
    std::string LocalBundleRoot;

    // The bytes of all files to download, and the part of them that is there already.
    std::int64_t TotalDownloadBytes = 0;
    std::int64_t CurrentDownloadBytes = 0;
    std::int64_t NeedDownload() const { return TotalDownloadBytes - CurrentDownloadBytes; }

    // The text of the list on the server.
    std::string VersionText;
    // The files that are complete in the bundle folder, by key.
    RemoteFiles bundleFiles;
};

}  // namespace Varnis::MPQ::Updater
