/*
 * Tests how the engine gets its platform and how the Android platform reads files from the app's
 * package through Java. The driver and the file helper live as long as the process, so the results
 * depend on what ran before and the order of calls matters. PackageJava plays the Java side: it
 * hands out two classes, whose methods the helper calls by name.
 */
#include <gtest/gtest.h>
#include <limits>

#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/EnginePlatformAndroid.h"
#include "platform/engine/Application.h"
#include "platform/publisher/JavaTable.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Varnis::Engine3D::Impl {
namespace {

using Engine::JavaBytes;
using Engine::JavaValue;
using Engine3D_Android::EnginePlatformAndroid;
using Publisher::JavaTable;

// The log has one line though two platforms are offered: the second is neither taken nor reported.
// This has to be the first call to SetDirver in the process, or the log would stay empty.
TEST(EngineDriverTest, TakesOnePlatformForGood) {
    Engine::Application application;
    std::string log;
    const auto listening = application.Log().Listen([&](auto, const std::string& text) { log += text; });
    const auto platform = MakeRef<EnginePlatformAndroid>();
    EngineDriver::SetDirver(platform);
    EngineDriver::SetDirver(MakeRef<EnginePlatformAndroid>());
    EXPECT_EQ(log, "- Set Platform Driver : Varnis.Engine3D_Android.EnginePlatformAndroid");
    EXPECT_EQ(&EngineDriver::Platform(), platform.Get());
}

TEST(EngineDriverTest, FromItsFirstUseOnUpdatersDoNotAskForSpace) {
    const auto space = [] {
        return MPQ::MPQDriverFactory::Instance().CreateDriver()->GetAvaliableSpace("/");
    };
    constexpr std::int64_t kEnough = std::numeric_limits<std::int64_t>::max();
    // Has to be asked before anything calls EngineInstance, since that call changes the answer for
    // good.
    EXPECT_LT(space(), kEnough);
    EngineDriver::EngineInstance();
    EXPECT_EQ(space(), kEnough);
}

// The Java class that reads the app's package.
class PackageJava : public Engine::IJavaSide {
public:
    // Serves the player class with its current activity, and the helper with its three methods. A
    // request for another name fails the test.
    std::shared_ptr<Engine::IJavaClass> OpenClass(std::string_view name) override {
        if (name == kPlayerClass) return JavaTable::MakeClass({{"currentActivity", activity}});
        EXPECT_EQ(name, "com.lunet.WWWHelper");
        const auto init = [this](JavaTable::Arguments arguments) {
            EXPECT_EQ(std::get<std::shared_ptr<Engine::IJavaObject>>(arguments[0]), activity);
            ++inits;
            return JavaValue();
        };
        const auto has = [](JavaTable::Arguments path) { return std::get<std::string>(path[0]) == "a"; };
        const auto read = [has](JavaTable::Arguments path) {
            // A missing file gives an empty JavaBytes inside the value, which the helper hands on
            // as nullopt.
            return JavaValue(has(path) ? JavaBytes({1, 2}) : std::nullopt);
        };
        return JavaTable::MakeClass({}, {{"init", init}, {"isFileExists", has}, {"getBytes", read}});
    }
    std::shared_ptr<Engine::IJavaObject> MakeListener(std::string_view, Listener) override { return nullptr; }

    // One object for the whole test, so that init can check by its address that it got this
    // activity.
    const std::shared_ptr<Engine::IJavaObject> activity = std::make_shared<JavaTable>(JavaTable::Methods());
    int inits = 0;
};

TEST(EnginePlatformAndroidTest, ReadsThePackageOfTheApp) {
    // Without a platform the answer is simply false. With a platform but no Java side, the same
    // question is an error.
    EXPECT_FALSE(WWWHelper::Instance().isFileExists("a"));
    const EnginePlatformAndroid platform;
    WWWHelper& files = WWWHelper::Instance();
    {
        const Engine::Application application;
        EXPECT_EQ(ErrorOf([&] { files.isFileExists("a"); }), "There is no Java side");
    }
    const auto java = std::make_shared<PackageJava>();
    const Engine::Application application({.java = java});
    EXPECT_TRUE(files.isFileExists("a"));
    EXPECT_FALSE(files.isFileExists("b"));
    EXPECT_EQ(files.getJavaData("a"), (std::vector<std::uint8_t>{1, 2}));
    EXPECT_EQ(files.getJavaData("b"), std::nullopt);
    // Four questions were asked, but the helper sets up its Java class only once.
    EXPECT_EQ(java->inits, 1);
}

}  // namespace
}  // namespace Varnis::Engine3D::Impl
