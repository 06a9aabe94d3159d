#include "framework/archive/packer/Packer.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <map>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "framework/archive/MPQStream.h"
#include "framework/archive/packer/ArchiveWriter.h"
#include "framework/archive/updater/VersionList.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/threading/ForEachAtOnce.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/CFiles.h"
#include "platform/engine/WholeFile.h"

namespace Varnis::MPQ {

namespace {

namespace fs = std::filesystem;
using fs::path;

constexpr std::string_view kKeys = ".dir";

// Why a file cannot be packed; null when it can.
const char* FaultOf(const path& file, const std::string& key) {
    if (!fs::is_regular_file(file)) return "is no file";
    if (std::cmp_greater(fs::file_size(file), std::numeric_limits<std::int32_t>::max()))
        return "has 2 GiB or more";
    if (key.size() > std::numeric_limits<std::uint16_t>::max()) return "has too long a path";
    if (ReplaceInvalidUtf8(key) != key) return "has a name that is no UTF-8";
    // The keys stand in a list, one on each line.
    if (key.find_first_of("\r\n") != std::string::npos) return "has a name with a line break";
    if (CUtils::Trim(key) != key) return "has a name that ends with white space";
    return nullptr;
}

// The first half of the file's MD5.
std::int64_t HashOf(const path& file) {
    const std::string digits = CMD5::CalculateMD5(fs::directory_entry(file));
    std::uint64_t hash = 0;
    std::from_chars(digits.data(), digits.data() + 16, hash, 16);
    return static_cast<std::int64_t>(hash);
}

// What the list of a release says of a file.
struct ListedFile {
    std::string MD5;
    std::int64_t Size = 0;
    bool operator==(const ListedFile&) const = default;

    static ListedFile Of(const path& file) {
        return {CMD5::CalculateMD5(fs::directory_entry(file)),
                static_cast<std::int64_t>(fs::file_size(file))};
    }
};

// The release that the new one follows; empty when there is none.
class PreviousRelease {
public:
    struct File {
        std::string Archive;
        std::int64_t Hash;
        std::int64_t Size;
        std::int64_t Date;
    };

    explicit PreviousRelease(const path& folder) : folder_(folder) {
        const path list = folder / Updater::VERSION_FILE;
        if (!fs::exists(list)) return;
        const auto read = [this](std::string_view key, std::string_view md5, std::int64_t size,
                                 const Text& user) {
            listed_[std::string(key)] = {std::string(md5), size};
            if (key == kKeys) TryParseNumber(user, newestDate_);
        };
        if (!Updater::TryForEachVersionTextEntrys(CUtils::ReadAllText(list), read))
            throw InvalidDataException("This is not the list of a release: " + list.string());
        for (const auto& [name, file] : listed_)
            if (name.ends_with(Updater::MPQ_EXT) && name.find('/') == std::string::npos) ReadArchive(name);
    }

    // Null when the release had no such file.
    const File* Find(const std::string& key) const {
        const auto found = files_.find(key);
        return found != files_.end() ? &found->second : nullptr;
    }
    // The number of files in each archive.
    const std::map<std::string, std::size_t>& Archives() const { return archives_; }
    bool Lists(const std::string& name, const ListedFile& file) const {
        const auto found = listed_.find(name);
        return found != listed_.end() && found->second == file;
    }
    // The size and MD5 of a file; nothing when it no longer lies there as it was published.
    std::optional<ListedFile> FindWhole(const std::string& name) const {
        if (!fs::exists(folder_ / name)) return std::nullopt;
        const ListedFile file = ListedFile::Of(folder_ / name);
        return Lists(name, file) ? std::optional(file) : std::nullopt;
    }
    // The newest date that a file has had in this release or in any before it.
    std::int64_t NewestDate() const { return newestDate_; }

private:
    void ReadArchive(const std::string& name) {
        archives_[name] = 0;
        try {
            const auto archive = MakeRef<MPQStream>((folder_ / name).string());
            if (!archive->initEntrys()) return;
            archives_[name] = archive->Entries().size();
            for (const MPQFileEntry& entry : archive->Entries()) {
                files_.try_emplace(std::string(entry.key),
                                   File{name, entry.hash, entry.f_size, entry.f_date});
                newestDate_ = std::max(newestDate_, entry.f_date);
            }
        } catch (const IOException&) {
            // The archive is lost or damaged. Its files count as new.
        }
    }

    const path folder_;
    std::map<std::string, ListedFile> listed_;
    std::map<std::string, std::size_t> archives_;
    std::unordered_map<std::string, File> files_;
    std::int64_t newestDate_ = 0;
};

class Packer {
public:
    Packer(const path& folder, const path& release, std::int64_t archiveSize)
        : folder_(IO::CFiles::FullName(folder)),
          release_(IO::CFiles::FullName(release)),
          unfinished_(release_ / ".unfinished"),
          archiveSize_(archiveSize),
          previous_(release_),
          newestDate_(previous_.NewestDate()) {}

    std::vector<PackedArchive> Run() {
        if ((release_.string() + "/").starts_with(folder_.string() + "/"))
            throw ArgumentException("The release would be packed itself: " + release_.string());
        std::vector<FileToPack> files = CollectFiles();
        std::string keys;
        for (const FileToPack& file : files) keys += file.Key + "\n";
        Distribute(std::move(files));

        fs::remove_all(unfinished_);
        IO::CFiles::CreateDir(unfinished_);
        try {
            ForEachAtOnce(archives_, [this](auto& archive) { Write(archive.first, archive.second); });
            IO::CFiles::WriteAllText(unfinished_ / kKeys, keys);
            Publish();
        } catch (...) {
            std::error_code ignored;
            fs::remove_all(unfinished_, ignored);
            throw;
        }
        return Report();
    }

private:
    struct Archive {
        std::vector<FileToPack> Files;
        std::int64_t Size = 0;
        std::size_t UnchangedFiles = 0;
        ListedFile Packed;
        ListedFile Download;
    };

    // The files of the folder, in the order of their keys.
    std::vector<FileToPack> CollectFiles() const {
        std::vector<FileToPack> files;
        std::string faults;
        for (const path& file : IO::CFiles::ListAllFiles(folder_, true)) {
            const std::string key = IO::CFiles::GetSuffixPath(folder_, file, true);
            if (const char* fault = FaultOf(file, key))
                faults += "\n" + file.string() + " " + fault;
            else
                files.push_back({key, file, 0, static_cast<std::int64_t>(fs::file_size(file)), 0});
        }
        if (!faults.empty()) throw ArgumentException("Archives cannot hold some files:" + faults);
        if (files.empty()) throw ArgumentException("There are no files in " + folder_.string());
        std::ranges::sort(files, {}, &FileToPack::Key);
        ForEachAtOnce(files, [](FileToPack& file) { file.Hash = HashOf(file.File); });
        return files;
    }

    // Gives the files their dates and archives.
    void Distribute(std::vector<FileToPack> files) {
        const std::int64_t date = previous_.NewestDate() + 1;
        std::vector<FileToPack> added;
        for (FileToPack& file : files) {
            const PreviousRelease::File* const old = previous_.Find(file.Key);
            const bool isUnchanged = old != nullptr && old->Hash == file.Hash && old->Size == file.Size;
            file.Date = isUnchanged ? old->Date : date;
            newestDate_ = std::max(newestDate_, file.Date);
            if (old == nullptr) {
                added.push_back(std::move(file));
            } else {
                archives_[old->Archive].UnchangedFiles += isUnchanged;
                Add(old->Archive, std::move(file));
            }
        }

        // New files go into the smallest of the old archives, so that only this one changes.
        const auto smallest =
            std::ranges::min_element(archives_, {}, [](const auto& archive) { return archive.second.Size; });
        std::string name = smallest != archives_.end() ? smallest->first : FreeName();
        for (FileToPack& file : added) {
            const std::int64_t size = archives_[name].Size;
            if (size > 0 && size + file.Size > archiveSize_) name = FreeName();
            Add(name, std::move(file));
        }
    }

    std::string FreeName() const {
        int number = 1;
        while (archives_.contains(Format("data-{0:D3}.mpq", number))) ++number;
        return Format("data-{0:D3}.mpq", number);
    }

    void Add(const std::string& name, FileToPack file) {
        Archive& archive = archives_[name];
        archive.Size += file.Size;
        archive.Files.push_back(std::move(file));
    }

    // Writes an archive and its download. If its content has not changed, the old files stay.
    void Write(const std::string& name, Archive& archive) const {
        const std::string download = name + std::string(Updater::ZIP_EXT);
        const auto old = previous_.Archives().find(name);
        const bool isUnchanged = old != previous_.Archives().end() && old->second == archive.Files.size() &&
                                 archive.UnchangedFiles == archive.Files.size();
        if (isUnchanged) {
            const std::optional<ListedFile> oldPacked = previous_.FindWhole(name);
            const std::optional<ListedFile> oldDownload = previous_.FindWhole(download);
            if (oldPacked && oldDownload) {
                archive.Packed = *oldPacked;
                archive.Download = *oldDownload;
                return;
            }
        }

        std::ranges::sort(archive.Files, {}, &FileToPack::Key);
        IO::FileStream packed(unfinished_ / name, IO::FileMode::Create);
        WriteArchive(packed, archive.Files);
        packed.SetPosition(0);
        IO::FileStream file(unfinished_ / download, IO::FileMode::Create);
        IO::GZipStream compressed(Borrow(file), IO::CompressionMode::Compress, IO::CompressionFormat::ZLib);
        IO::CopyTo(packed, compressed);
        compressed.Dispose();
        file.Dispose();
        packed.Dispose();
        archive.Packed = ListedFile::Of(unfinished_ / name);
        archive.Download = ListedFile::Of(unfinished_ / download);
    }

    // Puts the new files in their places, the list last.
    void Publish() const {
        for (const path& file : IO::CFiles::ListAllFiles(unfinished_, false))
            Engine::PutInPlace(file, release_ / file.filename());

        std::string list(Updater::VERSION_TEXT_BEGIN);
        for (const auto& [name, archive] : archives_) {
            list += LineOf(name, archive.Packed);
            list += LineOf(name + std::string(Updater::ZIP_EXT), archive.Download);
        }
        list +=
            LineOf(std::string(kKeys), ListedFile::Of(release_ / kKeys)) + ":" + std::to_string(newestDate_);
        list += "\n" + std::string(Updater::VERSION_TEXT_END);
        IO::CFiles::WriteAllText(unfinished_ / Updater::VERSION_FILE, list);
        Engine::PutInPlace(unfinished_ / Updater::VERSION_FILE, release_ / Updater::VERSION_FILE);

        for (const auto& [name, count] : previous_.Archives()) {
            if (archives_.contains(name)) continue;
            fs::remove(release_ / name);
            fs::remove(release_ / (name + std::string(Updater::ZIP_EXT)));
        }
        fs::remove(unfinished_);
    }
    static std::string LineOf(const std::string& key, const ListedFile& file) {
        return "\n" + file.MD5 + ":" + std::to_string(file.Size) + ":" + key;
    }

    std::vector<PackedArchive> Report() const {
        std::vector<PackedArchive> report;
        for (const auto& [name, archive] : archives_) {
            const bool isNew = !previous_.Lists(name + std::string(Updater::ZIP_EXT), archive.Download);
            report.push_back({name, archive.Files.size(), archive.Packed.Size, archive.Download.Size, isNew});
        }
        return report;
    }

    const path folder_;
    const path release_;
    const path unfinished_;
    const std::int64_t archiveSize_;
    const PreviousRelease previous_;
    std::map<std::string, Archive> archives_;
    std::int64_t newestDate_;
};

}  // namespace

std::vector<PackedArchive> Pack(const path& folder, const path& release, std::int64_t archiveSize) {
    return Packer(folder, release, archiveSize).Run();
}

}  // namespace Varnis::MPQ
