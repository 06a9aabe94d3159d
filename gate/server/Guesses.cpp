#include "gate/server/Guesses.h"

#include <algorithm>

namespace Gate::Server {

namespace {

constexpr int kFree = 10;
constexpr std::chrono::seconds kLongestWait = std::chrono::hours(1);
// For one account. The network whose wait ended first makes room for the next.
constexpr std::size_t kMostNetworks = 50;

}  // namespace

bool Guesses::MustWait(const std::string& network, Clock::time_point now) const {
    const auto found = tries_.find(network);
    return found != tries_.end() && now < found->second.FreeAt;
}

void Guesses::CountWrong(const std::string& network, Clock::time_point now) {
    std::erase_if(tries_, [&](const auto& entry) { return entry.second.FreeAt + kLongestWait < now; });
    if (!tries_.contains(network) && tries_.size() == kMostNetworks)
        tries_.erase(
            std::ranges::min_element(tries_, {}, [](const auto& entry) { return entry.second.FreeAt; }));
    Tries& tries = tries_[network];
    ++tries.Count;
    const int doublings = std::min(tries.Count - kFree, 12);
    tries.FreeAt = now + (doublings < 0 ? std::chrono::seconds(0)
                                        : std::min(kLongestWait, std::chrono::seconds(1 << doublings)));
}

}  // namespace Gate::Server
