#pragma once

#include <chrono>
#include <map>
#include <string>

namespace Gate::Server {

// Counts wrong passwords for one account. After ten of them a network has to wait, and longer after each
// further one. Players who come from other networks are not affected.
class Guesses {
public:
    using Clock = std::chrono::steady_clock;

    bool MustWait(const std::string& network, Clock::time_point now = Clock::now()) const;
    void CountWrong(const std::string& network, Clock::time_point now = Clock::now());
    void Forget(const std::string& network) { tries_.erase(network); }

private:
    struct Tries {
        int Count = 0;
        Clock::time_point FreeAt;
    };

    std::map<std::string, Tries> tries_;
};

}  // namespace Gate::Server
