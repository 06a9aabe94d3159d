#include "tests/client/modules/EveryCall.h"
#include "tests/framework/net/wire/ManualClock.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

// Each call ends once, and the next one works.
TEST_P(EveryCallThreads, EndsWhateverHappens) {
    SomebodyElse = Join("bea").CharacterModule->GetRoleId();
    clients_.back()->Dispose();
    clients_.clear();
    Ref<KavraClient> client;
    const auto answer = [&](LobbyServer::Rules rules) {
        server_.Change([&](LobbyServer::Rules& changed) { changed = rules; });
    };
    const LobbyServer::Rules silence{.Faults = {.NoAnswers = true}};
    for (const Call& call : GetParam()) {
        SCOPED_TRACE(call.Name);
        if (client == nullptr) {
            Join("ann");
            client = clients_.back();
        }
        const auto ends = [&](const char* when, int calls, auto happens) {
            Call::Ends ends;
            for (int i = 0; i < calls; ++i) call.Begin(*client, ends);
            happens();
            int framesLater = 0;
            Until([&] { return ends.All >= calls && ++framesLater > 3; });
            EXPECT_EQ(ends.All, calls) << when;
            return ends.Failed;
        };
        const auto nextOneWorks = [&] {
            answer({});
            if (!client->GameSession().IsConnected()) Enter(*client, "ann");
            EXPECT_EQ(ends("the next one", 1, [] {}), 0);
        };
        EXPECT_EQ(ends("two at once", 2, [] {}), 0);
        answer({.GameCode = 555});
        ends("a refusal", 1, [] {});
        answer({.GameCode = 201});
        ends("a success without what was asked for", 1, [] {});
        nextOneWorks();
        answer(silence);
        EXPECT_EQ(ends("a lost connection", 1, [&] { server_.Cut(); }), 1);
        nextOneWorks();
        answer(silence);
        {
            ManualClock clock;
            EXPECT_EQ(ends("no answer in time", 1, [&] { clock.Advance(client->ConnectTimeOut + 5'000); }),
                      1);
        }
        nextOneWorks();
        answer(silence);
        EXPECT_EQ(ends("a client that is gone", 1,
                       [&] {
                           client->Dispose();
                           std::erase(clients_, client);
                           client = nullptr;
                       }),
                  1);
        answer({});
    }
}

}  // namespace
}  // namespace Kavra::Client
