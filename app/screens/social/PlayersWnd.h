#pragma once

#include <set>
#include <string>

#include "app/ui/UIBaseWnd.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Quen {

// A window with lists of players. One can like them and ask them to be friends, which shows as done at once
// and takes no second tap; what does not work out is taken back.
class PlayersWnd : public UIBaseWnd {
protected:
    // Its lists, with the same players as they are now.
    virtual void ShowRows() = 0;

    // Since the day began.
    bool IsLiked(const std::string& id) const { return liked_.contains(id); }
    // Nobody who is a friend, or has been asked here.
    bool CanBeAsked(const std::string& id) const;

    // True when it counts.
    Varnis::Task<bool> Like(std::string id);
    // Asks him, and says what has come of it.
    Varnis::Task<> Befriend(std::string id);
    // Whom she has liked. Gives the likes that she has herself, or null when the server does not tell.
    Varnis::Task<Varnis::Ref<Kavra::Data::Info::QuenRankInfo>> LearnLikes();

private:
    using Marks = std::set<std::string>;

    Varnis::Task<std::int32_t> Do(Marks& done, std::string id, Varnis::Task<std::int32_t> request);

    Marks liked_;
    Marks asked_;
};

}  // namespace Quen
