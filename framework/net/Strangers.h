#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>

namespace Varnis::Net {

// The clients of a server that have not been let in yet. They must never take all file handles of
// the process, so one has to go for each that comes when there are too many:
//
//     Strangers<Guest> strangers(500);
//     if (Guest* const oldest = strangers.Add(guest, NetworkOf(address))) oldest->Close();
//     strangers.Remove(guest);  // as soon as he leaves or is let in
//
// It is the oldest of the network from which most of them come, so that a crowd pushes out nobody but itself.
// Of networks that are equal, it is the one whose oldest client came first. No call takes noticeably longer
// when there are more of them.
template <class Client>
class Strangers {
public:
    explicit Strangers(std::size_t most) : most_(most) {}

    // Returns the client that has to go, which is not among them any more. Null if there was room.
    Client* Add(Client& client, const std::string& network) {
        places_[&client] = {network, ++last_};
        Change(network, [&](Clients& neighbours) { neighbours.emplace(last_, &client); });
        if (places_.size() <= most_) return nullptr;
        Client* const oldest = crowds_.rbegin()->second->begin()->second;
        Remove(*oldest);
        return oldest;
    }

    // Does nothing when the client is not among them.
    void Remove(const Client& client) {
        const auto place = places_.extract(&client);
        if (!place) return;
        const auto& [network, number] = place.mapped();
        Change(network, [&](Clients& neighbours) { neighbours.erase(number); });
    }

private:
    // Clients are numbered as they come, so the first one is the oldest.
    using Clients = std::map<std::int64_t, Client*>;
    struct Place {
        std::string Network;
        std::int64_t Number;
    };

    template <class Action>
    void Change(const std::string& network, Action action) {
        Clients& neighbours = networks_[network];
        if (!neighbours.empty()) crowds_.erase(RankOf(neighbours));
        action(neighbours);
        if (neighbours.empty())
            networks_.erase(network);
        else
            crowds_.emplace(RankOf(neighbours), &neighbours);
    }
    static std::pair<std::size_t, std::int64_t> RankOf(const Clients& neighbours) {
        return {neighbours.size(), -neighbours.begin()->first};
    }

    const std::size_t most_;
    std::int64_t last_ = 0;
    std::unordered_map<const Client*, Place> places_;
    std::unordered_map<std::string, Clients> networks_;
    std::map<std::pair<std::size_t, std::int64_t>, const Clients*> crowds_;  // by rank, the largest last
};

}  // namespace Varnis::Net
