#include "framework/archive/updater/RunTask.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <utility>

#include "framework/archive/updater/UpdaterLog.h"
#include "framework/core/threading/ForEachAtOnce.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/files/CFiles.h"

namespace Varnis::MPQ::Updater {

namespace {

namespace fs = std::filesystem;

template <class... Arguments>
void Title(std::string_view format, const Arguments&... arguments) {
    constexpr std::string_view frame = "============================";
    Log().Info(frame);
    Log().InfoFormat(format, arguments...);
    Log().Info(frame);
}

std::string NameOf(const RemoteFileInfo& info) {
    return fs::path(info.file).filename().string();
}

std::string ExtensionOf(const RemoteFileInfo& info) {
    return fs::path(info.file).extension().string();
}

// Deletes empty folders, because a new file may have the name of an old folder.
void DeleteEmptyFolders(const fs::path& folder) {
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        if (entry.is_symlink() || !entry.is_directory()) continue;
        DeleteEmptyFolders(entry);
        if (fs::is_empty(entry)) fs::remove(entry);
    }
}

// Shows the name of a file as long as this object lives.
class Showing {
public:
    Showing(Concurrent::AtomicReference<Text>& place, const RemoteFileInfo& info) : place_(place) {
        place_.SetValue(info.key);
    }
    ~Showing() { place_.SetValue(nullptr); }

private:
    Concurrent::AtomicReference<Text>& place_;
};

}  // namespace

template <class Step>
bool MPQUpdater::RunTask::Try(const std::string& message, Step step) {
    try {
        return step();
    } catch (...) {
        if (IsStopped()) return false;
        const std::exception_ptr error = std::current_exception();
        Log().Error(error);
        updater_.QueueEvent({MPQUpdaterEventType::TYPE_ERROR, message, error});
        return false;
    }
}

void MPQUpdater::RunTask::Run() {
    updater_.is_done_ = false;
    updater_.total_download_bytes_.SetValue(0);
    updater_.total_unzip_bytes_.SetValue(0);
    updater_.current_download_bytes_.SetValue(0);
    updater_.current_unzip_bytes_.SetValue(0);
    Try("ERROR :", [this] {
        journal_.emplace(updater_.save_root_);
        ReadSavedList();
        constexpr std::array phases = {&RunTask::ReadRemoteList, &RunTask::CleanUp,  &RunTask::FindMissing,
                                       &RunTask::Download,       &RunTask::Validate, &RunTask::Unzip};
        const auto isDone = [this](auto phase) { return (this->*phase)() && !IsStopped(); };
        if (std::ranges::all_of(phases, isDone)) Complete();
        return true;
    });
}

// ---- What is there, and what should be

void MPQUpdater::RunTask::ReadSavedList() {
    const std::string list = updater_.SavedList();
    Title("= 检测上次下载的 : {0}", list);
    updater_.status_.SetValue(Status::Checking);
    if (!fs::exists(list)) return;
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_VALIDATING, "VALIDATING"});
    try {
        ForEachRemoteFile(CUtils::ReadAllText(list), updater_.save_root_, [this](const RemoteFileInfo& info) {
            if (info.IsCompletion()) old_files_md5_.Put(info.key, info.md5);
        });
    } catch (const std::exception& error) {
        Log().Error(error);
    }
}

bool MPQUpdater::RunTask::ReadRemoteList() {
    Title("= 下载更新列表 : {0}", updater_.version_url_);
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_VALIDATING, "VALIDATING"});
    return Try("CHECK_VERSION : ", [this] {
        const std::string text(CUtils::Trim(updater_.driver_->DownloadString(updater_.version_url_)));
        updater_.version_text_.SetValue(text);
        Log().Info("\n" + text);
        std::vector<Listed> listed;
        const bool isList = ForEachRemoteFile(text, updater_.save_root_, [&](const RemoteFileInfo& info) {
            listed.push_back({info, false});
        });
        if (!isList) {
            updater_.QueueEvent({MPQUpdaterEventType::TYPE_ERROR, "CHECK_VERSION : Begin End \n" + text});
            return false;
        }
        ForEachAtOnce(listed, [this](Listed& one) { one.IsBundled = !IsStopped() && IsInBundle(one.Info); });
        for (const Listed& one : listed)
            if (!IsStopped()) Classify(one);
        return !IsStopped();
    });
}

bool MPQUpdater::RunTask::IsInBundle(const RemoteFileInfo& info) const {
    // If both folders are the same, the update keeps all files in it current.
    if (updater_.bundle_root_ == updater_.save_root_) return false;
    const RemoteFileInfo bundled = InFolder(info, updater_.save_root_, updater_.bundle_root_);
    if (!bundled.IsCompletion()) return false;
    // A new file of the same size would not be noticed otherwise.
    std::string md5;
    return !updater_.is_check_md5_ || !updater_.driver_->RunGetFileMD5(bundled.file, md5) ||
           EqualsIgnoreCase(md5, info.md5);
}

void MPQUpdater::RunTask::Classify(const Listed& listed) {
    const RemoteFileInfo& info = listed.Info;
    const RemoteFileInfo bundled = InFolder(info, updater_.save_root_, updater_.bundle_root_);
    if (listed.IsBundled) {
        bundle_files_.Put(bundled.key, bundled);
        bundle_names_.Put(bundled.file, true);
        Log().InfoFormat("文件已包括在Bundle目录中。忽略下载 : {0}", info.key);
        return;
    }
    const std::optional<std::int64_t> length = bundled.Length();
    if (length && bundled.file != info.file)
        Log().InfoFormat("检测Bundle资源不一致 : {0}\n  bundle size = {1}\n  remote size = {2}", bundled.file,
                         *length, info.size);

    bool isValid = true;
    updater_.OnCheckVaild(info, isValid);
    if (!isValid) return;

    const std::string key = ToLower(info.key);
    const bool isZip = key.ends_with(ZIP_EXT);
    const bool isArchive = key.ends_with(MPQ_EXT);
    all_files_.Put(info.file, info);
    if (isZip && updater_.DoNotDownloadZip) return;
    (isZip ? zip_files_ : isArchive ? mpq_files_ : bin_files_).Put(info.file, info);
    const bool isUnpacked = isArchive && !updater_.DoNotDownloadZip;
    (isUnpacked ? updater_.total_unzip_bytes_ : updater_.total_download_bytes_) += info.size;
}

bool MPQUpdater::RunTask::CleanUp() {
    Title("= 删除下载列表中没有的文件 : {0}", updater_.save_root_);
    return Try("CLEANUP : ", [this] {
        for (const fs::path& path : IO::CFiles::ListAllFiles(updater_.save_root_, true)) {
            if (IsStopped()) return false;
            const std::string_view reason = WhyDelete(path.string());
            if (reason.empty()) continue;
            Log().InfoFormat(reason, path.string());
            fs::remove(path);
        }
        DeleteEmptyFolders(updater_.save_root_);
        return true;
    });
}

std::string_view MPQUpdater::RunTask::WhyDelete(const std::string& file) const {
    if (file == updater_.SavedList() || bundle_names_.ContainsKey(file)) return {};
    const RemoteFileInfo* const info = all_files_.Find(file);
    if (info == nullptr) return "Save文件不存在于远程列表中。\n  删除 : {0}";
    if (IsBundled(bundle_files_, *info)) return "文件已包括在Bundle目录中。\n  删除 : {0}";
    if (info->Length() > info->size) return "Save文件尺寸大于远程，不可能。\n  删除重新下载 : {0}";
    const std::string* const begun = journal_->MD5Of(info->key);
    const std::string* const md5 = begun != nullptr ? begun : old_files_md5_.Find(info->key);
    if (md5 != nullptr && !EqualsIgnoreCase(*md5, info->md5))
        return "Save文件之前的MD5和本次不一致。\n  删除重新下载 : {0}";
    return {};
}

// ---- Downloads

bool MPQUpdater::RunTask::FindMissing() {
    Title("= 下载资源 : {0}", all_files_.Count());
    updater_.status_.SetValue(Status::Downloading);
    for (const RemoteFiles* files : {updater_.DoNotDownloadZip ? &mpq_files_ : &zip_files_, &bin_files_}) {
        for (const RemoteFileInfo& info : files->Values()) {
            if (IsStopped()) return false;
            const bool isDone = Try("Validate : " + NameOf(info), [&] {
                CheckMissing(info);
                return true;
            });
            if (!isDone) return false;
        }
    }
    return true;
}

void MPQUpdater::RunTask::CheckMissing(const RemoteFileInfo& info) {
    Concurrent::AtomicLong& present = updater_.current_download_bytes_;
    const RemoteFileInfo* const archive = ArchiveOf(mpq_files_, info);
    if (IsBundled(bundle_files_, info)) {
        Log().InfoFormat("文件已包括在Bundle目录中。忽略下载 : {0}", info.key);
        present += info.size;
    } else if (archive != nullptr && archive->IsCompletion()) {
        Log().InfoFormat("压缩文件对应MPQ已经完整。忽略下载 : {0}", info.file);
        present += info.size;
        unchecked_.push_back(archive);
    } else {
        present += info.Length().value_or(0);
        // An empty file is missing, too, when it is not there.
        if (!info.IsCompletion()) {
            downloads_.push_back(&info);
            return;
        }
        Log().InfoFormat("文件已存在，并且尺寸一致。忽略下载 : {0}", info.file);
        unchecked_.push_back(&info);
    }
}

bool MPQUpdater::RunTask::Download() {
    if (downloads_.empty()) return true;
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_DOWNLOADING, "DOWNLOADING"});
    for (const RemoteFileInfo* info : downloads_) {
        if (IsStopped()) return false;
        if (!Try("DOWNLOAD_ZIPS : " + NameOf(*info), [&] { return DownloadFile(*info); })) return false;
        unchecked_.push_back(info);
    }
    return true;
}

bool MPQUpdater::RunTask::DownloadFile(const RemoteFileInfo& info) {
    const std::int64_t exist_size = info.Length().value_or(0);
    const std::int64_t need_bytes = info.size - exist_size;
    IO::CFiles::CreateFile(info.file);
    if (!HasSpace(need_bytes, Status::Downloading)) return false;

    const Showing showing(updater_.current_download_file_, info);
    Log().InfoFormat("开始下载: {0} ", info.key);
    journal_->Add(info);
    Concurrent::AtomicLong& counter = updater_.current_download_bytes_;
    const std::int64_t before = counter.Value();
    if (!updater_.driver_->RunDownloadSingle(updater_, info, exist_size, need_bytes, counter)) return false;
    if (IsStopped()) return false;
    counter.SetValue(before + need_bytes);
    return true;
}

bool MPQUpdater::RunTask::HasSpace(std::int64_t need, Status otherwise) {
    const std::int64_t free = updater_.driver_->GetAvaliableSpace(updater_.save_root_);
    if (need < free) return true;
    updater_.status_.SetValue(otherwise);
    const std::int64_t toDownload =
        updater_.total_download_bytes_.Value() - updater_.current_download_bytes_.Value();
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_NOT_ENOUGH_SPACE,
                         Format("Space not available! \n free={0} \n need={1}", free, need), nullptr,
                         std::max(need, toDownload) - free + 1});
    return false;
}

bool MPQUpdater::RunTask::Validate() {
    Title("= 下载完毕检测MD5 =");
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_VALIDATING, "VALIDATING"});
    if (!updater_.is_check_md5_) return true;
    return Try("DOWNLOAD_OVER : ", [this] {
        ForEachAtOnce(unchecked_, [this](const RemoteFileInfo* info) {
            std::string md5;
            if (IsStopped() || !updater_.driver_->RunGetFileMD5(info->file, md5) ||
                EqualsIgnoreCase(md5, info->md5))
                return;
            Log().ErrorFormat("MD5不匹配，删除重新下 : {0}", info->key);
            fs::remove(info->file);
        });
        if (IsStopped()) return false;
        // Raised when all wrong files are deleted, so that a single further run replaces them all.
        const auto wrong = std::ranges::find_if_not(unchecked_, &RemoteFileInfo::Exists);
        if (wrong != unchecked_.end()) throw IOException("file md5 not validate : " + (*wrong)->key);
        return true;
    });
}

// ---- Archives

bool MPQUpdater::RunTask::Unzip() {
    Title("= 解压资源");
    if (updater_.DoNotUnzip) return true;
    updater_.status_.SetValue(Status::Unzipping);

    std::vector<std::pair<const RemoteFileInfo*, const RemoteFileInfo*>> packed;
    for (const RemoteFileInfo& zip : zip_files_.Values()) {
        if (IsStopped()) return false;
        const RemoteFileInfo* const archive = ArchiveOf(mpq_files_, zip);
        if (archive == nullptr) continue;
        const bool isDone = Try("UNZIP : " + NameOf(zip), [&] {
            if (archive->IsCompletion()) {
                updater_.current_unzip_bytes_ += archive->size;
                Log().InfoFormat("文件完整，不需要解压缩: {0} ", archive->file);
                // The last run may have been killed before it could delete the download.
                fs::remove(zip.file);
            } else if (zip.Exists()) {
                packed.emplace_back(&zip, archive);
            }
            return true;
        });
        if (!isDone) return false;
    }

    if (packed.empty()) return true;
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_UNZIP, "UNZIP"});
    for (const auto& [zip, archive] : packed) {
        if (IsStopped()) return false;
        if (!Try("UNZIP : " + NameOf(*zip),
                 [&, zip = zip, archive = archive] { return UnzipFile(*zip, *archive); }))
            return false;
    }
    return true;
}

bool MPQUpdater::RunTask::UnzipFile(const RemoteFileInfo& zip, const RemoteFileInfo& archive) {
    // What an interrupted run has unpacked is of no use.
    fs::remove(archive.file);
    if (!HasSpace(archive.size, Status::Error)) return false;
    if (!zip.Exists()) return true;

    const Showing showing(updater_.current_unzip_file_, zip);
    Log().InfoFormat("开始解压缩: {0} -> {1}", zip.key, ExtensionOf(archive));
    journal_->Add(archive);
    Concurrent::AtomicLong& counter = updater_.current_unzip_bytes_;
    const std::int64_t before = counter.Value();
    const auto deleteZip = [&] {
        // After a stop the download stays, because the next run unpacks it.
        if (!IsStopped()) fs::remove(zip.file);
    };
    bool isUnpacked = false;
    try {
        isUnpacked = updater_.driver_->RunUnzipSingle(updater_, zip, archive, counter);
    } catch (...) {
        deleteZip();
        throw;
    }
    deleteZip();
    if (!isUnpacked) return false;
    counter.SetValue(before + archive.size);
    if (archive.IsCompletion()) return true;
    Log().ErrorFormat("解压缩失败: {0}", ExtensionOf(zip));
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_ERROR, "UNZIP : " + NameOf(zip)});
    return false;
}

void MPQUpdater::RunTask::Complete() {
    Title("= 完成 =");
    {
        const std::scoped_lock lock(updater_.files_lock_);
        for (const RemoteFileInfo& info : all_files_.Values())
            if (info.Exists()) updater_.remoteFiles_.push_back(info);
        updater_.bundleFiles_ = std::move(bundle_files_);
    }
    updater_.status_.SetValue(Status::Done);
    updater_.is_done_ = true;
    updater_.QueueEvent({MPQUpdaterEventType::TYPE_COMPLETE, "COMPLETE"});
}

}  // namespace Varnis::MPQ::Updater
