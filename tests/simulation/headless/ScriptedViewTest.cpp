#include <sstream>

#include "simulation/headless/ScriptedView.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/model/text/BattleData.h"
#include "tests/platform/lockstep/SlowTransport.h"

namespace Simulation {
namespace {

constexpr auto Tick = Lockstep::TickLength(30);

const Lockstep::AssetDatabase& Data() {
    static const Lockstep::AssetDatabase& assets =
        *new Lockstep::AssetDatabase(LoadBattleData("tests/simulation/headless/battle"));
    return assets;
}

const Lockstep::MapAsset& MapOf(const char* name) {
    return dynamic_cast<const Lockstep::MapAsset&>(*FindBattleAsset(Data(), name));
}

// The builds of ./check compute matches with this map.
TEST(Everything, HasEveryComponent) {
    const auto& entity =
        dynamic_cast<const FlatEntityPrototypeContainer&>(*MapOf("Map/Everything/Everything").Entities[0]);
    VisitFields(entity, [](const char* name, const auto& list) { EXPECT_EQ(list.size(), 1u) << name; });
}

struct Client {
    Client(std::string name, const InputScript& script)
        : Name(std::move(name)),
          View(Data(), {{MapOf("Map/Bare/Bare").Guid}, {MapOf("Map/Everything/Everything").Guid}}, script,
               Lines) {
        View.Rules.WaitingTime = View.Rules.StartTime = 0;
        View.Rules.MaxTime = 1;
    }
    void Connect(Lockstep::Relay& relay, Lockstep::RunMode mode = Lockstep::RunMode::Multiplayer) {
        Lockstep::StartParameters parameters = View.Parameters();
        parameters.GameMode = mode;
        parameters.LocalPlayerCount = 1;
        parameters.NetworkClient = std::make_shared<Lockstep::Testing::SlowTransport>(
            relay.Connect(), static_cast<unsigned>(Name.back()));
        View.Runs.Start(Name, std::move(parameters));
    }

    const std::string Name;
    std::ostringstream Lines;
    ScriptedView View;
};

// What everybody sees: some events are about the player of one client.
std::string SharedLines(const Client& client) {
    std::istringstream lines(client.Lines.str());
    std::string shared;
    for (std::string line; std::getline(lines, line);)
        if (line.find("TaskEvent") == std::string::npos && line.find("SpeechEvent") == std::string::npos)
            shared += line + '\n';
    return shared;
}

// Three rounds on two maps. One client drops out and comes back, one looks on from the middle of the match.
TEST(ScriptedView, EightClientsPlayOneMatch) {
    std::string text;
    for (int tick = 1; tick < 400; tick += 3) {
        const std::string player = std::to_string(tick % 8);
        text += std::to_string(tick) + " " + player + " 0." + player + " 1" + (tick % 2 ? " Jump\n" : "\n");
    }
    const InputScript script("", text);
    Lockstep::Relay relay;
    std::vector<std::unique_ptr<Client>> clients;
    for (char name = 'a'; name < 'j'; ++name)
        clients.push_back(std::make_unique<Client>(std::string(1, name), script));
    for (int i = 0; i < 8; ++i) clients[i]->Connect(relay);

    std::map<int, std::uint64_t> checksums;
    int compared = 0;
    std::set<int> rounds;
    for (int i = 0; i < 620; ++i) {
        if (i == 150) clients[3]->View.Runs.ShutdownAll();
        if (i == 180) clients[3]->Connect(relay);
        if (i == 200) clients[8]->Connect(relay, Lockstep::RunMode::Spectating);
        relay.Update(Tick);
        for (const auto& client : clients) {
            client->View.Runs.Update(Tick);
            const Frame* const frame = client->View.VerifiedFrame();
            if (!frame) continue;
            const auto [known, isNew] = checksums.emplace(frame->Number(), frame->Checksum());
            ASSERT_EQ(known->second, frame->Checksum()) << client->Name << " in tick " << frame->Number();
            compared += !isNew;
            if (frame->Global().State != EGameplayState::None)
                rounds.insert(frame->RuntimeConfig().RoundCount);
        }
    }
    EXPECT_EQ(rounds, (std::set{0, 1, 2, 3}));
    EXPECT_GT(compared, 1000);
    EXPECT_EQ(clients[0]->View.VerifiedFrame()->Count<Role>(), 8)
        << "one player missed a round, and one character belongs to the map";
    std::string lines = SharedLines(*clients[0]), others = SharedLines(*clients[7]);
    EXPECT_NE(lines.find(" EventPlayerSuccess UUID: 5 "), std::string::npos);
    EXPECT_EQ(lines.find("Warning"), std::string::npos) << lines;
    lines.resize(std::min(lines.size(), others.size()));
    EXPECT_TRUE(others.starts_with(lines)) << "one may be some ticks ahead";
}

}  // namespace
}  // namespace Simulation
