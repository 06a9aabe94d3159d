#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "app/game/HomeServer.h"
#include "gate/households/Household.h"
#include "gate/server/Journal.h"
#include "gate/server/Lobby.h"
#include "platform/engine/Application.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/platform/desktop/VirtualDisplay.h"

// The program that players start, as it was built for them.

namespace {

using Gate::Server::Journal;

enum class End { WindowClosed, Terminated };

// Starts the game with its data in `home`, and ends it at the login. Returns the exit code.
int PlayUntilLogin(const TempFolder& home, End how) {
    const Desktop::VirtualDisplay& display = Desktop::VirtualDisplay::Get();
    std::filesystem::remove(home / "party/log.txt");
    const pid_t game = fork();
    if (game == 0) {
        const int nowhere = open("/dev/null", O_RDWR);
        for (const int stream : {0, 1, 2}) dup2(nowhere, stream);
        setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
        execl("build/release/play", "play", "en", nullptr);
        _exit(127);
    }
    int status = 0;
    bool hasLogin = false;
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(5);
    while (waitpid(game, &status, WNOHANG) == 0) {
        if (std::chrono::steady_clock::now() > end) kill(game, SIGKILL);
        hasLogin |= home.Read("party/log.txt").find("Show Login") != std::string::npos;
        if (hasLogin && how == End::WindowClosed) static_cast<void>(display.Close("Party"));
        if (hasLogin && how == End::Terminated)
            for (const int signal : {SIGTERM, SIGHUP}) kill(game, signal);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    EXPECT_TRUE(hasLogin) << home.Read("party/log.txt");
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

// What the lobby keeps, without the day that has begun last.
Journal::Texts ReadLobby(const std::filesystem::path& folder) {
    Journal::Texts texts = Journal(folder / "players").Read();
    texts.erase("record/Gate.Server.DaysBegun");
    return texts;
}

TEST(Start, LeavesTheLobbyAsItIs) {
    const TempFolder home;
    const std::filesystem::path lobby = home / "party/lobby";
    {
        const Engine::Application application;
        Quen::HomeServer server({.Folder = lobby});
        server.GiveRole("ann");
        server.Server().WithPlayers([](Gate::Server::Players& players) {
            Furnish(*players.All().front(), Gate::Server::Household::Full);
        });
    }
    const Journal::Texts written = ReadLobby(lobby);
    ASSERT_GT(written.size(), 100u);
    int start = 0;
    for (const End end : {End::WindowClosed, End::Terminated}) {
        ++start;
        EXPECT_EQ(PlayUntilLogin(home, end), 0);
        const Journal::Texts kept = ReadLobby(lobby);
        EXPECT_EQ(kept.size(), written.size());
        for (const auto& [name, text] : written) {
            const auto same = kept.find(name);
            ASSERT_NE(same, kept.end()) << name << " is gone after start " << start;
            // From where they differ.
            const auto [was, is] = std::ranges::mismatch(text, same->second);
            ASSERT_EQ(std::string(is, same->second.end()), std::string(was, text.end()))
                << name << " after start " << start;
        }
    }
}

// Both here and where the update would download them again.
TEST(Start, MendsAnUpdateThatWasCutShort) {
    const TempFolder home;
    ASSERT_EQ(PlayUntilLogin(home, End::WindowClosed), 0);
    for (const char* const folder : {"party/phone/mpq/android", "party/cache/server/update/dev/mpq/android"})
        for (const auto& file : std::filesystem::directory_iterator(home / folder))
            std::filesystem::resize_file(file, file.file_size() / 2);
    EXPECT_EQ(PlayUntilLogin(home, End::Terminated), 0);
}

}  // namespace
