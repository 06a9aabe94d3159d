/*
 * Checks which folders and addresses the game uses on each platform. The fixture creates an
 * application in a temporary folder, lets PathIndexer work out its paths and then reads them from
 * static members. These survive from case to case, so they have to be reset before each one.
 */
#include <gtest/gtest.h>

#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "platform/engine/Application.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Kavra::Client::Engine {
namespace {

using Code::System::AB::ABSystemImpl;
using ::Engine::Platform;

class PathIndexerTest : public testing::Test {
protected:
    // Clears the marks of the previous case, since PathIndexer works only once. PlatformStr is
    // cleared too, because one case expects it to stay empty. The second call has the opposite
    // flag and must change nothing. The application ends with this method, but the static results
    // remain.
    void Init(Platform platform, bool useMPQ) {
        const ::Engine::Application application({.platform = platform, .data = folder_ / "game/app"});
        PathIndexer::IsInit = false;
        PathIndexer::PlatformStr.clear();
        PathIndexer::Init(useMPQ);
        PathIndexer::Init(!useMPQ);
    }

    // Has to stand before data_, which is built from it: members are initialized in the order of
    // their declaration.
    const TempFolder folder_;
    const std::string data_ = (folder_ / "game/app").string();
};

TEST_F(PathIndexerTest, FindsTheRootsOfEachPlatform) {
    // Makes sure that the folder game/app exists on disk.
    folder_.Write("game/app/file", "");
    const std::string usual = data_ + "/../../../data/";
    // Phones and the Mac ignore the flag. Only on Windows and the web does the root lead to the
    // data folder, and the editor with useMPQ behaves like a phone without a platform name.
    // Doubled slashes are expected, since usual already ends with one.
    const struct {
        Platform platform;
        bool useMPQ;
        std::string root, bundles, name;
    } cases[] = {
        {Platform::Android, true, "mpq://", "mpq:///StreamingAssets/android", "android"},
        {Platform::Android, false, "mpq://", "mpq:///StreamingAssets/android", "android"},
        {Platform::IPhone, true, "mpq://", "mpq:///StreamingAssets/ios", "ios"},
        {Platform::MacPlayer, false, "mpq://", "mpq:///StreamingAssets/ios", "ios"},
        {Platform::WindowsEditor, true, "mpq://", "mpq:///StreamingAssets/", ""},
        {Platform::WindowsEditor, false, "file://" + usual, "file://" + usual + "/GameEditor", "windows"},
        {Platform::WebPlayer, false, "file://" + usual, "file://" + usual + "/GameEditor", "windows"},
        {Platform::WindowsPlayer, true, "mpq://" + usual, "mpq://" + usual + "/GameEditor", "windows"},
    };
    for (const auto& test : cases) {
        Init(test.platform, test.useMPQ);
        EXPECT_EQ(PathIndexer::UseMPQ, test.useMPQ);
        EXPECT_EQ(PathIndexer::DataRootDir, test.root);
        EXPECT_EQ(ABSystemImpl::RootPath, test.bundles);
        EXPECT_EQ(PathIndexer::Res, test.bundles + "/res/");
        EXPECT_EQ(PathIndexer::PlatformStr, test.name);
        EXPECT_EQ(PathIndexer::ServerURL, test.root + "/serverlist.xml");
        EXPECT_EQ(PathIndexer::LanguageRootDir, test.root + "/templates/templates_lua/lang");
        // Only the editor takes its user interface from the root, the others use a fixed relative
        // path.
        EXPECT_EQ(PathIndexer::UiDir,
                  test.platform == Platform::WindowsEditor ? test.root + "/templates/ui" : "res/ui");
    }
}

TEST_F(PathIndexerTest, DevelopersPointItAtTheirData) {
    folder_.Write("game/app/file", "");
    // The file lies one level above the data folder. Its text is put behind data_ and a slash as
    // it is, including the line break.
    folder_.Write("game/path_root.txt", "../mine\n");
    Init(Platform::WindowsPlayer, false);
    EXPECT_EQ(PathIndexer::DataRootDir, "file://" + data_ + "/../mine\n");
}

}  // namespace
}  // namespace Kavra::Client::Engine
