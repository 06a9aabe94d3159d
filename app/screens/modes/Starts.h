#pragma once

#include "app/ui/UIBaseWnd.h"
#include "protocol/messages/match/MatchRooms.schema.h"

// How windows start a game of a mode. The choice is stored in the GameDataModule, where later windows read it
// to show the game and to find the way back.
namespace Quen {

// A window from which the player looks for a match alone. When it closes before the server has answered,
// there is no search.
class StartWnd : public UIBaseWnd {
protected:
    // The same for who goes back within the window.
    void GiveUpSearch() noexcept { search_.End(); }
    // As Here, but also ends when the search is given up. For what has to be asked before it.
    template <class T>
    HereWait<T> InSearch(Varnis::Task<T> task) {
        return Here(search_.Wait(std::move(task)));
    }
    // True when the search has begun; then open UITag::Match.
    Varnis::Task<bool> LookForMatch(Kavra::Data::Info::GameMode mode);
    // The same in a cup, when its fee has been paid. `teamTemplate` is a row of the design table "Team".
    Varnis::Task<bool> LookForCupMatch(std::int32_t teamTemplate);

private:
    Varnis::Task<bool> LookForMatch(Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate);

    Varnis::Stay search_;
};

// Opens a new room, to which the player can invite friends.
void OpenRoomFor(Kavra::Data::Info::GameMode mode);
// Enters the room of another player, and closes all other windows. If the player may not enter rooms yet, a
// message tells so, and nothing else happens.
void EnterRoom(const Varnis::Text& teamId, Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate);

}  // namespace Quen
