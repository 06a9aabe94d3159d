#include "framework/io/files/CFiles.h"

#include <algorithm>
#include <utility>

#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::IO::CFiles {

namespace {

namespace fs = std::filesystem;

// Turns errors of the standard library into an IOException.
template <class Operation>
auto Checked(Operation operation) {
    try {
        return operation();
    } catch (const fs::filesystem_error& error) {
        throw IOException(error.what());
    }
}

bool IsDirectory(const Path& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}
bool IsFile(const Path& path) {
    std::error_code error;
    return fs::exists(path, error) && !IsDirectory(path);
}

// True for a link to itself or to a folder above it. Following such a link would never end.
bool LeadsBack(const fs::directory_entry& entry) {
    std::error_code error;
    if (!entry.is_symlink()) return false;
    const fs::file_status target = entry.status(error);
    if (error == std::errc::too_many_symbolic_link_levels) return true;
    return fs::is_directory(target) &&
           std::ranges::any_of(SelfAndParents(entry.path().parent_path()),
                               [&](const Path& above) { return fs::equivalent(above, entry.path(), error); });
}

struct Content {
    std::vector<Path> Files;
    std::vector<Path> Folders;
};
Content ContentOf(const Path& dir) {
    return Checked([&] {
        Content content;
        for (const fs::directory_entry& entry : fs::directory_iterator(dir)) {
            if (LeadsBack(entry)) continue;
            (entry.is_directory() ? content.Folders : content.Files).push_back(entry.path());
        }
        return content;
    });
}

// The settings of a DirectoryCopy.
struct TreeCopy {
    const Path& Target;
    const Filter& Accepts;
    const bool SubFolders;
    const bool Overwrite;
    Concurrent::AtomicInteger* const Progress;

    void Copy(const Path& source, const Path& target) const {
        const Content content = ContentOf(source);
        for (const Path& file : content.Files) {
            if (!Accepts || Accepts(file)) FileCopyTo(file, target, Overwrite);
            if (Progress != nullptr) ++*Progress;
        }
        if (!SubFolders) return;
        for (const Path& folder : content.Folders) {
            // A target in the source would be copied into itself without end.
            if (Checked([&] { return fs::equivalent(folder, Target); })) continue;
            Copy(folder, CreateDir(target / folder.filename()));
        }
    }
};

}  // namespace

void WriteAllBytes(const Path& path, std::span<const std::uint8_t> bytes) {
    ReplaceFile(CreateFile(path), bytes);
}

void WriteAllText(const Path& path, std::string_view contents, std::string_view mark) {
    WriteAllBytes(path, BytesOf(std::string(mark) + ReplaceInvalidUtf8(contents)));
}

void WriteAllLines(const Path& path, std::span<const std::string> lines, std::string_view mark) {
    std::string contents;
    for (const std::string& line : lines) contents.append(line) += '\n';
    WriteAllText(path, contents, mark);
}

std::string FullName(const Path& path) {
    const Path whole = Checked([&] { return fs::absolute(path).lexically_normal(); });
    // A separator at the end makes an empty last name.
    return (whole.has_filename() || !whole.has_relative_path() ? whole : whole.parent_path()).string();
}

bool FileEquals(const Path& a, const Path& b) {
    return FullName(a) == FullName(b);
}

Path CurrentSubFile(std::string_view suffix) {
    return Checked([&] { return fs::current_path() += "/" + std::string(suffix); });
}
Path CurrentSubDir(std::string_view suffix) {
    return CurrentSubFile(suffix);
}

std::string GetSuffixPath(const Path& root, const Path& path, bool keepDirectorySeparatorChar) {
    std::string suffix = FullName(path).substr(FullName(root).size());
    if (!keepDirectorySeparatorChar && suffix.starts_with('/')) suffix.erase(0, 1);
    return suffix;
}

std::string ReplaceSpecialChars(std::string_view name, char replacement) {
    std::string result(name);
    std::ranges::replace_if(
        result,
        [](char letter) { return std::string_view("/\\:*?\"|").find(letter) != std::string_view::npos; },
        replacement);
    return result;
}

std::vector<Path> GetPathList(const Path& root, const Path& sub) {
    std::vector<Path> list;
    if (!IsFile(sub) && !IsDirectory(sub)) return list;
    const std::string top = FullName(root);
    for (Path path = FullName(sub); path != top; path = path.parent_path()) {
        list.push_back(path);
        if (!path.has_relative_path()) break;
    }
    std::ranges::reverse(list);
    return list;
}

std::vector<Path> ListAllFiles(const Path& dir, bool hierarchy) {
    return ListAllFiles(dir, Filter(), hierarchy);
}

std::vector<Path> ListAllFiles(const Path& dir, const Filter& filter, bool hierarchy) {
    std::vector<Path> list;
    ListAllFiles(list, dir, filter, hierarchy);
    return list;
}

std::vector<Path> ListAllFiles(const Path& dir, std::span<const std::string> fileNames, bool hierarchy) {
    const auto hasName = [&](const Path& file) {
        return std::ranges::any_of(fileNames, [name = file.filename().string()](const std::string& wanted) {
            return EqualsIgnoreCase(name, wanted);
        });
    };
    return ListAllFiles(dir, hasName, hierarchy);
}

void ListAllFiles(std::vector<Path>& list, const Path& dir, const Filter& filter, bool hierarchy) {
    if (!IsDirectory(dir)) return;
    const Content content = ContentOf(dir);
    for (const Path& file : content.Files) {
        if (!filter || filter(file)) list.push_back(file);
    }
    if (!hierarchy) return;
    for (const Path& folder : content.Folders) ListAllFiles(list, folder, filter, true);
}

void FileCopy(const Path& srcFile, const Path& dstFile, bool overwrite) {
    CreateFile(dstFile);
    Checked([&] {
        fs::copy_file(srcFile, dstFile,
                      overwrite ? fs::copy_options::overwrite_existing : fs::copy_options::none);
    });
}

void FileCopyTo(const Path& srcFile, const Path& dstDir, bool overwrite) {
    FileCopy(srcFile, dstDir / srcFile.filename(), overwrite);
}

void DirectoryCopy(const Path& sourceDirName, const Path& destDirName, const Filter& filter, bool copySubDirs,
                   bool overwrite, Concurrent::AtomicInteger* progress) {
    if (!IsDirectory(sourceDirName))
        throw DirectoryNotFoundException("Source directory does not exist or could not be found: " +
                                         sourceDirName.string());
    CreateDir(destDirName);
    TreeCopy{destDirName, filter, copySubDirs, overwrite, progress}.Copy(sourceDirName, destDirName);
}

bool Delete(const Path& path) {
    return Checked([&] { return fs::remove_all(path) > 0; });
}

Ref<InputStream> OpenInputStream(const Path& file, Ref<const IExternalizableFactory> codec) {
    return MakeRef<InputStream>(MakeRef<FileStream>(file, FileMode::Read), std::move(codec));
}

Ref<OutputStream> OpenOutputStream(const Path& file, Ref<const IExternalizableFactory> codec) {
    return MakeRef<OutputStream>(MakeRef<FileStream>(file, FileMode::Write), std::move(codec));
}

std::vector<Path> SelfAndParents(const Path& root) {
    std::vector<Path> folders;
    if (!IsDirectory(root)) return folders;
    Path dir = FullName(root);
    folders.push_back(dir);
    while (dir.has_relative_path()) folders.push_back(dir = dir.parent_path());
    return folders;
}

std::optional<Path> FindParentFile(const Path& root, const Path& expect_path) {
    return FindParent(root, [&](const Path& dir) {
        const Path file = dir / expect_path;
        return IsFile(file) ? std::optional(file) : std::nullopt;
    });
}

std::optional<Path> FindParentDirectory(const Path& root, const Path& expect_path) {
    return FindParent(root, [&](const Path& dir) {
        const Path folder = dir / expect_path;
        return IsDirectory(folder) ? std::optional(folder) : std::nullopt;
    });
}

}  // namespace Varnis::IO::CFiles
