#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/archive/updater/Journal.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/core/collections/HashMap.h"

namespace Varnis::MPQ::Updater {

// One run of an updater, on the calling thread.
class MPQUpdater::RunTask {
public:
    explicit RunTask(MPQUpdater& updater) : updater_(updater) {}

    // Ends with an event. There is none when the run is stopped, or when its driver gives up.
    void Run();

private:
    // The phases of a run, in their order. False ends the run.
    void ReadSavedList();
    bool ReadRemoteList();
    bool CleanUp();
    bool FindMissing();
    bool Download();
    bool Validate();
    bool Unzip();
    void Complete();

    struct Listed {
        RemoteFileInfo Info;
        bool IsBundled;
    };
    bool IsInBundle(const RemoteFileInfo& info) const;
    void Classify(const Listed& listed);
    // Why a file in the save folder has to be deleted, as a message for the log. Empty when the file can
    // stay.
    std::string_view WhyDelete(const std::string& file) const;
    void CheckMissing(const RemoteFileInfo& info);
    bool DownloadFile(const RemoteFileInfo& info);
    bool UnzipFile(const RemoteFileInfo& zip, const RemoteFileInfo& mpq);
    // Whether there are more than `need` bytes of free space. If not, there is an event, and the status
    // becomes `otherwise`.
    bool HasSpace(std::int64_t need, Status otherwise);

    // Calls `step`. An error in it becomes the event that ends the run.
    template <class Step>
    bool Try(const std::string& message, Step step);
    bool IsStopped() const { return updater_.is_exit_; }

    MPQUpdater& updater_;
    std::optional<Journal> journal_;
    HashMap<std::string, std::string> old_files_md5_;  // by key

    // By full name. `all_files_` holds the files of the other three.
    RemoteFiles all_files_;
    RemoteFiles zip_files_;
    RemoteFiles mpq_files_;
    RemoteFiles bin_files_;

    RemoteFiles bundle_files_;                 // by key
    HashMap<std::string, bool> bundle_names_;  // the full names of bundle_files_

    std::vector<const RemoteFileInfo*> downloads_;
    // Files whose MD5 has to be checked: what this run has downloaded, and what was there, since a disk may
    // damage a file without changing its size.
    std::vector<const RemoteFileInfo*> unchecked_;
};

}  // namespace Varnis::MPQ::Updater
