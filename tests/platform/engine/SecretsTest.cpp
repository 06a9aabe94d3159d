#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/stat.h>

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

    const TempFolder folder;
    Log log;
    const Secrets::Files files{folder.Path() / "settings/secrets", folder.Path() / "keys/secrets.key"};
};

TEST_F(SecretsTest, AreKeptWhereNobodyElseReadsThem) {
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
    for (const auto& file : {files.Secrets, files.Key}) {
        struct stat state {};
        ASSERT_EQ(stat(file.c_str(), &state), 0);
        EXPECT_EQ(state.st_mode & 0777, 0600u) << file;
    }
}

TEST_F(SecretsTest, WhatCannotBeReadBeginsAnew) {
    const std::function<void()> accidents[] = {
        [&] {
            std::string changed = Read(files.Secrets);
            changed.back() ^= 1;
            Write(files.Secrets, changed);
        },
        [&] { Write(files.Secrets, Read(files.Secrets).substr(0, 20)); },
        [&] { std::filesystem::remove(files.Key); },
        [&] { Write(files.Key, std::string(32, 'k')); },
        [&] { Write(files.Key, "short"); },
    };
    for (const auto& happen : accidents) {
        Secrets(files, log).Set("PWD", "old");
        ASSERT_EQ(Stored("PWD"), "old");
        happen();
        EXPECT_EQ(Stored("PWD"), "");
        Secrets(files, log).Set("PWD", "new");
        EXPECT_EQ(Stored("PWD"), "new");
    }
}

TEST_F(SecretsTest, AFullDiskIsAnErrorInTheLog) {
    std::string lines;
    Log listened{[&](LogLevel, const std::string& line) { lines += line; }};
    std::filesystem::create_directories(files.Secrets);  // a folder stands where the file should be
    Secrets secrets(files, listened);
    secrets.Set("PWD", "apple");
    EXPECT_EQ(secrets.Get("PWD"), "apple");
    EXPECT_NE(lines.find("cannot be kept"), std::string::npos);
    EXPECT_EQ(lines.find("apple"), std::string::npos);
}

}  // namespace
}  // namespace Engine
