/*
 * Checks how GlobalConfig reads configuration.json and lang.json from a temporary package folder.
 * A text is written to disk first, then a load is started and the application's loop is stepped by
 * hand until it is complete. The results are read from static members of GlobalConfig, so a later
 * load within one test works on what an earlier one has left. Two of the tests rest on that:
 * broken texts must leave the old values, and texts of one language must add up.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

#include "app/startup/GlobalConfig.h"
#include "platform/engine/Application.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Global::Common {
namespace {

using namespace std::chrono_literals;

class GlobalConfigTest : public testing::Test {
protected:
    // Writes the file and loads it.
    void Load(const std::string& text) {
        folder_.Write("configuration.json", text);
        Finish(GlobalConfig::Instance().Load());
    }
    void LoadLang(const std::string& text) {
        folder_.Write("lang.json", text);
        Finish(GlobalConfig::Instance().LoadLang());
    }
    // Steps the loop until the load is done. There is no time limit, so a task that does not
    // complete hangs the test.
    void Finish(const Varnis::Task<>& task) {
        while (!task.IsCompleted()) {
            application_.Loop().Step(10ms);
            std::this_thread::sleep_for(1ms);
        }
        // Throws again what the load threw, which is what EXPECT_THROW around Load and LoadLang
        // catches.
        task.GetResult();
    }

    // Must stay above the application, whose initializer takes its paths from this folder.
    const TempFolder folder_;
    Engine::Application application_{{.packagedData = folder_.Path(), .persistentData = folder_ / "phone"}};
};

TEST_F(GlobalConfigTest, LoadsBothFilesWhenItIsMade) {
    folder_.Write("configuration.json",
                  R"({"update_url":"http://u","version":3,"bucket":"b","start":["/a","/b"]})");
    folder_.Write("lang.json", R"({"zh_cn":{"ok":"好"}})");
    bool isComplete = false;
    GlobalConfig::Instance().OnLoadComplete.Add([&] { isComplete = true; });
    // Gives up after 5000 rounds of at least 1 ms, so after no less than five seconds.
    for (int i = 0; i < 5000 && !isComplete; ++i) {
        application_.Loop().Step(10ms);
        std::this_thread::sleep_for(1ms);
    }
    ASSERT_TRUE(isComplete);
    // The URL is joined from update_url, version, bucket and platform, and the number 3 is taken
    // as text.
    EXPECT_EQ(GlobalConfig::UpdateVersionURL, "http://u/3/b/android/");
    EXPECT_EQ(GlobalConfig::StartScene, (std::vector<std::string>{"/a", "/b"}));
    EXPECT_EQ(GlobalConfig::StartScenesPath.Get("/b"), (folder_ / "phone/android/b.ab").string());
    EXPECT_EQ(GlobalConfig::GetLang("ok"), "好");
}

TEST_F(GlobalConfigTest, KeepsWhatWasSetBeforeAFailure) {
    Load(R"({"update_url":"u","version":"1","bucket":"b","start":[]})");
    // Broken JSON, values that are no object, and missing or null fields. The fourth text would
    // show up as "x" if the fields were stored before all of them had been found.
    for (const char* text : {"{", "[]", "{}", R"({"update_url":"x","version":"1","bucket":"b"})",
                             R"({"start":[],"update_url":"u","version":null,"bucket":"b"})",
                             R"({"start":[],"update_url":"u","version":"2"})"}) {
        EXPECT_THROW(Load(text), Varnis::Exception) << text;
        EXPECT_EQ(GlobalConfig::UpdateVersionURL, "u/1/b/android/") << text;
        EXPECT_EQ(GlobalConfig::update_url, "u") << text;
    }
    // A start of the wrong type is noticed only after the URL has been set, so this load throws
    // and still leaves version 2 behind.
    EXPECT_THROW(Load(R"({"start":"a","update_url":"u","version":"2","bucket":"b"})"), Varnis::Exception);
    EXPECT_EQ(GlobalConfig::UpdateVersionURL, "u/2/b/android/");
}

TEST_F(GlobalConfigTest, MergesTextsByLanguage) {
    EXPECT_THROW(GlobalConfig::GetLang("ok"), Varnis::Exception);
    LoadLang(R"({"en":{"ok":"Fine"}})");
    // Texts in another language do not help: GetLang reads zh_cn here.
    EXPECT_THROW(GlobalConfig::GetLang("ok"), Varnis::Exception);
    LoadLang(R"({"zh_cn":{"ok":"OK","no":1}})");
    // The number 1 is read as the text "1", and the unknown key "x" gives an empty text once the
    // language is there.
    EXPECT_EQ(GlobalConfig::GetLang("ok") + GlobalConfig::GetLang("no") + GlobalConfig::GetLang("x"), "OK1");
    LoadLang(R"({"zh_cn":{"no":"No"}})");
    // An empty file is no error and takes nothing away: "ok" is still there from two loads before.
    LoadLang("");
    EXPECT_EQ(GlobalConfig::GetLang("ok") + GlobalConfig::GetLang("no"), "OKNo");
    EXPECT_THROW(LoadLang(R"({"zh_cn":{"new":null}})"), Varnis::Exception);
    EXPECT_THROW(LoadLang(R"({"zh_cn":1})"), Varnis::Exception);
}

}  // namespace
}  // namespace Global::Common
