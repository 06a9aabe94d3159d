/*
 * Runs a Workshop with two small makers in a temporary folder and checks which of them start again
 * after a change, a lost result or a mistake. TextMaker builds one bundle for each text file, and
 * Make reports the names of the makers that were started. The steps of the first test build on
 * each other, since each one expects the state that the one before has left in build/. The second
 * test checks where the finished files end up.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <mutex>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Manifest.h"
#include "platform/engine/assets/PlainBytes.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tools/art/bundles/Workshop.h"

namespace Art {
namespace {

namespace fs = std::filesystem;

// Makes "text/NAME.ab" of each file in art/NAMES. A file has the names of the bundles that it uses.
Maker TextMaker(const std::string& names) {
    const std::string folder = "art/" + names;
    // The folder is captured by value, because the maker runs long after this function has
    // returned.
    const auto make = [folder](IOutput& output) {
        // Takes the kinds from the current Application, so one must exist while the maker runs.
        const Engine::AssetKinds& kinds = Engine::Application::Current().Bundles().Kinds();
        for (const auto& entry : fs::directory_iterator(folder)) {
            const std::string name = entry.path().stem();
            const std::vector<std::uint8_t> text = Varnis::IO::ReadAllBytes(entry.path());
            // An empty file is the mistake with which the tests make a maker fail.
            if (text.empty())
                throw Varnis::FormatException(entry.path().string() + ":1: nothing stands here");
            const auto bytes = std::as_bytes(std::span(text));
            const auto asset = std::make_shared<Engine::PlainBytes>(std::vector(bytes.begin(), bytes.end()));
            asset->SetName(name);
            Engine::BundleWriter bundle("text/" + name + ".ab", kinds);
            bundle.Add(asset);
            output.Write(bundle);
        }
    };
    return {names, {folder}, make};
}

class WorkshopTest : public testing::Test {
protected:
    WorkshopTest() {
        // All paths of the makers and tests are relative, so from here on they lead into the
        // temporary folder.
        fs::current_path(folder.Path());
        folder.Write("form/version", "1");
        folder.Write("data/serverlist.xml", "<servers/>");
        folder.Write("art/hats/top.txt", "a hat");
        folder.Write("art/hats/cap.txt", "another hat");
        folder.Write("art/shoes/boot.txt", "a shoe");
    }
    // Runs before the members are destroyed, so the process has left the temporary folder by the
    // time `folder` goes.
    ~WorkshopTest() override { fs::current_path(before); }

    // Returns the makers that had something to do, or "failed".
    std::set<std::string> Make() {
        std::set<std::string> started;
        std::mutex lock;
        const bool isGood = workshop.MakeAll([&](const std::string& maker) {
            // Protects `started` if makers are called from several threads. It is held during the
            // work too, so the makers run one after another.
            const std::lock_guard guard(lock);
            started.insert(maker);
            try {
                workshop.Make(maker);
                return true;
            } catch (const Varnis::FormatException&) {
                // Only a FormatException counts as a failed maker. The name was noted before, so
                // the result holds both it and "failed".
                return false;
            }
        });
        if (!isGood) started.insert("failed");
        return started;
    }

    using Names = std::set<std::string>;
    // Initialised before the body of the constructor changes the folder, so it is the one to go
    // back to.
    const fs::path before = fs::current_path();
    const TempFolder folder;
    // Each maker has its own folder as a source, while "form" concerns them all: a change there
    // starts both.
    const Workshop workshop{{TextMaker("hats"), TextMaker("shoes")}, {"form"}};
};

TEST_F(WorkshopTest, OnlyWhatHasChangedIsMadeAgain) {
    EXPECT_EQ(Make(), (Names{"hats", "shoes"}));
    EXPECT_EQ(Make(), Names{});

    folder.Write("art/hats/cap.txt", "a better hat");
    EXPECT_EQ(Make(), Names{"hats"});
    // A missing result is enough to start its maker, even if no source has changed.
    fs::remove("build/art/res/text/boot.ab");
    EXPECT_EQ(Make(), Names{"shoes"});
    folder.Write("form/version", "2");
    EXPECT_EQ(Make(), (Names{"hats", "shoes"}));

    // Taken before hats are made again. The maker writes top.ab once more with the same content,
    // and the file must then keep its date.
    const auto date = fs::last_write_time("build/art/res/text/top.ab");
    folder.Write("art/hats/straw.txt", "a new hat");
    fs::remove("art/hats/cap.txt");
    EXPECT_EQ(Make(), Names{"hats"});
    EXPECT_FALSE(fs::exists("build/art/res/text/cap.ab")) << "nobody makes it any more";
    EXPECT_EQ(fs::last_write_time("build/art/res/text/top.ab"), date) << "it came out the same";

    // A failed maker does not count as done, so it starts again on each call, although its source
    // stays the same.
    folder.Write("art/shoes/boot.txt", "");
    EXPECT_EQ(Make(), (Names{"shoes", "failed"}));
    EXPECT_EQ(Make(), (Names{"shoes", "failed"})) << "until the mistake is mended";
    // This is the text of the last good run, yet the maker must start once more, because a failed
    // run may have left other results behind.
    folder.Write("art/shoes/boot.txt", "a shoe");
    EXPECT_EQ(Make(), Names{"shoes"}) << "some of them may have come out differently meanwhile";
    EXPECT_EQ(Make(), Names{});
}

TEST_F(WorkshopTest, ProgramsFindAllInOneDataRoot) {
    Make();
    EXPECT_TRUE(fs::exists("build/data/serverlist.xml"));
    EXPECT_TRUE(fs::exists("build/data/StreamingAssets/android/res/text/top.ab"));
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/data/GameEditor/res/windows");
    Engine::Application application;
    const auto bundle = application.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    const auto manifest = bundle->Find<Engine::Manifest>("assetbundlemanifest");
    // One entry each for top, cap and boot. They are sorted by name, so boot comes first although
    // the hats are the first maker.
    ASSERT_EQ(manifest->Entries.size(), 3u);
    EXPECT_EQ(manifest->Entries[0].Bundle, "text/boot.ab");
}

}  // namespace
}  // namespace Art
