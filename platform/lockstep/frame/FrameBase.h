#pragma once

#include <array>
#include <exception>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/lockstep/assets/AssetDatabase.h"
#include "platform/lockstep/entities/EntityStore.h"
#include "platform/lockstep/events/EventBase.h"
#include "platform/lockstep/frame/Log.h"
#include "platform/lockstep/frame/RuntimeConfigBase.h"
#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/numbers/Bool32.h"
#include "platform/lockstep/numbers/FixedRandom.h"
#include "platform/lockstep/systems/SystemBase.h"

namespace Lockstep {

class CommandBase;
class FrameSerializer;
class Game;
class GameDefinition;
class Physics3D;
class PrototypeContext;
class BuiltInSignals;

inline constexpr int MaxPlayers = 32;
inline constexpr int MaxInputSize = 62;  // in bytes
// The number of events that a tick can raise without allocating memory for their list.
inline constexpr int UsualEvents = 256;

enum class InputFlags : std::uint8_t {
    None = 0,
    Repeatable = 1,  // the input holds until the next one comes
    NotPresent = 2,  // none came for this tick, so the player's last input holds
    Press = 5,       // repeatable, and a button went down or up: it counts even if it comes late
};

// What happened to players since the last tick: bit n stands for player n.
struct PlayerChanges {
    std::uint32_t Connected = 0;
    std::uint32_t Disconnected = 0;
    std::uint32_t DataSet = 0;
};

// What all frames of a run share. None of it is part of a frame's state.
struct FrameContext {
    const GameDefinition& Definition;
    const SystemList& Systems;
    const AssetDatabase& Assets;
    const SimulationConfig& Simulation;
    std::shared_ptr<const AssetDatabase> DynamicAssets;  // what a new frame starts with; null for none
    int TicksPerSecond = 30;
    const LogSink& Log;
    EventPool& Events;
    Game* Runner = nullptr;
};

// The part of a frame's state that belongs to this layer.
struct FrameMetadata {
    std::int32_t Number;  // ticks since the start of the match
    std::uint32_t Inputs;
    EntityStore::Record Entities;
    Bool32 WasRoundPlayed;  // whether the round of the configuration has begun
};

// Where the values of this layer stand in the game's globals record, which holds them among its own.
struct FrameGlobals {
    AssetRef<MapAsset>& Map;
    std::uint64_t& ConnectedPlayers;  // bit n stands for player n
    Fixed& DeltaTime;
    FixedRandom& Random;
    FrameMetadata& Metadata;
    std::span<std::uint64_t> EnabledSystems;  // a bit for each system, see SystemBase::Index
};

// The state of a match after one tick. The game derives its own frame, with its globals record and the typed
// front of signals, events and assets; its constructor
//   1. takes memory for the globals with AllocateRecord,
//   2. fills the registry of components,
//   3. calls Initialize.
//
// Rules get a frame that they may change. The view gets a constant one.
class FrameBase {
public:
    // Takes a copy of the configuration.
    FrameBase(const FrameContext& context, const RuntimeConfigBase& config);
    virtual ~FrameBase();
    FrameBase(const FrameBase&) = delete;
    FrameBase& operator=(const FrameBase&) = delete;

    // --- What it is ---
    int Number() const noexcept { return globals_->Metadata.Number; }
    Fixed DeltaTime() const noexcept { return globals_->DeltaTime; }
    // All inputs of a verified frame are confirmed. A predicted one may still turn out wrong.
    bool IsVerified() const noexcept { return !predicted_; }
    bool IsPredicted() const noexcept { return predicted_; }
    void SetPredicted(bool predicted) noexcept { predicted_ = predicted; }
    const SimulationConfig& Simulation() const noexcept { return context_.Simulation; }
    // The configuration of the round that is played.
    RuntimeConfigBase& Config() noexcept { return *config_; }
    const RuntimeConfigBase& Config() const noexcept { return *config_; }
    // That of the round that the view has announced. It is the same again as soon as that round is played. No
    // part of the frame's state.
    const RuntimeConfigBase& AnnouncedConfig() const noexcept { return announced_ ? *announced_ : *config_; }
    AssetRef<MapAsset> MapRef() const noexcept { return globals_->Map; }
    const MapAsset* Map() const { return FindAsset(MapRef()); }
    FixedRandom& Random() noexcept { return globals_->Random; }
    FrameHeap& Heap() noexcept { return heap_; }
    const FrameHeap& Heap() const noexcept { return heap_; }
    // Finds out what touches what, and moves bodies.
    Physics3D& Physics() noexcept { return *physics_; }
    const Physics3D& Physics() const noexcept { return *physics_; }

    // --- Players, by index. Questions take any index, and find nothing where nobody plays. ---
    const RuntimePlayerBase* PlayerData(int player) const noexcept;
    // The command that the player sent for this tick, or null.
    CommandBase* PlayerCommand(int player) const noexcept;
    InputFlags PlayerInputFlags(int player) const noexcept;
    bool IsPlayerConnected(int player) const noexcept;
    bool IsPlayerLocal(int player) const noexcept;
    void SetPlayerConnected(int player, bool connected) noexcept;
    const PlayerChanges& Changes() const noexcept { return changes_; }

    // --- Entities ---
    EntityRef Create() { return entities_->Create(); }
    // Makes an entity with all components of the prototype. Returns no entity when there is no such asset.
    EntityRef Create(AssetRef<EntityPrototype> prototype);
    // Makes one entity for each of those in the map asset.
    void CreateMapEntities();
    // Raises the signals for the removed components. Returns false when there is no such entity.
    bool Destroy(EntityRef entity);
    bool Exists(EntityRef entity) const noexcept { return entities_->Exists(entity); }
    // Whether an entity is too far away to be predicted. Always false: everything is predicted.
    bool IsCulled(EntityRef) const noexcept { return false; }
    int EntityCount() const noexcept { return entities_->Count(); }

    // --- Components. Pointers stay good as long as the component lives, and to the end of its last tick. ---
    using SetResult = EntityStore::SetResult;
    template <FrameRecord T>
    SetResult Set(EntityRef entity, const T& component) {
        return Set(entity, ComponentRegistry::IdOf<T>(), &component);
    }
    // Raises std::invalid_argument when there is no such entity.
    template <FrameRecord T>
    T& Add(EntityRef entity, const T& component = {}) {
        Set(entity, component);
        return Get<T>(entity);
    }
    template <FrameRecord T>
    T* TryGet(EntityRef entity) noexcept {
        return static_cast<T*>(entities_->Find(entity, ComponentRegistry::IdOf<T>()));
    }
    template <FrameRecord T>
    const T* TryGet(EntityRef entity) const noexcept {
        return static_cast<const T*>(entities_->Find(entity, ComponentRegistry::IdOf<T>()));
    }
    // Raises std::invalid_argument when the entity has no such component.
    template <FrameRecord T>
    T& Get(EntityRef entity) {
        return Existing(TryGet<T>(entity));
    }
    template <FrameRecord T>
    const T& Get(EntityRef entity) const {
        return Existing(TryGet<T>(entity));
    }
    template <FrameRecord T>
    bool Has(EntityRef entity) const noexcept {
        return TryGet<T>(entity) != nullptr;
    }
    template <FrameRecord T>
    bool Remove(EntityRef entity) {
        return Remove(entity, ComponentRegistry::IdOf<T>());
    }
    template <FrameRecord T>
    int Count() const noexcept {
        return entities_->CountOf(ComponentRegistry::IdOf<T>());
    }
    // for (auto [entity, role] : frame.Walk<Role>()) goes through all components of a type, in the order in
    // which they were added. Components that are added during the walk are left out, and so are removed ones.
    template <FrameRecord T>
    ComponentWalk<T> Walk() noexcept {
        return entities_->Walk<T>();
    }
    template <FrameRecord T>
    ComponentWalk<const T> Walk() const noexcept {
        return entities_->Walk<const T>();
    }

    // --- Components of which there is at most one. A second one raises std::invalid_argument. ---
    template <FrameRecord T>
    T* TryGetSingleton() noexcept {
        for (const auto [entity, component] : Walk<T>()) return component;
        return nullptr;
    }
    template <FrameRecord T>
    const T* TryGetSingleton() const noexcept {
        for (const auto [entity, component] : Walk<T>()) return component;
        return nullptr;
    }
    template <FrameRecord T>
    T& GetSingleton() {
        return Existing(TryGetSingleton<T>());
    }
    template <FrameRecord T>
    const T& GetSingleton() const {
        return Existing(TryGetSingleton<T>());
    }
    // When there is none yet, adds one of zeros to a new entity.
    template <FrameRecord T>
    T& GetOrAddSingleton() {
        T* const found = TryGetSingleton<T>();
        return found ? *found : Add<T>(Create());
    }
    template <FrameRecord T>
    bool HasSingleton() const noexcept {
        return Count<T>() > 0;
    }

    // --- Assets. What is missing, or of another class, is null with a warning in the log. ---
    template <class T>
    const T* FindAsset(AssetGuid id) const {
        const AssetBase* const found = FindAsset(id, typeid(T));
        const T* const asset = dynamic_cast<const T*>(found);
        if (found && !asset) WarnOfKind(id.ToString(), typeid(T), *found);
        return asset;
    }
    template <class T>
    const T* FindAsset(AssetRef<T> asset) const {
        return FindAsset<T>(asset.Id);
    }
    template <class T>
    const T* FindAsset(std::string_view path, DatabaseKind databases = DatabaseKind::Match) const {
        for (const DatabaseKind kind : {DatabaseKind::Match, DatabaseKind::Dynamic})
            if (const T* const asset = dynamic_cast<const T*>(FindAsset(path, databases, kind))) return asset;
        WarnOfPath(path, databases, typeid(T));
        return nullptr;
    }

    // --- Systems ---
    const SystemList& Systems() const noexcept { return context_.Systems; }
    void SetEnabled(const SystemBase& system, bool enabled) noexcept;
    bool IsEnabled(const SystemBase& system) const noexcept;
    // Whether the system and all its parents are enabled.
    bool IsEnabledInHierarchy(const SystemBase& system) const noexcept;
    // These find the system by its class. If the list has no such system, nothing happens.
    template <class TSystem>
    void Enable() noexcept {
        if (const TSystem* const system = Systems().template Find<TSystem>()) SetEnabled(*system, true);
    }
    template <class TSystem>
    void Disable() noexcept {
        if (const TSystem* const system = Systems().template Find<TSystem>()) SetEnabled(*system, false);
    }
    template <class TSystem>
    bool IsEnabled() const noexcept {
        const TSystem* const system = Systems().template Find<TSystem>();
        return system && IsEnabled(*system);
    }
    // The signals of this layer.
    const BuiltInSignals& BuiltIn() const noexcept { return *signals_; }
    // Runs `signal`. What it throws is logged with the tick and the system that failed, and ends there.
    template <class TSignal>
    void Guard(const TSignal& signal) noexcept {
        const SystemBase* const outer = running_;
        try {
            signal();
        } catch (...) {
            LogFailure(std::current_exception());
        }
        running_ = outer;
    }

    // --- Events for the view ---
    // The caller fills in all fields, since the event may hold those of an earlier use. The view hears of the
    // event after the tick.
    template <class TEvent>
    TEvent* RaiseEvent() {
        TEvent* const event = context_.Events.Acquire<TEvent>();
        AddEvent(event);
        return event;
    }

    void Log(LogLevel level, std::string_view text) const { context_.Log(level, text); }

    // --- The whole state. Clients that computed the same frame get the same checksum and the same bytes. ---
    std::uint64_t Checksum() const;
    void Snapshot(std::vector<std::uint8_t>& bytes) const;
    // Takes bytes from any source. If they are no snapshot of this game, raises std::invalid_argument or
    // std::out_of_range and changes nothing.
    void Load(std::span<const std::uint8_t> snapshot);
    void CopyFrom(const FrameBase& other);

    // --- For Game, which runs the frame. Rules do not call these. ---
    // Calls OnInit of all systems, once in a run.
    void InitializeSystems();
    // Begins a tick. The caller then passes on what came for this tick, by the functions below, and calls
    // Update.
    void BeginTick() noexcept;
    void ReportConnection(int player, bool connected) noexcept;
    // Raises std::out_of_range when the bytes are no player data.
    void SetPlayerData(int player, std::span<const std::uint8_t> bytes);
    // The input holds until the player's next one, or until he is disconnected. An input of a wrong size is
    // logged and ignored.
    void SetInput(int player, std::span<const std::uint8_t> input, InputFlags flags);
    void SetCommand(int player, CommandBase* command) noexcept { commands_[player] = command; }
    void TakeRound(const RuntimeConfigBase& next);
    void Update();
    // The events of the last tick, in order. The caller returns them to their pool.
    std::vector<EventBase*>& Events() noexcept { return events_; }
    const FrameContext& Context() const noexcept { return context_; }
    void SetLocalPlayers(std::uint32_t players) noexcept { localPlayers_ = players; }
    // Makes AnnouncedConfig() give `next`. Null ends that.
    void AnnounceRound(std::shared_ptr<const RuntimeConfigBase> next) noexcept {
        announced_ = std::move(next);
    }
    // What a player's client has announced for the next round. That round begins when most clients have
    // announced the same.
    struct NextRound {
        std::vector<std::uint8_t> Config;
        std::vector<std::uint8_t> Data;  // empty until the client has sent the player's data
        std::int32_t Since = 0;          // the tick in which the first data came
    };
    std::array<NextRound, MaxPlayers>& NextRounds() noexcept { return nextRounds_; }
    // Whether the next round may begin with this tick.
    virtual bool IsBetweenRounds() const { return false; }
    // Whether the round of the configuration has ended.
    bool IsRoundOver() const { return IsBetweenRounds() && globals_->Metadata.WasRoundPlayed; }

    // Runs `call` as a part of `system`, which the log names when it fails.
    template <class TCall>
    void RunAs(const SystemBase& system, const TCall& call) {
        const SystemBase* const outer = std::exchange(running_, &system);
        call();
        // An error skips this line, so that Guard can still name the system that failed.
        running_ = outer;
    }

protected:
    // Returns `size` bytes of zeros that are part of the frame until they are released. Call it only in
    // constructors, so that all frames of a game are laid out alike.
    void* AllocateRecord(std::size_t size);
    void ReleaseRecord(void* record) noexcept;
    void Initialize(const FrameGlobals& globals);

    // Reads a player's input of GameDefinition::InputSize bytes into the globals record. Called in each tick
    // for every player who has sent an input.
    virtual void ReadPlayerInput(int player, FrameSerializer& input) = 0;

private:
    // A player's last input, which holds until the next one.
    struct InputRecord {
        std::uint8_t Size;
        InputFlags Flags;
        std::uint8_t Bytes[MaxInputSize];
    };
    struct Player {
        std::vector<std::uint8_t> Bytes;
        std::shared_ptr<const RuntimePlayerBase> Data;
    };

    template <class T>
    static T& Existing(T* component) {
        return component ? *component : throw std::invalid_argument("no such component");
    }
    SetResult Set(EntityRef entity, int type, const void* component);
    bool Remove(EntityRef entity, int type);
    void Announce(EntityRef entity, int type);
    void Raise(const ComponentSignal& signal, EntityRef entity, void* component);
    void Build(EntityRef entity, const EntityPrototypeContainer& prototype, const PrototypeContext& context);
    void AnnounceAll(std::span<const EntityRef> entities);

    const AssetBase* FindAsset(AssetGuid id, const std::type_info& kind) const;
    const AssetBase* FindAsset(std::string_view path, DatabaseKind databases, DatabaseKind kind) const;
    void WarnOfKind(std::string_view asset, const std::type_info& kind, const AssetBase& found) const;
    void WarnOfPath(std::string_view path, DatabaseKind databases, const std::type_info& kind) const;
    void AddEvent(EventBase* event);
    void LogFailure(std::exception_ptr failure) noexcept;

    // Writes the state that does not lie in the heap: configuration, players, announced rounds and dynamic
    // assets.
    void SerializeRest(BitStream& stream) const;

    std::shared_ptr<const RuntimePlayerBase> ReadPlayer(std::span<const std::uint8_t> bytes) const;

    InputRecord* Inputs() const noexcept;
    void ApplyInputs();

    const FrameContext context_;
    mutable FrameHeap heap_;
    std::vector<std::pair<std::uint32_t, std::size_t>> records_;
    std::optional<FrameGlobals> globals_;
    std::optional<EntityStore> entities_;
    std::unique_ptr<RuntimeConfigBase> config_;
    std::shared_ptr<const RuntimeConfigBase> announced_;
    std::shared_ptr<const AssetDatabase> dynamicAssets_;
    std::array<Player, MaxPlayers> players_;
    std::array<NextRound, MaxPlayers> nextRounds_;
    std::array<CommandBase*, MaxPlayers> commands_{};
    PlayerChanges changes_;
    std::uint32_t localPlayers_ = 0;
    bool predicted_ = false;
    bool building_ = false;

    std::vector<ComponentSignal> added_;
    std::vector<ComponentSignal> removed_;
    std::unique_ptr<BuiltInSignals> signals_;
    std::unique_ptr<Physics3D> physics_;
    const SystemBase* running_ = nullptr;
    std::vector<EventBase*> events_;
    mutable BitStream scratch_;
};

}  // namespace Lockstep
