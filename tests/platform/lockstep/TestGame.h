#pragma once

#include "platform/lockstep/commands/CommandBase.h"
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/frame/GameDefinition.h"
#include "platform/lockstep/stream/FrameSerializer.h"
#include "platform/lockstep/systems/BuiltInSystems.h"

// A small game that uses everything in platform/lockstep: players move runners, which remember their last
// positions.
namespace Lockstep::Testing {

struct Input {
    static constexpr int MaxCount = MaxPlayers;
    Fixed Speed;
    ButtonState Jump;
    std::int32_t Unused = 0;

    static void Serialize(Input* input, FrameSerializer& serializer) {
        serializer.Serialize(input->Speed);
        serializer.Serialize(input->Jump);
    }
};

enum class MatchState : std::int32_t { None, Running };

struct Globals {
    MatchState State;
    std::int32_t Jumps;
    AssetRef<MapAsset> Map;
    std::uint64_t Connected;
    Fixed DeltaTime;
    FixedRandom Random;
    FrameMetadata Metadata;
    Input Inputs[MaxPlayers];
    std::uint64_t Enabled[2];
};
static_assert(FrameRecord<Globals>);

struct Runner {
    std::int32_t Player;
    std::int32_t Skin;
    Fixed Position;
    ListHandle<Fixed> Trail;
    std::int32_t Unused;

    static void Serialize(Runner* runner, FrameSerializer& serializer) {
        serializer.Serialize(runner->Player);
        serializer.Serialize(runner->Skin);
        serializer.Serialize(runner->Position);
        serializer.Serialize(
            runner->Trail, +[](Fixed* point, FrameSerializer& element) { element.Serialize(*point); });
    }
    static void OnRemoved(FrameBase&, EntityRef, Runner* runner) { runner->Trail = {}; }
};

struct Crate {
    EntityRef Neighbour;
};

struct Match {
    std::int32_t Rounds;
};

class Config : public RuntimeConfigBase {
public:
    std::int32_t RoundCount = 0;
    std::int32_t Length = 10;
    std::int32_t Kept = 0;  // keeps its value of the first round

    void SerializeUserData(BitStream& stream) override {
        stream.Serialize(RoundCount);
        stream.Serialize(Length);
        stream.Serialize(Kept);
    }
    void Assign(const RuntimeConfigBase& other) override { *this = static_cast<const Config&>(other); }
    void TakeRound(const RuntimeConfigBase& next) override {
        const int kept = Kept;
        Assign(next);
        Kept = kept;
    }
    int Round() const override { return RoundCount; }
};

class Player : public RuntimePlayerBase {
public:
    std::int32_t Skin = 0;
    void SerializeUserData(BitStream& stream) override { stream.Serialize(Skin); }
};

class Note : public AssetBase {
public:
    std::int32_t Number = 0;
};

class JumpEvent : public EventBase {
public:
    static constexpr int ID = 15;
    JumpEvent() : EventBase(ID, 6) {}
    int PlayerRef = 0;

    std::int32_t GetHashCode() const override { return PlayerRef; }
};

class TeleportCommand : public CommandBase {
public:
    Fixed To;
    void Serialize(BitStream& stream) override { stream.Serialize(To); }
    void Execute(FrameBase& frame, EntityRef entity) override { frame.Get<Runner>(entity).Position += To; }
};

class Frame : public FrameBase {
public:
    Frame(const FrameContext& context, const RuntimeConfigBase& config)
        : FrameBase(context, config), Global(static_cast<Globals*>(AllocateRecord(sizeof(Globals)))) {
        ComponentRegistry::Setup([](ComponentRegistry& registry) {
            registry.Add<Runner>(&Runner::Serialize, nullptr, &Runner::OnRemoved);
            registry.Add<Crate>(nullptr, nullptr, nullptr);
            registry.Add<Match>(nullptr, nullptr, nullptr, ComponentFlags::Singleton);
        });
        Initialize({Global->Map, Global->Connected, Global->DeltaTime, Global->Random, Global->Metadata,
                    Global->Enabled});
    }

    Globals* const Global;

    bool IsBetweenRounds() const override { return Global->State == MatchState::None; }

protected:
    void ReadPlayerInput(int player, FrameSerializer& serializer) override {
        Input input;
        Input::Serialize(&input, serializer);
        Input& slot = Global->Inputs[player];
        slot.Jump.Update(Number(), input.Jump.IsDown());
        slot.Speed = input.Speed;
    }
};

inline Frame& Of(FrameBase& frame) {
    return static_cast<Frame&>(frame);
}

class RunnerPrototype : public ComponentPrototype {
public:
    explicit RunnerPrototype(std::int32_t skin) : Skin(skin) {}
    std::int32_t Skin;
    bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const override {
        Runner runner{};
        runner.Player = -1;
        runner.Skin = Skin;
        return frame.Set(entity, runner) == FrameBase::SetResult::Added;
    }
};

class CratePrototype : public ComponentPrototype {
public:
    explicit CratePrototype(std::int32_t neighbour) : Neighbour(neighbour) {}
    std::int32_t Neighbour;
    bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext& context) const override {
        return frame.Set(entity, Crate{context.Resolve(Neighbour)}) == FrameBase::SetResult::Added;
    }
};

class Components : public EntityPrototypeContainer {
public:
    template <class... T>
    explicit Components(T... prototypes) {
        (List.push_back(std::make_unique<T>(prototypes)), ...);
    }
    std::vector<std::unique_ptr<ComponentPrototype>> List;
    void Collect(std::vector<const ComponentPrototype*>& result) const override {
        for (const auto& prototype : List) result.push_back(prototype.get());
    }
};

// Creates a runner when a player's data arrives, moves the runners, and removes them at the end of the round.
class RunnerSystem : public SystemBase, public ISignalOnPlayerDataSet {
public:
    void OnInit(FrameBase& frame) override { frame.GetOrAddSingleton<Match>(); }
    void OnPlayerDataSet(FrameBase& frame, int player) override {
        if (Of(frame).Global->State == MatchState::None) {
            Of(frame).Global->State = MatchState::Running;
            frame.GetSingleton<Match>().Rounds = frame.Config().Round();
            Of(frame).Global->Jumps = 0;
        }
        Runner runner{};
        runner.Player = player;
        runner.Skin = static_cast<const Player*>(frame.PlayerData(player))->Skin;
        runner.Position = frame.Random().Next(Fixed(0), Fixed(10));
        runner.Trail = frame.Heap().AllocateList<Fixed>();
        frame.Set(frame.Create(), runner);
    }
    void Update(FrameBase& frame) override {
        Globals& globals = *Of(frame).Global;
        for (const auto [entity, runner] : frame.Walk<Runner>()) {
            if (runner->Player < 0) continue;
            if (CommandBase* const command = frame.PlayerCommand(runner->Player))
                command->Execute(frame, entity);
            const Input& input = globals.Inputs[runner->Player];
            runner->Position += input.Speed * frame.DeltaTime() + frame.Random().Next(Fixed(0), Fixed(1));
            const FrameList<Fixed> trail = frame.Heap().Resolve(runner->Trail);
            trail.Add(runner->Position);
            if (trail.Count() > 50) trail.RemoveAt(0);
            if (input.Jump.WasPressed()) {
                ++globals.Jumps;
                frame.RaiseEvent<JumpEvent>()->PlayerRef = runner->Player;
            }
        }
        if (globals.State == MatchState::Running && --Left(frame) <= 0) {
            for (const auto [entity, runner] : frame.Walk<Runner>()) {
                frame.Heap().Free(runner->Trail);
                frame.Destroy(entity);
            }
            globals.State = MatchState::None;
        }
    }

private:
    static std::int32_t& Left(FrameBase& frame) { return static_cast<Config&>(frame.Config()).Length; }
};

class Definition : public GameDefinition {
public:
    std::uint64_t Schema() const override { return 1; }
    std::unique_ptr<RuntimeConfigBase> CreateConfig() const override { return std::make_unique<Config>(); }
    std::string DifferenceOf(const RuntimeConfigBase& one, const RuntimeConfigBase& other) const override {
        const int own = static_cast<const Config&>(one).Length,
                  theirs = static_cast<const Config&>(other).Length;
        return own == theirs ? "" : "Length: " + std::to_string(own) + " | " + std::to_string(theirs);
    }
    std::unique_ptr<RuntimePlayerBase> CreatePlayer() const override { return std::make_unique<Player>(); }
    SystemList CreateSystems(const RuntimeConfigBase&, const SimulationConfig&) const override {
        std::vector<std::unique_ptr<SystemBase>> systems;
        systems.push_back(std::make_unique<EntityPrototypeSystem>());
        systems.push_back(std::make_unique<PlayerConnectedSystem>());
        systems.push_back(std::make_unique<RunnerSystem>());
        return SystemList(std::move(systems));
    }
    std::unique_ptr<FrameBase> CreateFrame(const FrameContext& context,
                                           const RuntimeConfigBase& config) const override {
        return std::make_unique<Frame>(context, config);
    }
    int InputSize() const override { return 9; }
    void OnChecksumsDiffer(const FrameBase&, int, std::string_view) const override { ++Differences; }
    mutable int Differences = 0;
    void AddCommands(CommandFactory& commands) const override { commands.Add<TeleportCommand>(); }
    void SerializeAsset(BitStream& stream, std::shared_ptr<AssetBase>& asset) const override {
        if (stream.IsReading()) asset = std::make_shared<Note>();
        stream.Serialize(dynamic_cast<Note&>(*asset).Number);
    }
};

// A single frame, without a game that runs it.
struct FrameFixture {
    explicit FrameFixture(SystemList list = {}, int capacity = 64) : Systems(std::move(list)) {
        Simulation.EntityCapacity = capacity;
        Start.Seed = 5;
        Make();
    }
    void Make() {
        Made = std::make_unique<Frame>(
            FrameContext{Game, Systems, Assets, Simulation, Dynamic, 30, Log, Events, nullptr}, Start);
    }
    Frame& operator*() const { return *Made; }
    Frame* operator->() const { return Made.get(); }

    std::vector<std::string> Lines;
    LogSink Log = [this](LogLevel, std::string_view line) { Lines.emplace_back(line); };
    Definition Game;
    SystemList Systems;
    AssetDatabase Assets;
    std::shared_ptr<AssetDatabase> Dynamic = std::make_shared<AssetDatabase>(DatabaseKind::Dynamic);
    SimulationConfig Simulation;
    Config Start;
    EventPool Events;
    std::unique_ptr<Frame> Made;
};

}  // namespace Lockstep::Testing
