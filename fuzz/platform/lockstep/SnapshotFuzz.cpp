// Changes single bytes of a valid snapshot. Whatever a frame accepts of it must be harmless.

#include "fuzz/platform/lockstep/ChangedBytes.h"
#include "platform/lockstep/frame/GameDefinition.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/systems/BuiltInSystems.h"

namespace Lockstep {
namespace {

struct Globals {
    AssetRef<MapAsset> Map;
    std::uint64_t Connected;
    Fixed DeltaTime;
    FixedRandom Random;
    FrameMetadata Metadata;
    std::uint64_t Enabled;
};

struct Item {
    ListHandle<std::int32_t> List;
    DictionaryHandle<std::int32_t, std::int64_t> Dictionary;
    EntityRef Other;
};
struct Mark {
    std::int64_t Number;
};

class Config : public RuntimeConfigBase {
public:
    std::optional<std::string> Name;
    void SerializeUserData(BitStream& stream) override { stream.Serialize(Name); }
    void Assign(const RuntimeConfigBase& other) override { *this = static_cast<const Config&>(other); }
    void TakeRound(const RuntimeConfigBase& next) override { Assign(next); }
    int Round() const override { return 0; }
};

class Player : public RuntimePlayerBase {
public:
    std::optional<std::string> Name;
    void SerializeUserData(BitStream& stream) override { stream.Serialize(Name); }
};

class Frame : public FrameBase {
public:
    Frame(const FrameContext& context, const RuntimeConfigBase& config) : FrameBase(context, config) {
        ComponentRegistry::Setup([](ComponentRegistry& registry) {
            registry.Add<Item>(nullptr, nullptr, nullptr);
            registry.Add<Mark>(nullptr, nullptr, nullptr);
        });
        Globals& globals = *static_cast<Globals*>(AllocateRecord(sizeof(Globals)));
        Initialize({globals.Map,
                    globals.Connected,
                    globals.DeltaTime,
                    globals.Random,
                    globals.Metadata,
                    {&globals.Enabled, 1}});
    }

protected:
    void ReadPlayerInput(int, FrameSerializer&) override {}
};

class Definition : public GameDefinition {
public:
    std::uint64_t Schema() const override { return 1; }
    void OnChecksumsDiffer(const FrameBase&, int, std::string_view) const override {}
    std::unique_ptr<RuntimeConfigBase> CreateConfig() const override { return std::make_unique<Config>(); }
    std::string DifferenceOf(const RuntimeConfigBase&, const RuntimeConfigBase&) const override { return {}; }
    std::unique_ptr<RuntimePlayerBase> CreatePlayer() const override { return std::make_unique<Player>(); }
    SystemList CreateSystems(const RuntimeConfigBase&, const SimulationConfig&) const override { return {}; }
    std::unique_ptr<FrameBase> CreateFrame(const FrameContext&, const RuntimeConfigBase&) const override {
        return nullptr;
    }
    int InputSize() const override { return 4; }
};

struct World {
    World() {
        std::vector<std::unique_ptr<SystemBase>> systems;
        systems.push_back(std::make_unique<PhysicsSystem3D>());
        Systems = SystemList(std::move(systems));
        Simulation.EntityCapacity = 6;
        First = Make();
        Use(*First);
        First->SetPlayerData(1, std::vector<std::uint8_t>{2, 0, 0, 0});
        Use(*First);
        First->Snapshot(Snapshot);
    }

    std::unique_ptr<Frame> Make() {
        return std::make_unique<Frame>(
            FrameContext{Game, Systems, Assets, Simulation, nullptr, 30, Log, Events, nullptr}, Start);
    }

    // Does in short what rules do with a frame.
    static void Use(Frame& frame) {
        frame.BeginTick();
        frame.SetInput(3, std::vector<std::uint8_t>(4), InputFlags::None);
        FrameHeap& heap = frame.Heap();
        int count = 0;
        for (const auto [entity, item] : frame.Walk<Item>()) {
            if (const auto list = heap.TryResolve(item->List)) list.Count() < 9 ? list.Add(1) : list.Clear();
            if (const auto found = heap.TryResolve(item->Dictionary)) found.Set(found.Count() % 9, 1);
            if (Item* const other = frame.TryGet<Item>(item->Other)) other->Other = entity;
            if (++count % 3 == 0) frame.Destroy(entity);
        }
        if (frame.EntityCount() < 5) {
            const EntityRef entity = frame.Create();
            frame.Add(entity, Mark{7});
            frame.Add(entity, Item{heap.AllocateList<std::int32_t>(),
                                   heap.AllocateDictionary<std::int32_t, std::int64_t>(2), entity});
            frame.Remove<Mark>(entity);
            Shape3D ball{};
            ball.Kind = ShapeKind3D::Sphere;
            ball.Radius = 1;
            frame.Add<Transform3D>(entity);
            frame.Add(entity, Collider3D{ball, 0, {}, {}, {}, {}});
            Body3D& body = frame.Add<Body3D>(entity);
            body.InverseMass = body.GravityScale = 1;
            body.IsActive = true;
        }
        frame.Update();
    }

    Definition Game;
    SystemList Systems;
    AssetDatabase Assets;
    SimulationConfig Simulation;
    Config Start;
    LogSink Log = [](LogLevel, std::string_view) {};
    EventPool Events;
    std::unique_ptr<Frame> First;
    std::vector<std::uint8_t> Snapshot;
};

}  // namespace
}  // namespace Lockstep

void Try(std::string_view changes) {
    static Lockstep::World& world = *new Lockstep::World();
    static Lockstep::Frame& frame = *world.Make().release();
    std::vector<std::uint8_t> snapshot = Lockstep::ChangedBytes(world.Snapshot, changes);
    try {
        frame.Load(snapshot);
        for (int i = 0; i < 4; ++i) Lockstep::World::Use(frame);
        frame.Snapshot(snapshot);
        world.Make()->Load(snapshot);
    } catch (const std::exception&) {
    }
}
