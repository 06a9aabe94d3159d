#pragma once

#include <filesystem>
#include <stdexcept>

namespace Quen {

// The folder with everything that belongs to the player of this machine: the account and its secrets,
// preferences, the lobby with all its players, and what the game writes while it runs. It is where desktops
// keep the data of programs, so it outlives the game's own folder. A user with another home is another
// player:
//
//     PlayerFolder::ActAsItsOwner();
//     const PlayerFolder player;
//     Application application({.persistentData = player.Phone(), .keys = player.Path(), …});
class PlayerFolder {
public:
    // The folder cannot be used. The game does not start then, since the player would get a new account each
    // time.
    class ClosedException : public std::runtime_error {
    public:
        ClosedException(const std::filesystem::path& place, int error);
        const std::filesystem::path Place;  // the path that cannot be read or written
        const bool IsDiskFull;
    };

    // "party" in $XDG_DATA_HOME, or else in ~/.local/share.
    static std::filesystem::path Find();
    // If root runs the program in the home of another user, as with `sudo -E`, the process becomes that user.
    // Otherwise files of root would lock that user out later. Call it before there are threads.
    static void ActAsItsOwner();

    // Creates the folder if it is missing. Raises ClosedException unless everything in it can be read and
    // written.
    explicit PlayerFolder(std::filesystem::path folder = Find());

    const std::filesystem::path& Path() const { return folder_; }
    // The files that a phone would keep.
    std::filesystem::path Phone() const { return folder_ / "phone"; }
    std::filesystem::path Lobby() const { return folder_ / "lobby"; }
    // May be deleted at any time: the next start creates it again.
    std::filesystem::path Cache() const { return folder_ / "cache"; }

    // Moves the player of an earlier version here from the folder `former`, and deletes that. Does nothing
    // when there is a player here already, or when the key here does not open the secrets there, which then
    // belong to somebody else. Raises FileInUseException while a game runs there.
    void TakeOver(const std::filesystem::path& former) const;

private:
    const std::filesystem::path folder_;
};

}  // namespace Quen
