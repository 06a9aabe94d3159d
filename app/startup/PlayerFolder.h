#pragma once

#include <filesystem>
#include <stdexcept>

namespace Quen {

// Where everything lies that belongs to who plays on this machine: his account and its secrets, what he
// prefers, his lobby with all who play there, and what the game writes meanwhile. Desktops keep the data of
// programs there, so it outlives the game's own folder, and whoever has another home is another player:
//
//     PlayerFolder::ActAsItsOwner();
//     const PlayerFolder player;
//     Application application({.persistentData = player.Phone(), .keys = player.Path(), …});
class PlayerFolder {
public:
    // He would be somebody new each time, so nobody plays then.
    class ClosedException : public std::runtime_error {
    public:
        ClosedException(const std::filesystem::path& place, int error);
        const std::filesystem::path Place;  // that cannot be read and written
        const bool IsDiskFull;
    };

    // "party" in $XDG_DATA_HOME, or else in ~/.local/share.
    static std::filesystem::path Find();
    // Root in somebody's home, as by `sudo -E`, is whose home it is: files of root would lock him out later.
    // Before there are threads.
    static void ActAsItsOwner();

    // Makes it. ClosedException unless all in it can be read and written.
    explicit PlayerFolder(std::filesystem::path folder = Find());

    const std::filesystem::path& Path() const { return folder_; }
    // What a phone would keep.
    std::filesystem::path Phone() const { return folder_ / "phone"; }
    std::filesystem::path Lobby() const { return folder_ / "lobby"; }
    // Can go at any time: the next start makes it anew.
    std::filesystem::path Cache() const { return folder_ / "cache"; }

    // The player whom a former version kept in this folder comes here, and the folder goes. Only his own key
    // opens his secrets, so he stays for the right one when somebody else starts the game first. Nothing when
    // there is a player here already. FileInUseException while he plays.
    void TakeOver(const std::filesystem::path& former) const;

private:
    const std::filesystem::path folder_;
};

}  // namespace Quen
