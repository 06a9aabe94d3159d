#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "base/events/Event.h"
#include "base/events/SharedEvent.h"
#include "framework/archive/updater/MPQDriver.h"
#include "framework/archive/updater/MPQUpdaterEvent.h"
#include "framework/archive/updater/VersionList.h"
#include "framework/core/threading/AtomicNumber.h"
#include "framework/core/threading/AtomicReference.h"
#include "framework/core/threading/MessageQueue.h"

namespace Varnis::MPQ::Updater {

// Brings the files of a folder to the state of a list on an update server: deletes what is no longer listed,
// downloads what is missing or has changed, checks it, and unpacks the archives.
//
//     MPQUpdater updater({"https://host/1.2/mpq/android/"},
//                        "https://host/1.2/mpq/android/update_version.txt", save, bundle, true);
//     updater.OnEvent.Add<&Screen::OnUpdateEvent>(this);
//     updater.Start();
//     updater.Update();  // in every frame, until TYPE_COMPLETE; then:
//     files.Init(updater);
//     updater.SaveVersion();
//
// The work is done on a thread of its own. It can be stopped or killed at any moment: the next run goes on
// from there. Any thread may read what a run tells. Everything else belongs to the owner's thread.
class MPQUpdater {
public:
    using RemoteFileInfo = Updater::RemoteFileInfo;
    using Status = MPQUpdater_Status;

    // A file is downloaded from the first prefix that has it; its address is the prefix followed by its key.
    // The bundle folder holds files that came with the application. They are never changed, and complete ones
    // are not downloaded. With `validate_md5` the digests of files are checked. ArgumentException when there
    // is no prefix, or when the same string object is given for both folders.
    MPQUpdater(std::vector<std::string> remote_version_prefix, std::string remote_version_url,
               const std::string& local_save_root, const std::string& local_bundle_root, bool validate_md5);
    // Calls Dispose.
    ~MPQUpdater();
    MPQUpdater(const MPQUpdater&) = delete;
    MPQUpdater& operator=(const MPQUpdater&) = delete;

    // ---- Settings, before Start

    std::atomic<std::int32_t> DownloadTimeoutSEC{30};
    // Whether compressed archives stay packed.
    std::atomic<bool> DoNotUnzip{false};
    // Whether archives are downloaded without compression.
    std::atomic<bool> DoNotDownloadZip{false};
    // Decides whether this player needs a file. If there are several listeners, the last one decides. They
    // are called on the thread of the run.
    SharedEvent<const RemoteFileInfo&, bool& /* isValid */> OnCheckVaild;

    const std::vector<std::string>& UrlRoots() const noexcept { return url_roots_; }
    // The full name of the folder, without links in it.
    const std::string& LocalSaveRoot() const noexcept { return save_root_; }

    // ---- A run

    // Does nothing while a run is in progress, and for a short time after the last event of a run.
    void Start();
    // Stops the run at once, whatever the server does. No run can start afterwards.
    void Dispose();

    bool IsRunning() const noexcept { return is_running_; }
    // Whether the last run has done everything. A run that is over, not done, and has sent no final event was
    // stopped, or its driver gave up.
    bool IsDone() const noexcept { return is_done_; }
    // True while a run is being stopped.
    bool IsDisposing() const noexcept { return is_running_ && is_exit_; }

    // ---- What a run tells

    // Raised by Update, in the order in which things happened.
    Event<MPQUpdater&, const MPQUpdaterEvent&> OnEvent;
    // Measures the speeds and raises the events. To be called once a frame.
    void Update();

    Status CurrentStatus() const { return status_.Value(); }
    // Bytes of all files to download, those that are there already included.
    std::int64_t TotalDownloadBytes() const { return total_download_bytes_.Value(); }
    std::int64_t CurrentDownloadBytes() const { return current_download_bytes_.Value(); }
    // The same for the archives that are unpacked.
    std::int64_t TotalUnzipBytes() const { return total_unzip_bytes_.Value(); }
    std::int64_t CurrentUnzipBytes() const { return current_unzip_bytes_.Value(); }
    // The key of the file that is downloaded or unpacked now; null when there is none.
    Text CurrentDownloadFile() const { return current_download_file_.Value(); }
    Text CurrentUnzipFile() const { return current_unzip_file_.Value(); }
    // The text of the last TYPE_ERROR; null when there was none.
    Text CurrentErrorMessage() const { return current_error_msg_.Value(); }
    // Bytes per second, measured once a second.
    std::int64_t CurrentDownloadSpeed() const { return current_download_speed_BPS_; }
    std::int64_t CurrentUnzipSpeed() const { return current_unzip_spped_BPS_; }

    // Describes the run in a few lines. `percent` is the share that is done, 0..1, and not-a-number while the
    // total is 0.
    void GetTextInfo(float& percent, std::string& stat) const;

    // ---- After a run that is done

    // The text of the list from the server.
    std::string VersionText() const { return version_text_.Value(); }
    // The full names of all files that are there: first those in the save folder, then those that came with
    // the application.
    std::vector<std::string> GetAllFiles() const;
    std::vector<RemoteFileInfo> GetAllRemoteFiles() const;

    // Saves the list with which the next run compares the files. To be called when the files have proved to
    // be good. InvalidOperationException when no run is done.
    void SaveVersion();

    // ---- Without a run. These ask for the list, look at the files and change nothing. What fails is raised.

    // Whether the list on the server differs from the saved one.
    static bool CheckNeedUpdate(const std::string& remote_version_url, const std::string& local_save_root);

    // How much an update would download; see UpdateInfo.h. `beforeCheck` may change the list, and files that
    // `checkVaild` refuses do not count.
    struct UpdateInfo;
    using BeforeCheck = std::function<void(std::vector<RemoteFileInfo>& entries)>;
    using CheckVaildHandler = std::function<bool(const RemoteFileInfo& info)>;
    static UpdateInfo CheckNeedUpdate(const std::string& remote_version_url,
                                      const std::string& local_save_root,
                                      const std::string& local_bundle_root,
                                      const BeforeCheck& beforeCheck = nullptr,
                                      const CheckVaildHandler& checkVaild = nullptr);

private:
    class RunTask;
    friend class RunTask;

    void Run();
    void QueueEvent(MPQUpdaterEvent evt);
    std::string SavedList() const;

    const std::unique_ptr<MPQDriver> driver_;
    const std::string version_url_;
    const std::vector<std::string> url_roots_;
    const std::string save_root_;
    const std::string bundle_root_;
    const bool is_check_md5_;

    Concurrent::AtomicReference<std::string> version_text_;

    // The files of the last run, under the lock.
    mutable Monitor files_lock_;
    std::vector<RemoteFileInfo> remoteFiles_;
    RemoteFiles bundleFiles_;

    MessageQueue<MPQUpdaterEvent> events_;
    Concurrent::AtomicReference<Status> status_{Status::NA};
    Concurrent::AtomicLong total_download_bytes_;
    Concurrent::AtomicLong current_download_bytes_;
    Concurrent::AtomicReference<Text> current_download_file_;
    Concurrent::AtomicLong total_unzip_bytes_;
    Concurrent::AtomicLong current_unzip_bytes_;
    Concurrent::AtomicReference<Text> current_unzip_file_;
    Concurrent::AtomicReference<Text> current_error_msg_;

    std::int64_t last_update_time_ = 0;
    std::int64_t last_update_download_bytes_ = 0;
    std::int64_t last_update_unzip_bytes_ = 0;
    std::atomic<std::int64_t> current_download_speed_BPS_{0};
    std::atomic<std::int64_t> current_unzip_spped_BPS_{0};

    std::atomic<bool> is_running_{false};
    std::atomic<bool> is_exit_{false};
    std::atomic<bool> is_done_{false};
    std::thread workthread_;
};

}  // namespace Varnis::MPQ::Updater
