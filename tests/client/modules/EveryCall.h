#pragma once

#include <functional>
#include <ostream>
#include <string>
#include <utility>
#include <vector>

#include "tests/client/modules/LobbyFixture.h"

namespace Kavra::Client {

// An operation of a module that asks the server. The test of each module lists all of its own, and they have
// to end whatever happens to the answer:
//
//     INSTANTIATE_TEST_SUITE_P(Chat, EveryCallThreads, testing::Values(Calls{
//         {"Say", [](KavraClient& client) { return client.ChatModule->Say("Hop!"); }},
//     }))
struct Call {
    struct Ends {
        int All = 0;
        int Failed = 0;
    };

    template <class Start>
    Call(std::string name, Start start)
        : Name(std::move(name)), Begin([start](KavraClient& client, Ends& ends) {
              start(client).OnComplete([&ends](const auto& task) {
                  ++ends.All;
                  if (task.Exception() != nullptr) ++ends.Failed;
              });
          }) {}

    std::string Name;
    std::function<void(KavraClient& client, Ends& ends)> Begin;
};
struct Calls : std::vector<Call> {
    using vector::vector;
    // How googletest prints the table.
    friend void PrintTo(const Calls& calls, std::ostream* out) { *out << calls.size() << " calls"; }
};

class EveryCallThreads : public LobbyFixture, public testing::WithParamInterface<Calls> {
public:
    // A role that is not in the game, for calls that need one.
    static inline Varnis::Text SomebodyElse;
};

}  // namespace Kavra::Client
