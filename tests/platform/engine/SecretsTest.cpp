/*
 * Checks that a store of named passwords survives damage and deletion of its files and a target
 * that cannot be written. Stored builds a new Secrets over the same files for each question, so
 * the answer has to come from disk and not from an object's memory. Between the questions the
 * tests work on the files directly: Read and Write fetch and replace raw bytes, and CopyOf names
 * the second file that stands beside an original. Rounds of a loop share one folder, so each
 * begins with what the last one left.
 */
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/stat.h>
#include <vector>

#include "platform/engine/Log.h"
#include "platform/engine/Secrets.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Engine {
namespace {

class SecretsTest : public testing::Test {
protected:
    std::string Stored(const std::string& name) { return Secrets(files, log).Get(name); }
    static std::string Read(const std::filesystem::path& file) {
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator(stream), {}};
    }
    static void Write(const std::filesystem::path& file, const std::string& content) {
        std::ofstream(file, std::ios::binary) << content;
    }
    static std::filesystem::path CopyOf(const std::filesystem::path& file) { return file.string() + ".copy"; }

    const TempFolder folder;
    Log log;
    // Takes its paths from folder, so folder has to be declared before it.
    const Secrets::Files files{folder.Path() / "settings/secrets", folder.Path() / "keys/secrets.key"};
};

TEST_F(SecretsTest, AreKeptWhereNobodyElseReadsThem) {
    // The zero bytes in the middle and at the end would cut the value short wherever it passed as
    // a C string. They are appended as characters because std::string reads a literal only up to
    // its first zero.
    const std::string password = std::string("\u00e4pfel\n\t") + '\0' + "und birnen" + '\0';
    {
        Secrets secrets(files, log);
        EXPECT_EQ(secrets.Get("PWD"), "");
        secrets.Set("PWD", password);
        secrets.Set("token", "other");
        secrets.Set("empty", "");
        secrets.Set("token", "newer");
        secrets.Remove("empty");
    }
    EXPECT_EQ(Stored("PWD"), password);
    EXPECT_EQ(Stored("token"), "newer");
    EXPECT_EQ(Stored("empty"), "");
    EXPECT_EQ(Read(files.Secrets).find("newer"), std::string::npos);
    for (const auto& file : {files.Secrets, files.Key, CopyOf(files.Secrets), CopyOf(files.Key)}) {
        struct stat state {};
        ASSERT_EQ(stat(file.c_str(), &state), 0);
        // The mask drops the file type and leaves the permission bits; 0600 lets the owner alone
        // read and write. The copies need the same mode, since they hold the same content.
        EXPECT_EQ(state.st_mode & 0777, 0600u) << file;
    }
}

TEST_F(SecretsTest, CopiesMendWhatIsDamaged) {
    // One flipped bit, a cut to 20 bytes, and nothing left at all.
    const std::function<void(std::string&)> damages[] = {
        [](std::string& content) { content.back() ^= 1; },
        [](std::string& content) { content.resize(20); },
        [](std::string& content) { content.clear(); },
    };
    const auto secretsCopy = CopyOf(files.Secrets), keyCopy = CopyOf(files.Key);
    // Each row leaves one secrets file and one key file intact, also crosswise: with Secrets and
    // keyCopy damaged, the copy of the secrets has to open with the original key.
    const std::vector<std::filesystem::path> accidents[] = {
        {files.Secrets},          {files.Key},   {files.Secrets, files.Key},
        {files.Secrets, keyCopy}, {secretsCopy}, {secretsCopy, keyCopy}};
    for (const auto& damage : damages) {
        for (const auto& damaged : accidents) {
            Secrets(files, log).Set("PWD", "old");
            // The second value exposes a copy that lags behind: it would answer "old".
            Secrets(files, log).Set("PWD", "new");
            for (const auto& file : damaged) {
                std::string content = Read(file);
                damage(content);
                Write(file, content);
            }
            EXPECT_EQ(Stored("PWD"), "new") << damaged.front();
            // Comparing makes sense only after the question above, because reading is what mends
            // the files.
            EXPECT_EQ(Read(files.Secrets), Read(secretsCopy)) << damaged.front();
            EXPECT_EQ(Read(files.Key), Read(keyCopy)) << damaged.front();
        }
    }
}

// A power cut between the two has the file new and the copy old.
TEST_F(SecretsTest, AnOlderCopyIsBroughtUpToDate) {
    Secrets(files, log).Set("PWD", "old");
    const std::string old = Read(CopyOf(files.Secrets));
    Secrets(files, log).Set("PWD", "new");
    Write(CopyOf(files.Secrets), old);
    // This reading also has to renew the copy: the next line empties the original, so the second
    // "new" can come only from there.
    EXPECT_EQ(Stored("PWD"), "new");
    Write(files.Secrets, "");
    EXPECT_EQ(Stored("PWD"), "new");
}

TEST_F(SecretsTest, WhatNobodyCanReadIsKeptAsideAndBeginsAnew) {
    for (const std::string number : {"1", "2"}) {
        Secrets(files, log).Set("PWD", "old");
        // The key is intact but is set aside with the rest, so its bytes are noted before a new
        // one takes its place.
        const std::string key = Read(files.Key);
        Write(files.Secrets, "one " + number);
        Write(CopyOf(files.Secrets), "two " + number);
        EXPECT_EQ(Stored("PWD"), "");
        Secrets(files, log).Set("PWD", "new");
        EXPECT_EQ(Stored("PWD"), "new");
        // The second round must pick the number 2 and not overwrite what the first set aside.
        EXPECT_EQ(Read(files.Secrets.string() + ".damaged" + number), "one " + number);
        EXPECT_EQ(Read(CopyOf(files.Secrets).string() + ".damaged" + number), "two " + number);
        EXPECT_EQ(Read(files.Key.string() + ".damaged" + number), key);
    }
}

// A copy does not bring back who was deleted on purpose.
TEST_F(SecretsTest, WhatWasDeletedStaysAway) {
    for (const auto& file : {files.Secrets, files.Key}) {
        Secrets(files, log).Set("PWD", "old");
        std::filesystem::remove(file);
        // The copy still holds "old", but a missing original counts as a deletion, while an empty
        // or broken one is mended.
        EXPECT_EQ(Stored("PWD"), "") << file;
        Secrets(files, log).Set("token", "new");
        EXPECT_EQ(Stored("PWD"), "") << file;
        EXPECT_EQ(Stored("token"), "new") << file;
    }
}

TEST_F(SecretsTest, AFullDiskIsAnErrorInTheLog) {
    std::string lines;
    Log listened{[&](LogLevel, const std::string& line) { lines += line; }};
    std::filesystem::create_directories(files.Secrets);  // a folder stands where the file should be
    Secrets secrets(files, listened);
    secrets.Set("PWD", "apple");
    // Asks the same object, as nothing reached the disk: the value stays usable in memory, and the
    // log tells of the failure without the value.
    EXPECT_EQ(secrets.Get("PWD"), "apple");
    EXPECT_NE(lines.find("cannot be kept"), std::string::npos);
    EXPECT_EQ(lines.find("apple"), std::string::npos);
}

}  // namespace
}  // namespace Engine
