/*
 * Merges the tables of many archives into one index by path and one tree of directories, and reads
 * a file through the archive whose entry was kept. Init and LoadMPQ lead to Mount, which opens the
 * archive, drops what the ".dir" leaves out, and passes the rest to PutEntry and AddEntryDir.
 * Index and tree point into the archives' tables, so archives_ has to keep the archives alive as
 * long as these are used.
 */
#include "framework/archive/MPQFileSystem.h"

#include <algorithm>
#include <filesystem>
#include <iostream>

#include "framework/core/stream/FileStream.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::MPQ {

namespace {

// The part up to the next "/"; `path` keeps what stands behind it.
std::string_view NextPart(std::string_view& path) {
    // For "/ui/icons" the calls give an empty part, "ui" and "icons", and then `path` is empty,
    // which ends the callers' loops.
    const std::size_t end = path.find('/');
    const std::string_view part = path.substr(0, end);
    path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
    return part;
}

}  // namespace

const MPQFileEntry* MPQDirectoryInfo::GetFile(std::string_view name) const {
    const MPQFileEntry* const* const file = files_.Find(name);
    return file != nullptr ? *file : nullptr;
}

const MPQDirectoryInfo* MPQDirectoryInfo::GetDirectory(std::string_view name) const {
    if (name == ".") return this;
    // The root has no parent, so a path that climbs above it counts as not found.
    if (name == "..") return parent_;
    MPQDirectoryInfo* const* const directory = dirs_.Find(name);
    return directory != nullptr ? *directory : nullptr;
}

MPQFileSystem::~MPQFileSystem() {
    Dispose();
}

// ---- Mounting

MPQFileSystem::CurrentKeys MPQFileSystem::ReadKeys(const std::string& folder) {
    CurrentKeys keys;
    const std::filesystem::path file = std::filesystem::path(folder) / ".dir";
    // A missing and an empty ".dir" both give no keys, and Mount then takes all files.
    if (!std::filesystem::exists(file)) return keys;
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(file);
    std::string_view text = AsText(bytes);
    // Drops a UTF-8 byte order mark, which would otherwise become part of the first key and keep
    // it from matching.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        keys.Add(CUtils::Trim(text.substr(0, end)), true);
        text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
    }
    return keys;
}

bool MPQFileSystem::Init(const std::string& mpq_dir) {
    if (!std::filesystem::is_directory(mpq_dir)) return false;
    const CurrentKeys keys = ReadKeys(mpq_dir);
    std::vector<std::string> files;
    std::vector<std::string> folders;
    for (const auto& item : std::filesystem::directory_iterator(mpq_dir)) {
        const std::string extension = item.path().extension().string();
        if (item.is_directory())
            folders.push_back(item.path().string());
        else if (CUtils::StringEqualsIgnoreCase(extension, ".mpq"))
            files.push_back(item.path().string());
    }
    // The machine lists files in any order, but the order decides between equally old files.
    std::ranges::sort(files);
    std::ranges::sort(folders);
    for (const std::string& file : files) Mount(file, keys);
    // Runs after this folder's own files are mounted, so among equally old files those nearer the
    // top win.
    return std::ranges::all_of(folders, [this](const std::string& folder) { return Init(folder); });
}

void MPQFileSystem::LoadMPQ(const std::string& file) {
    Mount(file, {});
}

std::vector<const MPQFileEntry*> MPQFileSystem::LoadEntries(const std::string& file) {
    std::vector<const MPQFileEntry*> entries;
    for (const MPQFileEntry& entry : Open(file)->Entries()) entries.push_back(&entry);
    return entries;
}

Ref<MPQStream> MPQFileSystem::Open(const std::string& file) {
    const auto archive = MakeRef<MPQStream>(std::filesystem::absolute(file).string());
    const std::string& path = archive->MPQFile();
    bool isArchive = false;
    try {
        isArchive = archive->initEntrys();
    } catch (const IOException& error) {
        throw DamagedArchiveException(error.Message(), path, std::current_exception());
    }
    if (!isArchive) throw DamagedArchiveException("Cannot Init MPQ file : " + path, path);
    archives_.push_back(archive);
    return archive;
}

void MPQFileSystem::Mount(const std::string& file, const CurrentKeys& keys) {
    const Ref<MPQStream> archive = Open(file);
    // Takes the memory at once: growing step by step takes longer than everything else here.
    if (indexer_.Count() == 0) indexer_ = decltype(indexer_)(static_cast<int>(archive->Entries().size()));
    std::string ignored;
    for (const MPQFileEntry& entry : archive->Entries()) {
        if (keys.Count() == 0 || keys.Find(entry.key) != nullptr)
            PutEntry(entry);
        else
            ignored += Format(
                "MPQFileSystem : 目录里已经不存在但是老的MPQ里存在: ignore entry \"{0}\" not exist in .dir "
                "file!!!\n",
                entry.key);
    }
    std::cout << ignored;
}

void MPQFileSystem::PutEntry(const MPQFileEntry& entry) {
    // Find points at the stored value, so a newer file takes over the place in the index. The key
    // there still points into the older archive's table, so that archive has to stay in archives_
    // although its file lost.
    const MPQFileEntry** const present = indexer_.Find(entry.key);
    if (present != nullptr && (*present)->f_date >= entry.f_date) return;
    if (present != nullptr)
        *present = &entry;
    else
        indexer_.Add(entry.key, &entry);
    AddEntryDir(entry);
}

void MPQFileSystem::AddEntryDir(const MPQFileEntry& entry) {
    // For "/ui/icons/hat.png", `slash` is 9, which gives "hat.png" and "/ui/icons/". Without a "/"
    // rfind gives npos, and npos + 1 wraps to 0, so the whole key is the name.
    const std::size_t slash = entry.key.rfind('/');
    const std::string_view name = entry.key.substr(slash + 1);
    // The folder with "/" at its end; empty for a key that is only a name.
    const std::string_view folder = entry.key.substr(0, slash + 1);
    // The test for null matters for a first key without "/": its empty folder equals the initial
    // lastFolder_, though no directory is known yet.
    if (lastDirectory_ == nullptr || folder != lastFolder_) {
        MPQDirectoryInfo* directory = &root_;
        std::string_view rest = folder;
        NextPart(rest);
        // Begins at the first "/", so "data/ui/" gives "/ui/". min keeps the position in range
        // when there is no "/", since substr throws beyond the end.
        const std::string_view path = folder.substr(std::min(folder.find('/'), folder.size()));
        while (!rest.empty()) {
            const std::string_view part = NextPart(rest);
            if (MPQDirectoryInfo* const* const child = directory->dirs_.Find(part)) {
                directory = *child;
                continue;
            }
            // The path up to the "/" before `rest`.
            const std::string_view partPath = path.substr(0, path.size() - rest.size() - 1);
            // With `path` "/ui/icons/" and `rest` "icons/", partPath has 10 - 6 - 1 = 3
            // characters, "/ui". A deque does not move its elements when it grows at the end, so
            // the pointers in dirs_ and parent_ stay valid.
            MPQDirectoryInfo& child = directories_.emplace_back(partPath, directory);
            directory->dirs_.Add(part, &child);
            directory = &child;
        }
        lastFolder_ = folder;
        lastDirectory_ = directory;
    }
    lastDirectory_->files_.Put(name, &entry);
}

// ---- Looking up

const MPQFileEntry* MPQFileSystem::FindEntry(std::string_view path) const {
    const MPQFileEntry* const* const entry = indexer_.Find(path);
    return entry != nullptr ? *entry : nullptr;
}

std::vector<const MPQFileEntry*> MPQFileSystem::ListEntrys() const {
    std::vector<const MPQFileEntry*> entries;
    for (const auto& [key, entry] : indexer_) entries.push_back(entry);
    return entries;
}

const MPQDirectoryInfo* MPQFileSystem::GetDirectory(std::string_view fullPath) const {
    const MPQDirectoryInfo* directory = &root_;
    // Drops what stands before the first "/", so a path has to begin with one: "ui/icons" would be
    // looked up as "/icons".
    NextPart(fullPath);
    while (!fullPath.empty() && directory != nullptr) {
        const std::string_view part = NextPart(fullPath);
        // An empty part ends the walk at the directory reached so far: "/ui//icons" gives "/ui".
        if (part.empty()) break;
        directory = directory->GetDirectory(part);
    }
    return directory;
}

std::optional<IO::IArchive::Folder> MPQFileSystem::ListFolder(std::string_view path) const {
    const MPQDirectoryInfo* const directory = GetDirectory(path);
    if (directory == nullptr) return std::nullopt;
    // The root's own path is already "/"; adding another would give "//hat.png".
    const std::string above = directory == &root_ ? "/" : std::string(directory->FullPath()) + "/";
    Folder folder;
    for (const auto& [name, entry] : directory->Files())
        folder.Files.push_back({std::string(name), above + std::string(name)});
    for (const auto& [name, child] : directory->Directories())
        folder.Directories.push_back({std::string(name), above + std::string(name)});
    return folder;
}

// ---- Reading

std::optional<std::vector<std::uint8_t>> MPQFileSystem::GetData(std::string_view path) {
    const MPQFileEntry* const entry = FindEntry(path);
    return entry != nullptr ? std::optional(entry->fs->ReadAll(*entry)) : std::nullopt;
}

Ref<IO::Stream> MPQFileSystem::OpenStream(std::string_view path) {
    const MPQFileEntry* const entry = FindEntry(path);
    return entry != nullptr ? entry->fs->OpenStream(*entry) : nullptr;
}

Task<std::optional<std::vector<std::uint8_t>>> MPQFileSystem::GetDataAsync(std::string path) {
    const MPQFileEntry* const entry = FindEntry(path);
    if (entry == nullptr) co_return std::nullopt;
    // Keeps the archive, and with it `entry`, alive while the work changes threads. If Dispose
    // gets in between, ReadAll finds the archive disposed and throws instead of using freed
    // memory.
    const Ref<MPQStream> archive = entry->fs->shared_from_this();
    co_await ThreadPool::Enter();
    co_return archive->ReadAll(*entry);
}

void MPQFileSystem::Dispose() {
    indexer_.Clear();
    // Makes the next mount walk from the new root. The old pointer leads into directories_,
    // cleared below, and lastFolder_ is not read while this is null.
    lastDirectory_ = nullptr;
    root_ = MPQDirectoryInfo();
    directories_.clear();
    for (const Ref<MPQStream>& archive : archives_) archive->Dispose();
    archives_.clear();
}

}  // namespace Varnis::MPQ
