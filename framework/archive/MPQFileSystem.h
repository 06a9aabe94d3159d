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

// Raised for a file that is no archive, that ends too early, or that is not what the update server has.
// Getting it anew may help.
class DamagedArchiveException : public IOException {
public:
    DamagedArchiveException(std::string message, std::string file, std::exception_ptr inner = nullptr)
        : IOException(std::move(message), std::move(inner)),
          file_(std::make_shared<const std::string>(std::move(file))) {}

    // Its full name.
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
    // "/ui/icons"; "/" for the root.
    std::string_view FullPath() const noexcept { return fullPath_; }

    // Null when there is none. "." and ".." are directories, too.
    const MPQFileEntry* GetFile(std::string_view name) const;
    const MPQDirectoryInfo* GetDirectory(std::string_view name) const;

    const HashMap<std::string_view, const MPQFileEntry*>& Files() const noexcept { return files_; }
    const HashMap<std::string_view, MPQDirectoryInfo*>& Directories() const noexcept { return dirs_; }

private:
    friend class MPQFileSystem;

    std::string_view fullPath_;  // a part of some file's key
    MPQDirectoryInfo* parent_;
    HashMap<std::string_view, const MPQFileEntry*> files_;
    HashMap<std::string_view, MPQDirectoryInfo*> dirs_;
};

// The files of any number of archives, by their full paths. Where several hold one path, the newer file
// counts, and of two equally old ones the one that was mounted first.
//
// One thread mounts before anybody reads. Afterwards any number of threads may.
class MPQFileSystem : public IO::IArchive {
public:
    MPQFileSystem() = default;
    ~MPQFileSystem() override;

    // Every ".mpq" in the folder and below it. A list ".dir" in a folder names the files of its archives that
    // are still current, one on each line; what it leaves out stays away. False for a folder that does not
    // exist. An archive that cannot be read ends the mount with an error.
    bool Init(const std::string& mpq_dir);
    // What a complete update has left, those that came with the application last. The ".dir" of the save
    // folder counts for all. When it names a file that no archive has, it is compared with the list of the
    // update, as are all archives that could have lost a name; one that differs is an error.
    void Init(const Updater::MPQUpdater& updater);
    // One archive, with all its files.
    void LoadMPQ(const std::string& file);
    // The files of an archive that is not mounted. They can be read as long as this file system lives.
    std::vector<const MPQFileEntry*> LoadEntries(const std::string& file);

    // Null when there is no such file. These last as long as the file system.
    const MPQFileEntry* FindEntry(std::string_view path) const;
    std::vector<const MPQFileEntry*> ListEntrys() const;
    const MPQDirectoryInfo& RootDirectory() const noexcept { return root_; }
    const MPQDirectoryInfo* GetDirectory(std::string_view fullPath) const;

    bool HasEntry(std::string_view path) const override { return FindEntry(path) != nullptr; }
    std::optional<std::vector<std::uint8_t>> GetData(std::string_view path) override;
    Ref<IO::Stream> OpenStream(std::string_view path) override;
    std::optional<Folder> ListFolder(std::string_view path) const override;

    // On another thread. Nothing when there is no such file.
    Task<std::optional<std::vector<std::uint8_t>>> GetDataAsync(std::string path);

    // Waits for what is being read, and forgets all files.
    void Dispose();

private:
    // The keys of a ".dir"; empty when there is none.
    using CurrentKeys = HashMap<Text, bool>;
    static CurrentKeys ReadKeys(const std::string& folder);
    // No keys stand for all.
    void Mount(const std::string& file, const CurrentKeys& keys);

    Ref<MPQStream> Open(const std::string& file);
    void PutEntry(const MPQFileEntry& entry);
    void AddEntryDir(const MPQFileEntry& entry);

    std::vector<Ref<MPQStream>> archives_;
    HashMap<std::string_view, const MPQFileEntry*> indexer_;
    MPQDirectoryInfo root_;
    // All others, side by side: as a tree of owners, deep ones would end each other until the stack is full.
    std::deque<MPQDirectoryInfo> directories_;
    // Where the last file went, since neighbours follow each other.
    std::string_view lastFolder_;
    MPQDirectoryInfo* lastDirectory_ = nullptr;
};

}  // namespace Varnis::MPQ
