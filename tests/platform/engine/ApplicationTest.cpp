/*
 * Checks how an application starts, runs and ends, and how preferences survive on the disk. The
 * first group builds real applications, drives their loops by Run or Step, and in places lets a
 * block end so that the work of the destructor shows in a string or list outside it. The second
 * group shares a fixture with a fresh folder, a path and a log. There a Preferences object has
 * saved its changes by the time it is destroyed, and Stored opens another one on the same path, so
 * its answer has come through the disk.
 */
#include <bit>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>

#include "platform/engine/Application.h"
#include "platform/engine/WholeFile.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

TEST(ApplicationTest, KnowsItsFolders) {
    // A relative folder is completed with the working directory, and a needless "./" is removed. A
    // folder that is not given stays empty.
    const Application application({.data = "data/", .packagedData = "/packed/./data"});
    EXPECT_EQ(application.DataPath(), (std::filesystem::current_path() / "data").string());
    EXPECT_EQ(application.PackagedDataPath(), "/packed/data");
    EXPECT_EQ(application.PersistentDataPath(), "");
    // There can be one application at a time. The refused one must not take the place of the
    // first, which is why Current is checked afterwards.
    EXPECT_THROW(Application second, std::logic_error);
    EXPECT_EQ(&Application::Current(), &application);
}

TEST(ApplicationTest, OpensAddressesOfTheWebOnly) {
    std::vector<std::string> shown, errors;
    Application application({.show = [&](const std::string& line) { shown.push_back(line); },
                             .log =
                                 [&](LogLevel level, const std::string& text) {
                                     if (level == LogLevel::Error) errors.push_back(text);
                                 }});
    // A refused address must leave no line in `shown`. It is reported as an error in the log
    // instead of an exception.
    application.OpenAddress("file:///etc/passwd");
    application.OpenAddress("https://localhost/privacy");
    EXPECT_EQ(shown, std::vector<std::string>{"browser: https://localhost/privacy"});
    EXPECT_EQ(errors, std::vector<std::string>{"This is no address of the web: file:///etc/passwd"});
}

TEST(ApplicationTest, RunsUntilItQuits) {
    Application application({.frames = {.frameRate = 1000}});
    // The number already counts the running frame during Update, so the third frame quits and the
    // number stays at 3.
    const Varnis::Subscription update = application.Loop().On(Phase::Update, [&] {
        if (application.Loop().FrameNumber() == 3) application.Quit();
    });
    application.Loop().Run();
    EXPECT_EQ(application.Loop().FrameNumber(), 3);
}

TEST(ApplicationTest, DrawsLittleWhileItsWindowIsMinimised) {
    const auto window = std::make_shared<Window::ScriptedWindow>();
    Application application({.window = window});
    int updates = 0;
    const Varnis::Subscription update = application.Loop().On(Phase::Update, [&] { ++updates; });
    // Steps through one second, 50 frames of 20 ms, and counts the pictures that reach the window.
    // The time is handed in, so the result does not depend on the speed of the machine.
    const auto picturesInASecond = [&] {
        const int before = window->PresentedFrames();
        for (int i = 0; i < 50; ++i) application.Loop().Step(20ms);
        return window->PresentedFrames() - before;
    };
    window->Minimise(true);
    // Only drawing becomes rare, about one picture in 12 frames. The updates still run in all 50,
    // so the game goes on.
    EXPECT_NEAR(picturesInASecond(), 4, 1);
    EXPECT_EQ(updates, 50);
    window->Minimise(false);
    EXPECT_EQ(picturesInASecond(), 50);
}

// Notes in its destructor whether it can still be found, which a singleton must be until its own
// end.
struct Guest {
    explicit Guest(std::string& ended) : Ended(ended) {}
    ~Guest() { Ended += Singletons::Find<Guest>() == this ? "guest " : "stranger "; }
    std::string& Ended;
};
// Is added before Guest and so must go after it. By then Guest can no longer be found.
struct Host {
    explicit Host(std::string& ended) : Ended(ended) {}
    ~Host() { Ended += Singletons::Find<Guest>() == nullptr ? "host " : "host before guest "; }
    std::string& Ended;
};

// If the error went further, one broken window would abort the whole program.
TEST(ApplicationTest, EndsWhateverFailsMeanwhile) {
    std::vector<std::string> lines;
    {
        // `lines` is declared outside the block because the destructor of the application still
        // writes to it.
        Application application({.log = [&](LogLevel, const std::string& text) { lines.push_back(text); }});
        application.Ending().Add([] { throw std::runtime_error("stuck"); });
        application.Ending().Add([&] { lines.push_back("the others go"); });
    }
    EXPECT_EQ(lines, (std::vector<std::string>{"stuck", "the others go"}));
}

TEST(ApplicationTest, EndsWithItsSingletonsInReverseOrder) {
    std::string ended;
    // The second round shows that the first left nothing behind: a new application starts without
    // a Host.
    for (int i = 0; i < 2; ++i) {
        Application application;
        EXPECT_EQ(application.Singletons().Find<Host>(), nullptr);
        Host& host = application.Singletons().Add<Host>(ended);
        application.Singletons().Add<Guest>(ended);
        EXPECT_EQ(application.Singletons().Find<Host>(), &host);
    }
    EXPECT_EQ(ended, "guest host guest host ");
}

class PreferencesThreads : public testing::Test {
protected:
    // Returns what a new process would read.
    std::string Stored(const std::string& key) { return Preferences(file, log).GetText(key, "none"); }

    TempFolder folder;
    // Neither the folder nor the file exists at first, so the first save has to create both.
    const std::filesystem::path file = folder / "new folder" / "preferences";
    Log log;
};

TEST_F(PreferencesThreads, KeepEachKindOfValue) {
    // Holds the characters that could be mistaken for the end of a field or a line, and one beyond
    // ASCII. It serves as a value and, further down, as a key.
    const std::string text = "a\tb\nc\\n \u00e4=";
    // 0.1, -0, the smallest number, and a NaN.
    const std::uint32_t floats[] = {0x3dcccccd, 0x80000000, 1, 0x7fc00123};
    {
        // The block ends the first object, so the second one below must read everything from the
        // file.
        Preferences preferences(file, log);
        EXPECT_FALSE(preferences.Has("text"));
        preferences.SetText("text", text);
        preferences.SetText("gone", text);
        preferences.Remove("gone");
        preferences.SetText(text, "");
        preferences.SetNumber("number", -7);
        // The key is the decimal form of the bits, so the smallest number is stored under "1",
        // which is read again at the end.
        for (const std::uint32_t bits : floats)
            preferences.SetFloat(std::to_string(bits), std::bit_cast<float>(bits));
    }
    const Preferences preferences(file, log);
    EXPECT_EQ(preferences.GetText("text"), text);
    EXPECT_TRUE(preferences.Has(text));
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_EQ(preferences.GetNumber("number"), -7);
    // A value of another kind counts as missing: the caller gets the fallback, and nothing is
    // converted.
    EXPECT_EQ(preferences.GetText("number", "none"), "none");
    EXPECT_EQ(preferences.GetNumber("text", 5), 5);
    // Bits are compared because a NaN differs from itself and -0 equals 0, so comparing the floats
    // would fail or hide a lost sign.
    for (const std::uint32_t bits : floats)
        EXPECT_EQ(std::bit_cast<std::uint32_t>(preferences.GetFloat(std::to_string(bits))), bits);
    EXPECT_EQ(preferences.GetFloat("number", 0.5f), 0.5f);
    EXPECT_EQ(preferences.GetNumber("1", 5), 5);
}

// The object stays alive and Save is not called, so only saving in the background can end the
// wait. The second value shows that this goes on after the first time.
TEST_F(PreferencesThreads, ReachTheDiskUnasked) {
    Preferences preferences(file, log);
    for (const std::string order : {"first", "second"}) {
        preferences.SetText("order", order);
        const auto changed = std::chrono::steady_clock::now();
        while (ReadWholeFile(file).find(order + "\n") == std::string::npos) std::this_thread::sleep_for(1ms);
        std::cout << "saved after " << (std::chrono::steady_clock::now() - changed) / 1ms << " ms\n";
    }
}

TEST_F(PreferencesThreads, AreSavedLaterWhenTheDiskRefuses) {
    // A plain file takes the name of the folder, so the folder cannot be created and saving fails.
    std::ofstream(folder / "new folder") << "in the way";
    int errors = 0;
    const Varnis::Subscription listening = log.Listen([&](LogLevel, const std::string&) { ++errors; });
    Preferences preferences(file, log);
    preferences.SetText("order", "kept");
    preferences.Save();
    // The number is left open, as an attempt in the background may fail as well as this one.
    EXPECT_GE(errors, 1);
    std::filesystem::remove(folder / "new folder");
    // Nothing has changed since the failure, so the value must still be waiting to be saved.
    preferences.Save();
    EXPECT_EQ(Stored("order"), "kept");
}

TEST_F(PreferencesThreads, ACopyMendsADamagedFile) {
    const std::filesystem::path copy = file.string() + ".copy";
    const auto write = [](const std::filesystem::path& name, const std::string& content) {
        std::ofstream(name, std::ios::binary) << content;
    };
    Preferences(file, log).SetText("account", "ann");
    const std::string whole = ReadWholeFile(file);
    int accidents = 0;
    // Each text breaks the form "key, tab, kind, tab, value, line end" in one way: nothing at all,
    // a cut value, missing fields, an empty line, a number without digits or with a letter, and an
    // unknown kind.
    for (const std::string damaged :
         {"", "account\ttext\tan", "account\n", "account\ttext\n", "lang\ttext\ten\n\n", "level\tnumber\t\n",
          "level\tnumber\t1x\n", "level\tnumbfr\t1\n"}) {
        SCOPED_TRACE(damaged);
        write(file, damaged);
        // Reading alone mends the file: the value comes from the copy, and afterwards both are
        // whole again.
        EXPECT_EQ(Stored("account"), "ann");
        EXPECT_EQ(ReadWholeFile(file), whole);
        EXPECT_EQ(ReadWholeFile(copy), whole);

        // Nothing is left to mend it with.
        write(file, damaged);
        // The extra letter makes the two contents differ, so the checks below can tell which file
        // was put aside under which name.
        write(copy, "x" + damaged);
        EXPECT_EQ(Stored("account"), "none");
        // The number rises with each accident, up to 8 here, so an earlier damaged file is not
        // overwritten.
        const std::string aside = ".damaged" + std::to_string(++accidents);
        EXPECT_EQ(ReadWholeFile(file.string() + aside), damaged);
        EXPECT_EQ(ReadWholeFile(copy.string() + aside), "x" + damaged);
        // Makes the file and its copy whole for the next round, which relies on both.
        Preferences(file, log).SetText("account", "ann");
    }
}

TEST_F(PreferencesThreads, ACutAtTheEndOfALineIsDamageToo) {
    // Keeps everything up to and including the given line, so that each remaining line is well
    // formed and only the missing rest can reveal the cut.
    const auto cut = [&](const std::filesystem::path& name, const std::string& line) {
        const std::string whole = ReadWholeFile(name);
        std::filesystem::resize_file(name, whole.find(line) + line.size());
    };
    const std::filesystem::path copy = file.string() + ".copy";
    {
        Preferences preferences(file, log);
        preferences.SetText("account", "ann");
        preferences.SetText("lang", "en");
        // Set last and with a very high code point, this key comes last whether entries are kept
        // by time or by bytes. Cutting after it therefore removes no entry.
        preferences.SetText("\U0010fffe", "a late key");
    }
    cut(file, "ann\n");
    EXPECT_EQ(Stored("lang"), "en");
    // Now the other way round: the copy is damaged, and reading mends it from the file.
    cut(copy, "ann\n");
    EXPECT_EQ(Stored("lang"), "en");
    EXPECT_EQ(ReadWholeFile(copy), ReadWholeFile(file));

    // Both are as a former version writes them.
    cut(file, "late key\n");
    cut(copy, "late key\n");
    EXPECT_EQ(Stored("account"), "ann");
    EXPECT_EQ(ReadWholeFile(copy), ReadWholeFile(file));
}

TEST_F(PreferencesThreads, StayAwayOnceTheyAreGone) {
    Preferences(file, log).SetText("account", "ann");
    // Only the file goes, while its copy remains. A missing file means that there are no
    // preferences, so the copy must not bring the old value back.
    std::filesystem::remove(file);
    EXPECT_EQ(Stored("account"), "none");
    Preferences(file, log).SetText("account", "ben");
    Preferences(file, log).Remove("account");
    EXPECT_EQ(Stored("account"), "none");
    EXPECT_FALSE(std::filesystem::exists(file)) << "an empty file would count as damaged";
}

}  // namespace
}  // namespace Engine
