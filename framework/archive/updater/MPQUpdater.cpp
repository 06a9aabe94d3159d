#include "framework/archive/updater/MPQUpdater.h"

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <mutex>
#include <pthread.h>
#include <set>
#include <system_error>

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/updater/Journal.h"
#include "framework/archive/updater/RunTask.h"
#include "framework/archive/updater/UpdaterLog.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/MeasureText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/CFiles.h"

namespace Varnis::MPQ::Updater {

namespace {

// The name of a folder without links. An update deletes files that it does not know, so no folder may appear
// under two names.
std::string RealName(const std::string& folder) {
    const std::string name = IO::CFiles::FullName(folder);
    std::error_code isUnreadable;
    const std::filesystem::path real = std::filesystem::weakly_canonical(name, isUnreadable);
    return isUnreadable ? name : IO::CFiles::FullName(real);
}

}  // namespace

MPQUpdater::MPQUpdater(std::vector<std::string> remote_version_prefix, std::string remote_version_url,
                       const std::string& local_save_root, const std::string& local_bundle_root,
                       bool validate_md5)
    : driver_(MPQDriverFactory::Instance().CreateDriver()),
      version_url_(std::move(remote_version_url)),
      url_roots_(std::move(remote_version_prefix)),
      save_root_(RealName(local_save_root)),
      bundle_root_(RealName(local_bundle_root)),
      is_check_md5_(validate_md5) {
    if (url_roots_.empty()) throw ArgumentException("remote_version_prefix length is 0 !!!");
    // Compares the objects on purpose: two texts may name the same folder.
    if (&local_save_root == &local_bundle_root)
        throw ArgumentException("save root cannot be bundle root !!!");
    IO::CFiles::CreateDir(save_root_);
}

MPQUpdater::~MPQUpdater() {
    Dispose();
}

std::string MPQUpdater::SavedList() const {
    return save_root_ + Separator + std::string(VERSION_FILE);
}

// ---- The thread

void MPQUpdater::Start() {
    if (is_running_ || is_exit_) return;
    // The last run is over, but its thread may still be ending.
    if (workthread_.joinable()) workthread_.join();
    is_running_ = true;
    workthread_ = std::thread([this] { Run(); });
}

void MPQUpdater::Run() {
    pthread_setname_np(pthread_self(), "MPQUpdater");
    try {
        {
            const std::scoped_lock lock(files_lock_);
            remoteFiles_.clear();
            bundleFiles_.Clear();
        }
        RunTask(*this).Run();
    } catch (const std::exception& error) {
        Log().Error(error);
    }
    is_running_ = false;
}

void MPQUpdater::Dispose() {
    is_exit_ = true;
    OnCheckVaild.Clear();
    driver_->Stop();
    if (workthread_.joinable()) workthread_.join();
}

// ---- What a run tells

void MPQUpdater::QueueEvent(MPQUpdaterEvent evt) {
    if (is_exit_) return;
    if (evt.EventType == MPQUpdaterEventType::TYPE_ERROR) {
        current_error_msg_.SetValue(evt.ToString());
        status_.SetValue(Status::Error);
    }
    events_.Enqueue(std::move(evt));
}

void MPQUpdater::Update() {
    const std::int64_t now = CUtils::TickTimeMS();
    const std::int64_t elapsed = std::abs(now - last_update_time_);
    if (elapsed >= 1000) {
        const auto measure = [&](std::int64_t bytes, std::int64_t& last, std::atomic<std::int64_t>& speed) {
            // There are fewer bytes than before when a file begins anew.
            const std::int64_t gained = std::max<std::int64_t>(bytes - std::exchange(last, bytes), 0);
            speed =
                static_cast<std::int64_t>(static_cast<double>(gained) / static_cast<double>(elapsed) * 1000);
        };
        measure(CurrentDownloadBytes(), last_update_download_bytes_, current_download_speed_BPS_);
        measure(CurrentUnzipBytes(), last_update_unzip_bytes_, current_unzip_spped_BPS_);
        last_update_time_ = now;
    }
    events_.ProcessMessages([this](const MPQUpdaterEvent& e) { OnEvent(*this, e); });
}

void MPQUpdater::GetTextInfo(float& percent, std::string& stat) const {
    const Status status = CurrentStatus();
    percent = 0;
    stat = Value(status).ToString();
    const auto tell = [&](const Text& file, std::int64_t speed, std::string_view speedEnd,
                          std::int64_t current, std::int64_t total) {
        percent = static_cast<float>(current) / static_cast<float>(total);
        stat += Format(" : {0}  \nSpeed : {1}{2}\nTotal : {3}/{4}  \n", file, CUtils::ToBytesString(speed),
                       speedEnd, CUtils::ToBytesString(current), CUtils::ToBytesString(total));
    };
    if (status == Status::Downloading) {
        tell(CurrentDownloadFile(), CurrentDownloadSpeed(), "/S  ", CurrentDownloadBytes(),
             TotalDownloadBytes());
    } else if (status == Status::Unzipping) {
        tell(CurrentUnzipFile(), CurrentUnzipSpeed(), "/S ", CurrentUnzipBytes(), TotalUnzipBytes());
    } else if (status == Status::Done) {
        percent = 1;
        stat += " : Finish  \n";
    } else if (status == Status::Error) {
        stat += Format(" : {0}  \n", CurrentErrorMessage());
    }
}

// ---- After a run

std::vector<RemoteFileInfo> MPQUpdater::GetAllRemoteFiles() const {
    const std::scoped_lock lock(files_lock_);
    std::vector<RemoteFileInfo> files = remoteFiles_;
    for (const RemoteFileInfo& info : bundleFiles_.Values()) files.push_back(info);
    return files;
}

std::vector<std::string> MPQUpdater::GetAllFiles() const {
    std::vector<std::string> files;
    for (const RemoteFileInfo& info : GetAllRemoteFiles()) files.push_back(info.file);
    return files;
}

void MPQUpdater::SaveVersion() {
    if (!is_done_) throw InvalidOperationException("There is no complete update.");
    IO::ReplaceFile(SavedList(), BytesOf(VersionText()));
    Journal::Delete(save_root_);
}

}  // namespace Varnis::MPQ::Updater

namespace Varnis::MPQ {

void MPQFileSystem::Init(const Updater::MPQUpdater& updater) {
    const CurrentKeys keys = ReadKeys(updater.LocalSaveRoot());
    for (const std::string& file : updater.GetAllFiles())
        if (ToLower(file).ends_with(Updater::MPQ_EXT)) Mount(file, keys);
    if (std::ranges::all_of(keys.Keys(), [this](const Text& key) { return HasEntry(key); })) return;
    // This can be right, since players need not have all archives. But a damaged file can still have the
    // right size. It could be the list itself, or an archive with a name that is not on the list, or one that
    // is there twice. Their digests tell.
    HashMap<std::string_view, int> uses;
    for (const Ref<MPQStream>& archive : archives_)
        for (const MPQFileEntry& entry : archive->Entries()) uses.Put(entry.key, uses.Get(entry.key) + 1);
    std::set<std::string> doubtful{updater.LocalSaveRoot() + "/.dir"};
    for (const Ref<MPQStream>& archive : archives_) {
        const auto isDoubtful = [&](const MPQFileEntry& entry) {
            return keys.Find(entry.key) == nullptr || uses.Get(entry.key) > 1;
        };
        if (std::ranges::any_of(archive->Entries(), isDoubtful)) doubtful.insert(archive->MPQFile());
    }
    for (const Updater::RemoteFileInfo& info : updater.GetAllRemoteFiles())
        if (doubtful.contains(info.file) &&
            !EqualsIgnoreCase(CMD5::CalculateMD5(std::filesystem::directory_entry(info.file)), info.md5))
            throw DamagedArchiveException("file md5 not validate : " + info.key, info.file);
}

}  // namespace Varnis::MPQ
