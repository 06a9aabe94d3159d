/*
 * Checks how texts are found by their keys and formatted, and how the languages in a folder are
 * loaded under the names of their subfolders. The last test reads the shipped files, so it fails
 * if a key is added to only one of the two languages.
 */
#include <gtest/gtest.h>
#include <set>

#include "framework/core/base/Exceptions.h"
#include "framework/io/LanguageManager.h"
#include "framework/io/Resource.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;

TEST(LanguageManager, GivesTextsOrTheirKeys) {
    LanguageManager language;
    language.InitWithText("hello=Hello {0}, {1}!\nbye=Bye {0}\n");
    // Adds to the texts that are there. A key that comes again gets the new text, and "hello"
    // stays.
    language.InitWithText("bye=See you");
    EXPECT_EQ(language.GetFormatString("hello", "Ann", 5), "Hello Ann, 5!");
    EXPECT_EQ(language.GetString("hello"), "Hello {0}, {1}!");
    EXPECT_EQ(language.GetString("bye"), "See you");
    // A key without a text is returned as it is, with its placeholder not filled in.
    EXPECT_EQ(language.GetFormatString("none {0}", 1), "none {0}");
    EXPECT_THROW(language.GetFormatString("hello", "Ann"), FormatException);

    testing::internal::CaptureStdout();
    // A missing file is only reported on the output, and the texts loaded before remain.
    language.InitWithPath("no/such.properties");
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "LanguageManager - No language text at no/such.properties\n");
    EXPECT_TRUE(language.ContainsKey("bye"));
    language.Clear();
    EXPECT_FALSE(language.ContainsKey("bye"));
}

TEST(LanguageManager, LoadsEveryFolderThatHasTheFile) {
    const TempFolder folder;
    folder.Write("EN/lang.properties", "a=english");
    folder.Write("ko/other.properties", "a=?");
    folder.Write("lang.properties", "a=?");
    const std::string root = folder.Path().string();
    const auto languages = LanguageManager::LoadLanguages(root, "lang.properties");
    // Only EN counts: ko lacks the file, and the one in the root itself is in no subfolder.
    EXPECT_EQ(languages.Count(), 1);
    // The name of the folder is turned into lower case to become the key.
    EXPECT_EQ(languages["en"]->GetString("a"), "english");
    EXPECT_EQ(LanguageManager::LoadLanguages(root + "/none", "lang.properties").Count(), 0);

    // Both folders now give the key "en". This needs a file system that tells EN from en.
    folder.Write("en/lang.properties", "a=again");
    EXPECT_THROW(LanguageManager::LoadLanguages(root, "lang.properties"), DuplicateKeyException);
}

TEST(LanguageManager, ShippedLanguagesHaveTheSameKeys) {
    const auto keysOf = [](const std::string& language) {
        Properties texts;
        texts.TryParseText(
            IO::Resource::LoadAllText("data/templates/templates_lua/lang/" + language + "/lang.properties"));
        std::set<std::string> keys;
        for (const Text& key : texts.Keys()) keys.insert(key.Str());
        return keys;
    };
    // Two files that could not be read would have equal, empty sets of keys, and the next
    // comparison would pass.
    EXPECT_FALSE(keysOf("en").empty());
    EXPECT_EQ(keysOf("en"), keysOf("zh_cn"));
}
