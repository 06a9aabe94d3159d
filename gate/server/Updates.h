#pragma once

#include <functional>
#include <map>

#include "gate/server/Budget.h"
#include "gate/server/Lobby.h"

namespace Gate::Server {

// Tells players what others change: at once, or within a second when there were too many changes of late, and
// then only once for all of them. Otherwise a few who come and go without a pause would fill the host's line.
class Updates {
public:
    Updates(Lobby& lobby, Budget atOnce) : lobby_(lobby), atOnce_(atOnce) {}

    // `tell` sends how things stand when it is called. `about` is the id of what has changed.
    void Tell(const Text& about, std::function<void()> tell);
    // Tells now what would come within a second.
    void TellLate(const Text& about);

private:
    Lobby& lobby_;
    Budget atOnce_;
    std::map<Text, std::function<void()>> late_;
};

}  // namespace Gate::Server
