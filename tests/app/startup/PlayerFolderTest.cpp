/*
 * Checks how PlayerFolder brings the player of a former version into a new home folder. The
 * fixture lays out a former folder with preferences, chats, archives, lobby and log, and puts the
 * key to its secrets into the new home. The tests call TakeOver after a half-finished try, from a
 * home without that key, during play and when a new player already exists. Last comes a place
 * where no folder can be made.
 */
#include <gtest/gtest.h>
#include <optional>

#include "app/startup/PlayerFolder.h"
#include "framework/core/stream/FileStream.h"
#include "platform/engine/Log.h"
#include "platform/engine/Secrets.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

// A machine on which a former version of the game was played.
class PlayerFolderTest : public testing::Test {
protected:
    PlayerFolderTest() {
        // The secrets lie in the former phone folder, but their key lies in home_. The folder of
        // root in the second test has no such key.
        Engine::Secrets({former_ / "phone/secrets", home_ / "secrets.key"}, log_).Set("token", "of Ann");
        folder_.Write("former/phone/preferences.txt", "lang\ttext\ten\n");
        folder_.Write("former/phone/chat/a", "Hop!");
        folder_.Write("former/phone/mpq/android/data-001.mpq", "large");
        folder_.Write("former/lobby/players", "Ann");
        folder_.Write("former/log.txt", "");
    }

    // Opens the secrets anew from the player's own two files, so the token comes from disk.
    std::string TokenIn(const PlayerFolder& player) {
        return Engine::Secrets({player.Phone() / "secrets", player.Path() / "secrets.key"}, log_)
            .Get("token");
    }

    const TempFolder folder_;
    const std::filesystem::path former_ = folder_ / "former";
    const std::filesystem::path home_ = folder_ / "home/party";
    Engine::Log log_{nullptr, nullptr};
};

TEST_F(PlayerFolderTest, TakesOverWhoPlayedAFormerVersion) {
    const PlayerFolder player(home_);
    // A power cut has ended the first try half-way.
    folder_.Write("home/party/lobby/players", "half");
    // There is a phone.new but no phone yet, so the takeover must run again and replace both
    // halves.
    folder_.Write("home/party/phone.new/preferences.txt", "half");
    player.TakeOver(former_);
    EXPECT_EQ(TokenIn(player), "of Ann");
    EXPECT_EQ(folder_.Read("home/party/phone/preferences.txt"), "lang\ttext\ten\n");
    EXPECT_EQ(folder_.Read("home/party/phone/chat/a"), "Hop!");
    EXPECT_EQ(folder_.Read("home/party/lobby/players"), "Ann");
    // The former folder is gone after a complete takeover.
    EXPECT_EQ(folder_.Names(), "/home");
    // Octal 0600 lets only the owner read and write, and 0700 below keeps others out of the home.
    EXPECT_EQ(std::filesystem::status(player.Lobby() / "players").permissions(),
              static_cast<std::filesystem::perms>(0600));
    EXPECT_EQ(std::filesystem::status(home_).permissions(), static_cast<std::filesystem::perms>(0700));
}

TEST_F(PlayerFolderTest, LeavesTheFormerPlayerToWhoseHeIs) {
    // Root has another home, so the former player is not root's.
    const PlayerFolder root(folder_ / "root/party");
    // Does not throw: a player who belongs to somebody else is quietly left alone.
    root.TakeOver(former_);
    EXPECT_EQ(root.Path().filename(), "party");
    EXPECT_FALSE(std::filesystem::exists(root.Phone()));

    const PlayerFolder player(home_);
    {
        // An open log means that the former game is still running. The stream closes at the end of
        // the block, so the next call is not refused for this reason.
        const Varnis::IO::FileStream plays(former_ / "log.txt", Varnis::IO::FileMode::Write);
        EXPECT_THROW(player.TakeOver(former_), Varnis::IO::FileInUseException);
    }
    // A player of the new version is there already, and keeps what has changed since.
    folder_.Write("home/party/phone/preferences.txt", "new");
    player.TakeOver(former_);
    EXPECT_EQ(folder_.Read("home/party/phone/preferences.txt"), "new");
    // Nothing was taken, so nothing was removed from the former folder.
    EXPECT_EQ(folder_.Read("former/lobby/players"), "Ann");
}

TEST_F(PlayerFolderTest, SaysWhereNobodyCanWrite) {
    try {
        // log.txt is a file, so no folder can be made below it. This holds even for a user whom
        // permissions do not stop.
        const PlayerFolder player(former_ / "log.txt/party");
        FAIL();
    } catch (const PlayerFolder::ClosedException& error) {
        EXPECT_EQ(error.Place, former_ / "log.txt/party");
        // Tells this case from a disk without space, which the same exception can report.
        EXPECT_FALSE(error.IsDiskFull);
    }
}

}  // namespace
}  // namespace Quen
