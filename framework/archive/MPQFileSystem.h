#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/archive/MPQStream.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/Task.h"
#include "framework/io/IArchive.h"

namespace Varnis::MPQ {

namespace Updater {
class MPQUpdater;
}

// Raised for a file that is no archive, that ends too early, or that differs from the one on the update
// server. Downloading it again may help.
class DamagedArchiveException : public IOException {
public:
    DamagedArchiveException(std::string message, std::string file, std::exception_ptr inner = nullptr)
        : IOException(std::move(message), std::move(inner)),
          file_(std::make_shared<const std::string>(std::move(file))) {}

    // The full name of the damaged file.
    const std::string& File() const noexcept { return *file_; }

private:
    std::shared_ptr<const std::string> file_;
};

// A folder in the archives.
class MPQDirectoryInfo {
public:
    explicit MPQDirectoryInfo(std::string_view fullPath = "/", MPQDirectoryInfo* parent = nullptr)
        : fullPath_(fullPath), parent_(parent) {}

    // Empty for the root.
    std::string_view Name() const noexcept { return fullPath_.substr(fullPath_.rfind('/') + 1); }
    // Null for the root.
    MPQDirectoryInfo* Parent() const noexcept { return parent_; }
    // For example "/ui/icons"; "/" for the root.
    std::string_view FullPath() const noexcept { return fullPath_; }

    // Null when there is no such file or directory. The names "." and ".." lead to directories, too.
    const MPQFileEntry* GetFile(std::string_view name) const;
    const MPQDirectoryInfo* GetDirectory(std::string_view name) const;

    const HashMap<std::string_view, const MPQFileEntry*>& Files() const noexcept { return files_; }
    const HashMap<std::string_view, MPQDirectoryInfo*>& Directories() const noexcept { return dirs_; }

private:
    friend class MPQFileSystem;

    std::string_view fullPath_;  // points into the key of a file
    MPQDirectoryInfo* parent_;
    HashMap<std::string_view, const MPQFileEntry*> files_;
    HashMap<std::string_view, MPQDirectoryInfo*> dirs_;
};

// The files of any number of archives, by their full paths. If several archives hold the same path, the
// newest file counts, and among equally old ones the file that was mounted first.
//
// One thread mounts archives, before anything is read. Afterwards any number of threads may read.
class MPQFileSystem : public IO::IArchive {
public:
    MPQFileSystem() = default;
    ~MPQFileSystem() override;

    // Mounts every ".mpq" file in the folder and below it. A file ".dir" in a folder lists the files of its
    // archives that are still current, one on each line. Files that it leaves out are not mounted. False when
    // the folder does not exist. An archive that cannot be read ends the mount with an error.
    bool Init(const std::string& mpq_dir);
    // Mounts what a complete update has left: first the archives in the save folder, then those that came
    // with the application. The ".dir" of the save folder counts for all of them. If it names a file that no
    // archive has, something may be damaged: then the ".dir" and every archive that could have lost a name
    // are compared with the list of the update. One that differs is an error.
    void Init(const Updater::MPQUpdater& updater);
    // Mounts one archive with all its files.
    void LoadMPQ(const std::string& file);
    // The files of an archive, which is not mounted. They can be read until this file system is disposed.
    std::vector<const MPQFileEntry*> LoadEntries(const std::string& file);

    // Null when there is no such file. Entries last until this file system is disposed.
    const MPQFileEntry* FindEntry(std::string_view path) const;
    std::vector<const MPQFileEntry*> ListEntrys() const;
    const MPQDirectoryInfo& RootDirectory() const noexcept { return root_; }
    const MPQDirectoryInfo* GetDirectory(std::string_view fullPath) const;

    bool HasEntry(std::string_view path) const override { return FindEntry(path) != nullptr; }
    std::optional<std::vector<std::uint8_t>> GetData(std::string_view path) override;
    Ref<IO::Stream> OpenStream(std::string_view path) override;
    std::optional<Folder> ListFolder(std::string_view path) const override;

    // Reads on another thread. Nothing when there is no such file.
    Task<std::optional<std::vector<std::uint8_t>>> GetDataAsync(std::string path);

    // Waits for files that are being read, and forgets all archives.
    void Dispose();

private:
    // The keys that a ".dir" lists; empty when the folder has no ".dir".
    using CurrentKeys = HashMap<Text, bool>;
    static CurrentKeys ReadKeys(const std::string& folder);
    // If `keys` is empty, all files of the archive are mounted.
    void Mount(const std::string& file, const CurrentKeys& keys);

    Ref<MPQStream> Open(const std::string& file);
    void PutEntry(const MPQFileEntry& entry);
    void AddEntryDir(const MPQFileEntry& entry);

    std::vector<Ref<MPQStream>> archives_;
    HashMap<std::string_view, const MPQFileEntry*> indexer_;
    MPQDirectoryInfo root_;
    // All directories except the root. They lie side by side, since destroying a very deep tree of owners
    // would overflow the stack.
    std::deque<MPQDirectoryInfo> directories_;
    // The directory of the file that was mounted last, because the next file is often in the same one.
    std::string_view lastFolder_;
    MPQDirectoryInfo* lastDirectory_ = nullptr;
};

}  // namespace Varnis::MPQ
