/*
 * Runs the file helpers and path filters on small trees, mostly in a temporary folder that each
 * test makes for itself. Results are usually turned into one sorted line of relative paths, so the
 * order in which the file system returns entries doesn't matter; where order is the point, the
 * list itself is checked. The copy test works on one tree throughout, so its later counts depend
 * on what the earlier copies left behind.
 */
#include <algorithm>
#include <gtest/gtest.h>

#include "framework/core/util/TextEncoding.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/files/FileFilters.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

// Returns the paths relative to the folder, in alphabetical order: "a.txt s/b.txt ".
std::string Show(const TempFolder& folder, std::vector<std::filesystem::path> paths) {
    // The list is a copy, so sorting it leaves the caller's order intact for checks on the first
    // and last entry.
    std::ranges::sort(paths);
    std::string text;
    for (const auto& path : paths) text += CFiles::GetSuffixPath(folder.Path(), path, false) + " ";
    return text;
}

}  // namespace

TEST(CFiles, WritesWholeFiles) {
    const TempFolder folder;
    CFiles::WriteAllText(folder / "a/b/c.txt", "a long text");
    // This write replaces the longer text completely. The encoding puts its three-byte mark in
    // front, and the stray byte 0xFF, which is not valid UTF-8, becomes U+FFFD.
    CFiles::WriteAllText(folder / "a/b/c.txt", "é\xFF", CUtils::UTF8_BOM);
    EXPECT_EQ(folder.Read("a/b/c.txt"), "\xEF\xBB\xBFé\uFFFD");
    CFiles::WriteAllLines(folder / "lines", std::vector<std::string>{"a", "", "b"});
    EXPECT_EQ(folder.Read("lines"), "a\n\nb\n");
    // "lines" is a file, so it can't serve as the parent folder.
    EXPECT_THROW(CFiles::WriteAllText(folder / "lines/c.txt", "a"), IOException);

    using std::filesystem::perms;
    std::filesystem::permissions(folder / "lines", perms::owner_read | perms::owner_write);
    std::filesystem::create_symlink("lines", folder / "link");
    // The text must go through the link into its target, and the target must keep its permissions.
    // Putting a new file in place of the link would leave "lines" with its old content.
    CFiles::WriteAllText(folder / "link", "new");
    EXPECT_EQ(folder.Read("lines"), "new");
    EXPECT_EQ(std::filesystem::status(folder / "lines").permissions(),
              perms::owner_read | perms::owner_write);
}

TEST(CFiles, ComparesAndCutsPaths) {
    // "." and "a/.." cancel out and the last slash goes, except for the root, which consists of
    // nothing else.
    EXPECT_EQ(CFiles::FullName("/r/./a/../b/"), "/r/b");
    EXPECT_EQ(CFiles::FullName("/"), "/");
    EXPECT_TRUE(CFiles::FileEquals("a", CFiles::CurrentSubFile("b/../a")));
    // A slash at the end of the base makes no difference. The flag decides whether the result
    // starts with one.
    EXPECT_EQ(CFiles::GetSuffixPath("/r/", "/r/b/c.txt", false), "b/c.txt");
    EXPECT_EQ(CFiles::GetSuffixPath("/r", "/r/b/c.txt", true), "/b/c.txt");
    EXPECT_EQ(CFiles::GetSuffixPath("/r", "/r", false), "");
    EXPECT_EQ(CFiles::ReplaceSpecialChars("a/\\:*?\"|<b>", '_'), "a_______<b>");

    const TempFolder folder;
    folder.Write("a/b/f.txt", "");
    // The list runs from the top down. It leaves out the base and includes the target, so it is
    // empty if both are the same.
    EXPECT_EQ(Show(folder, CFiles::GetPathList(folder.Path(), folder / "a/b")), "a a/b ");
    EXPECT_EQ(Show(folder, CFiles::GetPathList(folder.Path(), folder / "a/b/f.txt")), "a a/b a/b/f.txt ");
    EXPECT_TRUE(CFiles::GetPathList(folder.Path(), folder.Path()).empty());
    EXPECT_TRUE(CFiles::GetPathList(folder.Path(), folder / "none").empty());
    // "/tmp" doesn't lie below the base, so the walk goes up to the root of the file system and
    // includes it.
    EXPECT_EQ(CFiles::GetPathList(folder / "a/b", "/tmp"), (std::vector<std::filesystem::path>{"/", "/tmp"}));
}

TEST(CFiles, ListsFilesBeforeThoseBelow) {
    const TempFolder folder;
    folder.Write("x.txt", "");
    folder.Write("a/readme.md", "");
    folder.Write("a/.svn/p.png", "");
    folder.Write("a/p.png", "");
    const auto& root = folder.Path();
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(root, false)), "x.txt ");
    const auto all = CFiles::ListAllFiles(root, true);
    EXPECT_EQ(Show(folder, all), "a/.svn/p.png a/p.png a/readme.md x.txt ");
    // Files of a folder come before those of its subfolders: x.txt leads, and readme.md can't be
    // last because a/.svn still follows.
    EXPECT_EQ(all.front().filename(), "x.txt");
    EXPECT_EQ(all.back().filename(), "p.png");
    // Names are compared without regard to case.
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(root, std::vector<std::string>{"README.MD"}, true)),
              "a/readme.md ");
    // The first rule shuts out the .svn folder, so the picture in it is missing although its name
    // fits the second rule.
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(root, FileFilters("-\\.svn$/;+\\.png$"), true)), "a/p.png ");
    EXPECT_TRUE(CFiles::ListAllFiles(folder / "none", true).empty());
}

TEST(CFiles, CopiesTreesButNeverTheTarget) {
    const TempFolder folder;
    folder.Write("s/a.txt", "new");
    folder.Write("s/b/c.txt", "c");
    folder.Write("s/b/t/old.txt", "old");
    Concurrent::AtomicInteger progress;
    const auto target = folder / "s/b/t";
    // The target lies inside the source. It has to be skipped, or the copy would go down into its
    // own output. The count is 2, for a.txt and b/c.txt; old.txt is in the target and isn't
    // counted.
    CFiles::DirectoryCopy(folder / "s", target, nullptr, true, false, &progress);
    EXPECT_EQ(progress.Value(), 2);
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(target, true)), "s/b/t/a.txt s/b/t/b/c.txt s/b/t/old.txt ");

    const auto none = [](const std::filesystem::path&) { return false; };
    // By now s holds five files, counting the three in b/t, so the counter goes from 2 to 7. Files
    // that the filter refuses are counted too, and the folders are made even though they stay
    // empty.
    CFiles::DirectoryCopy(folder / "s", folder / "u", none, true, false, &progress);
    EXPECT_EQ(progress.Value(), 7);
    EXPECT_TRUE(std::filesystem::is_directory(folder / "u/b/t/b"));
    EXPECT_TRUE(CFiles::ListAllFiles(folder / "u", true).empty());

    folder.Write("u/a.txt", "old");
    // Without leave to overwrite, an existing file is an error and keeps its content. Without
    // recursion the copy below takes a.txt and leaves b/c.txt.
    EXPECT_THROW(CFiles::DirectoryCopy(folder / "s", folder / "u", nullptr, false, false), IOException);
    EXPECT_EQ(folder.Read("u/a.txt"), "old");
    CFiles::DirectoryCopy(folder / "s", folder / "u", nullptr, false, true);
    EXPECT_EQ(folder.Read("u/a.txt"), "new");
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(folder / "u", true)), "u/a.txt ");

    EXPECT_THROW(CFiles::DirectoryCopy(folder / "none", folder / "v", nullptr, true, true),
                 DirectoryNotFoundException);
    EXPECT_TRUE(CFiles::Delete(folder / "u"));
    EXPECT_FALSE(CFiles::Delete(folder / "u"));
    // Nothing but s is left, so the failed copy didn't create "v" either.
    EXPECT_EQ(folder.Names(), "/s");
}

TEST(CFiles, LeavesOutLinksThatLeadBack) {
    const TempFolder folder;
    folder.Write("s/a/f", "");
    folder.Write("other/g", "");
    const auto link = [&](std::string_view target, std::string_view name) {
        std::filesystem::create_symlink(target, folder / name);
    };
    // Targets are relative to the folder of the link: "here" is s/a itself, "above" is the
    // temporary folder that contains s, and "itself" can't be resolved at all.
    link(".", "s/a/here");
    link("../..", "s/a/above");
    link("itself", "s/a/itself");
    link("../../other", "s/a/other");
    link("../s", "other/back");
    // "other" leads out of the tree and is followed, but its link "back" would start again at s
    // and is left out. Following "above" would have listed g a second time.
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(folder / "s", true)), "s/a/f s/a/other/g ");
    CFiles::DirectoryCopy(folder / "s", folder / "t", nullptr, true, false);
    EXPECT_EQ(Show(folder, CFiles::ListAllFiles(folder / "t", true)), "t/a/f t/a/other/g ");
}

TEST(CFiles, ValuesGoOverAnOldFile) {
    const TempFolder folder;
    folder.Write("a.bin", "0123456789");
    // Opening doesn't cut the old file: the value takes 4 bytes, two for the count and two for the
    // letter, and the old digits from 4 on remain.
    const Ref<OutputStream> output = CFiles::OpenOutputStream(folder / "a.bin", nullptr);
    output->PutUTF("A");
    output->Dispose();
    // The literal is split because "\0" followed by 45 would be read as one octal escape. The
    // length is given because the text contains zero bytes.
    EXPECT_EQ(folder.Read("a.bin"), std::string("\1\0A\0"
                                                "456789",
                                                10));
    EXPECT_EQ(CFiles::OpenInputStream(folder / "a.bin", nullptr)->GetUTF(), "A");
}

TEST(CFiles, SearchesUpwards) {
    const TempFolder folder;
    folder.Write("cfg.xml", "");
    folder.Write("x/data/y/f.txt", "");
    const auto start = folder / "x/data/y";
    EXPECT_EQ(CFiles::FindParentFile(start, "cfg.xml"), folder / "cfg.xml");
    EXPECT_EQ(CFiles::FindParentDirectory(start, "data/y"), folder / "x/data/y");
    // "data" exists on the way up but is a folder, so the search for a file passes over it.
    EXPECT_EQ(CFiles::FindParentFile(start, "data"), std::nullopt);
    // A start that doesn't exist finds nothing, although cfg.xml lies right above it.
    EXPECT_EQ(CFiles::FindParentFile(folder / "none", "cfg.xml"), std::nullopt);

    std::filesystem::path last;
    // A callback that keeps returning false is asked about one parent after another, up to the
    // root.
    const bool isFound = CFiles::FindParent(start, [&](const std::filesystem::path& dir) {
        last = dir;
        return false;
    });
    EXPECT_FALSE(isFound);
    EXPECT_EQ(last, "/");
}

TEST(FileFilters, MatchFoldersAndFilesApart) {
    // Rules are separated by ";". A minus refuses and a plus accepts; a slash at the end makes it
    // a rule for folders. With a plus rule for files, a file that fits none is refused, such as
    // b.txt.
    const FileFilters pictures("-\\.svn$/;+\\.png$");
    EXPECT_TRUE(pictures.AcceptFile("/a/b.png"));
    EXPECT_FALSE(pictures.AcceptFile("/a/b.txt"));
    EXPECT_FALSE(pictures.AcceptFile("/a/x.svn/b.png"));
    EXPECT_FALSE(pictures.AcceptDir("/a/x.svn/"));
    EXPECT_FALSE(pictures.AcceptResource("a\\x.svn\\b.png"));
    EXPECT_TRUE(pictures.AcceptResource("a/b.png"));
    EXPECT_FALSE(pictures.AcceptResourceDir("x.svn"));

    // These rules concern folders alone, so any.lua is accepted because it lies in a.xls, while
    // the folder "data" itself fits none of them.
    const FileFilters tables("+.xls$/;+.xlsx$/;+.xlsm$/");
    EXPECT_TRUE(tables.AcceptResourceDir("data/a.xlsm"));
    EXPECT_FALSE(tables.AcceptResourceDir("data"));
    EXPECT_TRUE(tables.AcceptResource("data/a.xls/any.lua"));
    EXPECT_TRUE(FileFilters("").AcceptFile("/a/b"));
}
