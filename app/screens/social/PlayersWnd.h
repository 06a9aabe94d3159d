#pragma once

#include <set>
#include <string>

#include "app/ui/UIBaseWnd.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Quen {

// Base of windows with lists of players, who can be liked and asked to be friends. A tap shows as done at
// once, and is taken back when the server refuses.
class PlayersWnd : public UIBaseWnd {
protected:
    PlayersWnd();

    // Fills all lists again with the same players, after their marks have changed.
    virtual void ShowRows() = 0;

    // Whether the player has liked this one today.
    bool IsLiked(const std::string& id) const { return liked_.contains(id); }
    // False for the player, for friends, and for players who have just been asked.
    bool CanBeAsked(const std::string& id) const;

    // True when the server has counted the like.
    Varnis::Task<bool> Like(std::string id);
    // Asks the player to be a friend, and tells the result in a message.
    Varnis::Task<> Befriend(std::string id);
    // Asks whom the player has liked. Returns the player's own likes, or null when the server gives no
    // answer.
    Varnis::Task<Varnis::Ref<Kavra::Data::Info::QuenRankInfo>> LearnLikes();

private:
    using Marks = std::set<std::string>;

    Varnis::Task<std::int32_t> Do(Marks& done, std::string id, Varnis::Task<std::int32_t> request);

    Marks liked_;
    Marks asked_;
};

}  // namespace Quen
