#include <sstream>

#include "simulation/headless/ScriptedView.h"
#include "simulation/model/assets/Map.h"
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

// The builds of ./check compute matches with both maps. So an obstacle is tested as soon as it stands on the
// fairground.
TEST(Everything, HasEveryComponentThatTheFairgroundLacks) {
    const Lockstep::AssetDatabase courses = LoadBattleData("data/battle");
    const auto& fairground =
        dynamic_cast<const Lockstep::MapAsset&>(*FindBattleAsset(courses, "Map/Obstacles/Fairground"));
    std::map<std::string, std::size_t> counts;
    for (const Lockstep::MapAsset* const map : {&fairground, &MapOf("Map/Everything/Everything")})
        for (const auto& entity : map->Entities)
            VisitFields(dynamic_cast<const FlatEntityPrototypeContainer&>(*entity),
                        [&](const char* name, const auto& list) { counts[name] += list.size(); });
    for (const auto& [name, count] : counts) EXPECT_GT(count, 0u) << name;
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

// The lines that are the same for all clients, without events about the player of one client.
std::string SharedLines(const Client& client) {
    std::istringstream lines(client.Lines.str());
    std::string shared;
    for (std::string line; std::getline(lines, line);)
        if (line.find("TaskEvent") == std::string::npos && line.find("SpeechEvent") == std::string::npos)
            shared += line + '\n';
    return shared;
}

// Three rounds on two maps. One client loses its connection and comes back, and one joins as a spectator in
// the middle of the match.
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
        if (i == 300) clients[3]->View.Runs.ShutdownAll();
        if (i == 330) clients[3]->Connect(relay);
        if (i == 350) clients[8]->Connect(relay, Lockstep::RunMode::Spectating);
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

// Half of the obstacles lack what they need, or lose it during the match. Each of them must only stop itself
// and log one line.
TEST(FaultyMap, HurtsNobodyElse) {
    const std::string faulty[] = {"MoverWithoutLegs",     "MoverWithoutTime",     "TurnerWithoutSteps",
                                  "TurnerWithoutTime",    "OrbiterWithoutCentre", "WingWithoutPost",
                                  "SeesawWithoutPlace",   "PendulumWithoutPlace", "PadWithoutPlace",
                                  "ParentWithoutChild",   "CannonWithoutBall",    "CannonWithoutInterval",
                                  "BouldersWithoutStone", "BouldersWithoutWay",   "BasketWithoutKind",
                                  "GateWithoutOneDoor",   "GateWithoutDoors",     "BoardsWithoutBoards",
                                  "FruitsWithoutCells",   "RefereeWithoutBalls",  "PipeWithoutWay"};
    const auto& map = dynamic_cast<const Map&>(MapOf("Map/Faulty/Faulty"));
    const InputScript script("", "1 0 0 1\n");
    std::ostringstream written;
    ScriptedView view(Data(), {{map.Guid}}, script, written);
    view.Runs.Start("battle", view.Parameters());
    const auto places = [&] {
        std::map<std::string, Lockstep::Transform3D> result;
        const Frame& frame = *view.VerifiedFrame();
        for (const auto [entity, link] : frame.Walk<Lockstep::MapEntityLink>())
            if (const auto* const place = frame.TryGet<Lockstep::Transform3D>(entity))
                result[map.Names.at(static_cast<std::size_t>(link->MapEntity))] = *place;
        return result;
    };
    view.Runs.Update(Tick);
    auto before = places();
    for (int tick = 0; tick < 400; ++tick) view.Runs.Update(Tick);
    auto after = places();
    for (const char* const healthy : {"Ferry", "Turner", "Follower", "Orbiter", "Child"})
        EXPECT_NE(before.at(healthy), after.at(healthy)) << healthy;
    const Frame& frame = *view.VerifiedFrame();
    EXPECT_GT(frame.Count<ItemIceBall>(), 2) << "the cannon and the boulders";
    EXPECT_FALSE(after.contains("Door")) << "somebody came to it";
    EXPECT_EQ(frame.Global().State, EGameplayState::InProgress);

    std::vector<std::string> errors;
    std::istringstream lines(written.str());
    for (std::string line; std::getline(lines, line);)
        // A follower without a target is meant to log its line again and again.
        if (line.find(" Error: ") != std::string::npos && !line.ends_with("没有Target"))
            errors.push_back(line);
    EXPECT_LT(errors.size(), std::size(faulty) + 5) << "they do not come again and again";
    for (const std::string& name : faulty) {
        EXPECT_GT(
            std::erase_if(errors,
                          [&](const std::string& line) { return line.find('"' + name + '"') < line.size(); }),
            0u)
            << name;
        EXPECT_EQ(before[name], after[name]) << name;
    }
    EXPECT_EQ(errors.size(), 2u) << "two baskets are empty when they are due";
}

}  // namespace
}  // namespace Simulation
