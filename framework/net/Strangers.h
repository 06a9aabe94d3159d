#pragma once

#include <cstddef>
#include <list>
#include <string>
#include <unordered_map>

namespace Varnis::Net {

// The clients of a server that have not been let in yet. They must never take all file handles of
// the process, so one has to go for each that comes when there are too many:
//
//     Strangers<Guest> strangers(500);
//     if (Guest* const oldest = strangers.Add(guest, NetworkOf(address))) oldest->Close();
//     strangers.Remove(guest);  // as soon as he leaves or is let in
//
// It is the oldest of all. If more than half of them come from one network, it is the oldest from there, so
// that a crowd pushes out nobody but itself. No call takes longer when there are more of them.
template <class Client>
class Strangers {
public:
    explicit Strangers(std::size_t most) : most_(most) {}

    // Returns the client that has to go, which is not among them any more. Null if there was room.
    Client* Add(Client& client, const std::string& network) {
        Clients& neighbours = networks_[network];
        places_[&client] = {network, all_.insert(all_.end(), &client),
                            neighbours.insert(neighbours.end(), &client)};
        if (2 * neighbours.size() > most_) crowd_ = network;
        if (all_.size() <= most_) return nullptr;
        const auto crowd = networks_.find(crowd_);
        const bool isMost = crowd != networks_.end() && 2 * crowd->second.size() > all_.size();
        Client* const oldest = isMost ? crowd->second.front() : all_.front();
        Remove(*oldest);
        return oldest;
    }

    // Does nothing when the client is not among them.
    void Remove(const Client& client) {
        const auto place = places_.find(&client);
        if (place == places_.end()) return;
        const auto neighbours = networks_.find(place->second.Network);
        neighbours->second.erase(place->second.AmongNeighbours);
        if (neighbours->second.empty()) networks_.erase(neighbours);
        all_.erase(place->second.AmongAll);
        places_.erase(place);
    }

private:
    using Clients = std::list<Client*>;  // the oldest first
    struct Place {
        std::string Network;
        typename Clients::iterator AmongAll;
        typename Clients::iterator AmongNeighbours;
    };

    const std::size_t most_;
    Clients all_;
    std::unordered_map<std::string, Clients> networks_;
    std::unordered_map<const Client*, Place> places_;
    // The last network that grew beyond half of `most_`. No other one can have more than half of all.
    std::string crowd_;
};

}  // namespace Varnis::Net
