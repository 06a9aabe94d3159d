#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/CreateFile.h"
#include "framework/core/threading/AtomicNumber.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

namespace Varnis::IO {

DEFINE_EXCEPTION(DirectoryNotFoundException, IOException, "The folder does not exist.");

// Files and folders of this machine. Failures raise IOException. CreateDir and CreateFile are in
// CreateFile.h.
namespace CFiles {

using Path = std::filesystem::path;
// Chooses files; a null filter takes all. A FileFilters can be used as a filter.
using Filter = std::function<bool(const Path& file)>;

// ---- Whole files. The folders above are created. An old file is replaced when the new one is complete.

void WriteAllBytes(const Path& path, std::span<const std::uint8_t> bytes);
// As UTF-8. `mark` stands before the text: nothing, or CUtils::UTF8_BOM.
void WriteAllText(const Path& path, std::string_view contents, std::string_view mark = {});
// Every line, the last one too, ends with a line break.
void WriteAllLines(const Path& path, std::span<const std::string> lines, std::string_view mark = {});

// ---- Paths

// From the root of the file system, without "." and "..", and without a separator at the end. Two paths are
// the same file when these are equal.
std::string FullName(const Path& path);
bool FileEquals(const Path& a, const Path& b);

// The current folder, "/" and `suffix`.
Path CurrentSubFile(std::string_view suffix);
Path CurrentSubDir(std::string_view suffix);

// The part of a full path behind `root`, a folder above it: "b/c.txt", or "/b/c.txt" with the separator.
std::string GetSuffixPath(const Path& root, const Path& path, bool keepDirectorySeparatorChar);

// Makes a name usable on every machine: replaces / \ : * ? " and |.
std::string ReplaceSpecialChars(std::string_view name, char replacement);

// The folders from just below `root` down to `sub`, with `sub` itself as the last one. Empty if `sub` does
// not exist.
std::vector<Path> GetPathList(const Path& root, const Path& sub);

// ---- Lists, in the order of the file system. The files of a folder come before those of its sub-folders,
// which are only searched with `hierarchy`. A missing folder has no files. Lists and copies follow links, but
// leave out a link that leads back to a folder above it.

std::vector<Path> ListAllFiles(const Path& dir, bool hierarchy);
std::vector<Path> ListAllFiles(const Path& dir, const Filter& filter, bool hierarchy);
// Files with one of these names. Upper and lower case do not matter.
std::vector<Path> ListAllFiles(const Path& dir, std::span<const std::string> fileNames, bool hierarchy);
// Appends the files to `list`.
void ListAllFiles(std::vector<Path>& list, const Path& dir, const Filter& filter, bool hierarchy);

// ---- Copies

// Without `overwrite` an existing file is an error.
void FileCopy(const Path& srcFile, const Path& dstFile, bool overwrite);
void FileCopyTo(const Path& srcFile, const Path& dstDir, bool overwrite);

// Copies the accepted files; with `copySubDirs` also those of all folders below. The target may lie inside
// the source, and is then left out. `progress`, unless null, counts every file, copied or not. A missing
// source raises DirectoryNotFoundException. The first error ends the copy; the files copied before it stay.
void DirectoryCopy(const Path& sourceDirName, const Path& destDirName, const Filter& filter, bool copySubDirs,
                   bool overwrite, Concurrent::AtomicInteger* progress = nullptr);

// Deletes a file, or a folder with everything in it. False if neither exists.
bool Delete(const Path& path);

// ---- Values in files. Disposing the result closes the file.

Ref<InputStream> OpenInputStream(const Path& file, Ref<const IExternalizableFactory> codec);
// Overwrites an existing file from its start. If that file is longer, its last bytes stay.
Ref<OutputStream> OpenOutputStream(const Path& file, Ref<const IExternalizableFactory> codec);

// ---- Searches upwards: in `root`, then in every folder above it. None in a folder that does not exist.

std::vector<Path> SelfAndParents(const Path& root);

// The first find(folder) that is not null or false.
template <class Find>
auto FindParent(const Path& root, Find find) {
    using Found = std::invoke_result_t<Find&, const Path&>;
    for (const Path& dir : SelfAndParents(root)) {
        if (Found found = find(dir)) return found;
    }
    return Found();
}

// The first file or folder that exists at `expect_path` below one of these folders.
std::optional<Path> FindParentFile(const Path& root, const Path& expect_path);
std::optional<Path> FindParentDirectory(const Path& root, const Path& expect_path);

}  // namespace CFiles

}  // namespace Varnis::IO
