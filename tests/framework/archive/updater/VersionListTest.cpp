/*
 * Checks how the text of a version list is read, either as lines between BEGIN and END or as XML,
 * and how its entries become files below a save folder. Parse writes what the callbacks receive
 * into one string, so a case compares the entries, their order and the outcome at once. The later
 * tests go through ForEachRemoteFile and RemoteFileInfo, where paths, sizes and the file on disk
 * matter.
 */
#include "framework/archive/updater/VersionList.h"
#include "framework/core/base/Exceptions.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::MPQ::Updater {
namespace {

// Writes an entry as "key|md5|size|userdata;", with a null userdata spelled out so that it differs
// from an empty one. A subentry gets "parent>" in front. Entries that were reported before a
// FormatException stay in the result, followed by "error".
std::string Parse(std::string_view text) {
    std::string entries;
    const auto add = [&](std::string_view key, std::string_view md5, std::int64_t fsize,
                         const Text& userdata) {
        entries += std::string(key) + "|" + std::string(md5) + "|" + std::to_string(fsize) + "|" +
                   (userdata.IsNull() ? "null" : userdata.Str()) + ";";
    };
    const auto addSub = [&](std::string_view parent, std::string_view key, std::string_view md5,
                            std::int64_t fsize, const Text& userdata) {
        entries += std::string(parent) + ">";
        add(key, md5, fsize, userdata);
    };
    try {
        // The operator takes `entries` by reference and reads it after the call has filled it, so
        // the order of the two operands does not matter.
        return (TryForEachVersionTextEntrys(text, add, addSub) ? "" : "no list") + entries;
    } catch (const FormatException&) {
        return entries + "error";
    }
}

TEST(VersionList, HasTwoForms) {
    const auto xml = [](const std::string& entries) {
        return "<a><!-- --><Entries>" + entries + "</Entries></a>";
    };
    // Userdata is the rest of the line, colons and "\r" included, while the other fields are
    // trimmed. A first line such as "BEGIN:1:x" is an entry itself. Lines with too few fields are
    // skipped, but a size such as "x1" ends the reading, so z is not reported. In XML a bad size
    // skips just its entry, and an entry with SubEntries is not reported itself.
    const std::pair<std::string, std::string> cases[] = {
        {"BEGIN\nabc : 12 : data\\x.mpq \r\nEND", "data/x.mpq|abc|12|null;"},
        {"BEGIN\nabc:12:x:a:b\nabc:-1:y:\r\nEND", "x|abc|12|a:b;y|abc|-1|\r;"},
        {"BEGIN:1:x\n\n1:2\nEND", "x|BEGIN|1|null;"},
        {"BEGIN\nabc:1:x\nabc:x1:y\nabc:1:z\nEND", "x|abc|1|null;error"},
        {"BEGINEND", ""},
        {" BEGIN\nabc:1:x\nEND", "no list"},
        {"BEGIN\nabc:1:x\nEND\n", "no list"},
        {"", "no list"},
        {xml("<Entry KEY='a\\b' md5='m' size='5'/><Entry key='c' md5='m' size='12a'/>"
             "<Entry key='' md5='m' size='1'/><Other key='d' md5='m' size='1'/>"
             "<Entry key='e' md5='m' size='6' user=''/>"),
         "a/b|m|5|null;e|m|6|;"},
        {xml("<Entry key='a' md5='m' size='1'><SubEntries/></Entry>"
             "<Entry key='b' md5='m' size='1'><SubEntries><SubEntry key='c\\d' md5='m' size='2' user='u'/>"
             "<SubEntry key='e' size='2'/></SubEntries></Entry>"),
         "b>c/d|m|2|u;"},
        {"<Entries><Entry key='a' md5='m' size='1'/></Entries>", "no list"},
    };
    for (const auto& [text, entries] : cases) EXPECT_EQ(Parse(text), entries) << text;
}

TEST(VersionList, NamesOnlyFilesBelowItsFolder) {
    // A refused entry does not make the list fail: the call still returns true, but the callback
    // does not run and `file` keeps its first value.
    const auto fileOf = [](const std::string& key, const std::string& size = "1") {
        std::string file = "refused";
        EXPECT_TRUE(ForEachRemoteFile("BEGIN\nabc:" + size + ":" + key + "\nEND", "/save",
                                      [&](const RemoteFileInfo& info) { file = info.file; }));
        return file;
    };
    const std::pair<std::string, std::string> cases[] = {
        {"a/b.mpq", "/save/a/b.mpq"},
        {"/etc//./passwd/", "/save/etc/passwd"},
        {"a/../b", "/save/b"},
        {"..a", "/save/..a"},
        {"a/update_version.txt", "/save/a/update_version.txt"},
    };
    for (const auto& [key, file] : cases) EXPECT_EQ(fileOf(key), file) << key;
    // "a/../../save/b" would end below /save again, but is refused because it leaves the folder on
    // its way. The name of the list is refused at the top in any case of letters, even as a
    // folder. The last key needs its length of 13, as a plain literal would end at the NUL and
    // give the valid key "a".
    const std::string refused[] = {"",
                                   ".",
                                   "/",
                                   "..",
                                   "../a",
                                   "a/../../b",
                                   "..\\a",
                                   "a/../../save/b",
                                   "update_version.txt",
                                   "x/../Update_Version.txt",
                                   "update_version.txt/a",
                                   std::string("a\0/../../../b", 13)};
    for (const std::string& key : refused) EXPECT_EQ(fileOf(key), "refused") << key;
    // Parse shows that a size of -1 gets through the reading, so it is refused at this later step.
    EXPECT_EQ(fileOf("a", "-1"), "refused");
}

// A missing file counts as incomplete instead of raising an error, and a longer file is as
// incomplete as a shorter one. The same object is asked each time, so the length must be read from
// the disk anew.
TEST(VersionList, CompletenessIsTheLengthOfTheFileAsItIs) {
    const TempFolder folder;
    const RemoteFileInfo info{.size = 3, .file = (folder / "a").string()};
    EXPECT_FALSE(info.IsCompletion());
    for (const std::string_view content : {"12", "123", "1234"}) {
        folder.Write("a", content);
        EXPECT_EQ(info.IsCompletion(), content.size() == 3) << content;
    }
}

}  // namespace
}  // namespace Varnis::MPQ::Updater
