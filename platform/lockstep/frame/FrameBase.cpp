/*
 * Holds the state of a match after a tick and moves it on by one. Globals, inputs and entities lie
 * in one heap and are found by offset, so a frame can be copied, checked and saved as plain bytes;
 * configuration, player data, announced rounds and dynamic assets stay beside it and are
 * serialized separately. A derived constructor allocates its globals, then calls Initialize, which
 * fills globals_, entities_ and physics_. In a tick, BeginTick resets what belonged to the last
 * one, setters store what came, and Update applies inputs, runs the systems and frees removed
 * components. System turns and component signals run inside Guard, so a failure is logged and the
 * tick goes on.
 */
#include "platform/lockstep/frame/FrameBase.h"

#include <algorithm>
#include <cstring>

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/frame/GameDefinition.h"
#include "platform/lockstep/memory/Checksum.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/prototypes/Prototype.h"
#include "platform/lockstep/stream/FrameSerializer.h"
#include "platform/lockstep/systems/BuiltInSignals.h"

namespace Lockstep {
namespace {

// Works in both directions: when reading, the stream overwrites isKnown, and an unknown entry
// keeps the defaults it came with. Config alone decides whether an entry is present, so one
// without it takes up just the flag.
void Serialize(BitStream& stream, FrameBase::NextRound& next) {
    bool isKnown = !next.Config.empty();
    stream.Serialize(isKnown);
    if (!isKnown) return;
    stream.Serialize(next.Config);
    stream.Serialize(next.Data);
    stream.Serialize(next.Since);
}

// Stands at the start of a snapshot, before the heap bytes and the serialized rest. With a heap of
// 1000 bytes, the heap starts at byte 16 and the rest at byte 1016.
struct SnapshotHead {
    std::uint64_t Schema;
    std::uint64_t HeapSize;
};

}  // namespace

FrameBase::FrameBase(const FrameContext& context, const RuntimeConfigBase& config)
    : context_(context),
      config_(context.Definition.CopyConfig(config)),
      dynamicAssets_(context.DynamicAssets) {
    // InputRecord has a fixed array of MaxInputSize bytes, and SetInput copies InputSize bytes
    // into it without another check of that limit.
    if (context.Definition.InputSize() > MaxInputSize) throw std::length_error("inputs are too long");
    events_.reserve(UsualEvents);
    if (!dynamicAssets_) dynamicAssets_ = std::make_shared<AssetDatabase>(DatabaseKind::Dynamic);
}

FrameBase::~FrameBase() {
    // Events still in the list belong to the pool, so the pool must outlive the frame.
    for (EventBase* const event : events_) context_.Events.Return(event);
}

void* FrameBase::AllocateRecord(std::size_t size) {
    const std::uint32_t offset = heap_.Allocate(static_cast<std::uint32_t>(size));
    // Load claims these blocks, with their sizes, when it inspects the heap of a snapshot.
    records_.emplace_back(offset, size);
    return heap_.At<void>(offset);
}

// Frees the block only if AllocateRecord has listed it, so releasing the same record twice does
// not free it twice.
void FrameBase::ReleaseRecord(void* record) noexcept {
    const std::uint32_t offset = heap_.OffsetOf(record);
    if (std::erase_if(records_, [&](const auto& entry) { return entry.first == offset; }) > 0)
        heap_.Free(offset);
}

// The order of the allocations is part of the layout. Load and CopyFrom take over heap bytes as
// they are, so two frames fit together only if both took their records in the same order.
void FrameBase::Initialize(const FrameGlobals& globals) {
    globals_.emplace(globals);
    auto* const inputs = AllocateRecord(MaxPlayers * sizeof(InputRecord));
    // An offset stays right when the heap's bytes are copied into another frame, where a pointer
    // would still lead into the old one.
    globals.Metadata.Inputs = heap_.OffsetOf(inputs);
    entities_.emplace(heap_, globals.Metadata.Entities, context_.Simulation.EntityCapacity);
    physics_ = std::make_unique<Physics3D>(
        *this, *static_cast<Physics3D::Record*>(AllocateRecord(sizeof(Physics3D::Record))));

    const ComponentRegistry& registry = ComponentRegistry::Get();
    added_.resize(registry.Count());
    removed_.resize(registry.Count());
    // Type 0 means no type and ends the walks with NextType, so the real ones start at 1. Those of
    // size 0 keep an empty signal, which Raise passes over.
    for (int type = 1; type < registry.Count(); ++type) {
        if (registry[type].Size == 0) continue;
        added_[type] = registry[type].AddedSignal(Systems());
        removed_[type] = registry[type].RemovedSignal(Systems());
    }
    signals_ = std::make_unique<BuiltInSignals>(*this);

    globals.Map = config_->Map;
    globals.DeltaTime = Fixed(1) / context_.TicksPerSecond;
    globals.Random = FixedRandom::FromSeed(config_->Seed);
    // Each word has a bit for 64 systems, so two words are enough for 128 and a 129th system is
    // refused.
    if (Systems().Count() > static_cast<int>(globals.EnabledSystems.size() * 64))
        throw std::length_error("too many systems");
    for (const auto& system : Systems()) SetEnabled(*system, system->StartsEnabled());
}

// --- Players ---

const RuntimePlayerBase* FrameBase::PlayerData(int player) const noexcept {
    // The cast turns a negative index into a huge one, so a single comparison rejects both ends:
    // -1 becomes 4294967295.
    return static_cast<std::uint32_t>(player) < MaxPlayers ? players_[player].Data.get() : nullptr;
}

CommandBase* FrameBase::PlayerCommand(int player) const noexcept {
    return static_cast<std::uint32_t>(player) < MaxPlayers ? commands_[player] : nullptr;
}

InputFlags FrameBase::PlayerInputFlags(int player) const noexcept {
    // A size of 0 marks a player who has not sent any input yet, whatever the flags say.
    if (static_cast<std::uint32_t>(player) >= MaxPlayers || Inputs()[player].Size == 0)
        return InputFlags::NotPresent;
    return Inputs()[player].Flags;
}

bool FrameBase::IsPlayerConnected(int player) const noexcept {
    // The shift binds tighter than the mask. With ConnectedPlayers at 5, bits 0 and 2 are set, so
    // players 0 and 2 are connected and player 1 is not.
    return static_cast<std::uint32_t>(player) < MaxPlayers && globals_->ConnectedPlayers >> player & 1;
}

bool FrameBase::IsPlayerLocal(int player) const noexcept {
    return static_cast<std::uint32_t>(player) < MaxPlayers && localPlayers_ >> player & 1;
}

FrameBase::InputRecord* FrameBase::Inputs() const noexcept {
    return heap_.At<InputRecord>(globals_->Metadata.Inputs);
}

void FrameBase::BeginTick() noexcept {
    ++globals_->Metadata.Number;
    changes_ = {};
    commands_ = {};
    // Only the flags are reset. Size and bytes stay, which is how the last input goes on holding
    // in ticks for which none comes.
    for (int player = 0; player < MaxPlayers; ++player) Inputs()[player].Flags = InputFlags::NotPresent;
}

// Unlike the questions above, this does not check the index: the caller must pass one from 0 to
// MaxPlayers - 1.
void FrameBase::SetPlayerConnected(int player, bool connected) noexcept {
    const std::uint64_t bit = std::uint64_t{1} << player;
    globals_->ConnectedPlayers =
        connected ? globals_->ConnectedPlayers | bit : globals_->ConnectedPlayers & ~bit;
}

// Notes the change for this tick only; the lasting bit is set by SetPlayerConnected. The size of
// the input record stays, so ApplyInputs goes on reading the zeros for a player who has left.
void FrameBase::ReportConnection(int player, bool connected) noexcept {
    (connected ? changes_.Connected : changes_.Disconnected) |= 1u << player;
    // Whoever is gone holds no stick and no button any more.
    if (!connected) std::ranges::fill(Inputs()[player].Bytes, 0);
}

void FrameBase::SetInput(int player, std::span<const std::uint8_t> input, InputFlags flags) {
    // This check comes before the record is touched, so a rejected input leaves the earlier one in
    // force.
    if (static_cast<int>(input.size()) != context_.Definition.InputSize()) {
        Log(LogLevel::Warning, "player " + std::to_string(player) + " sent an input of " +
                                   std::to_string(input.size()) + " bytes");
        return;
    }
    InputRecord& record = Inputs()[player];
    record.Size = static_cast<std::uint8_t>(input.size());
    record.Flags = flags;
    std::memcpy(record.Bytes, input.data(), input.size());
}

void FrameBase::ApplyInputs() {
    for (int player = 0; player < MaxPlayers; ++player) {
        const InputRecord& record = Inputs()[player];
        if (record.Size == 0) continue;
        BitStream stream(std::span(record.Bytes, record.Size));
        FrameSerializer serializer(stream);
        // One guard for each player, so an input that cannot be read does not keep the others from
        // being applied.
        Guard([&] { ReadPlayerInput(player, serializer); });
    }
}

void FrameBase::SetPlayerData(int player, std::span<const std::uint8_t> bytes) {
    // Parsing comes first: if it throws, the player keeps his old data and no change is reported.
    // The raw bytes are kept as well, because SerializeRest writes them out unchanged.
    players_[player].Data = ReadPlayer(bytes);
    players_[player].Bytes.assign(bytes.begin(), bytes.end());
    changes_.DataSet |= 1u << player;
}

std::shared_ptr<const RuntimePlayerBase> FrameBase::ReadPlayer(std::span<const std::uint8_t> bytes) const {
    std::shared_ptr<RuntimePlayerBase> player = context_.Definition.CreatePlayer();
    BitStream stream(bytes);
    player->SerializeUserData(stream);
    return player;
}

void FrameBase::TakeRound(const RuntimeConfigBase& next) {
    config_->TakeRound(next);
    globals_->Metadata.WasRoundPlayed = false;
    // The new map is in place before the signal is raised, so listeners find it in the frame and
    // get the old one as an argument.
    const AssetRef<MapAsset> previous = std::exchange(globals_->Map, config_->Map);
    BuiltIn().OnMapChanged(previous);
}

// --- Entities and components ---

EntityRef FrameBase::Create(AssetRef<EntityPrototype> prototype) {
    const EntityPrototype* const asset = FindAsset(prototype);
    if (!asset || !asset->Components) return {};
    const EntityRef entity = Create();
    Build(entity, *asset->Components, PrototypeContext(*this, asset->Path, entity));
    // Announcing waits until all components are there, so a listener for the first can already
    // read the last.
    AnnounceAll({&entity, 1});
    BuiltIn().OnEntityPrototypeMaterialized(entity, prototype);
    return entity;
}

void FrameBase::CreateMapEntities() {
    const MapAsset* const map = Map();
    if (!map) return;
    std::vector<EntityRef> entities(map->Entities.size());
    // All entities exist before the first is built, since the context of each prototype gets the
    // whole list, including those that are built later.
    for (EntityRef& entity : entities) entity = Create();
    for (std::size_t i = 0; i < entities.size(); ++i) {
        const MapEntityLink link{static_cast<std::int32_t>(i)};
        // Goes straight to the store, so nothing is announced yet; AnnounceAll picks the link up
        // with the other components. The index counts from 0 and the name from 1: the third entity
        // has link 2 and is called "entity 3".
        entities_->Set(entities[i], ComponentRegistry::IdOf<MapEntityLink>(), &link);
        const std::string name = map->Path + " entity " + std::to_string(i + 1);
        Build(entities[i], *map->Entities[i], PrototypeContext(*this, name, entities));
    }
    AnnounceAll(entities);
}

void FrameBase::Build(EntityRef entity, const EntityPrototypeContainer& prototype,
                      const PrototypeContext& context) {
    std::vector<const ComponentPrototype*> components;
    prototype.Collect(components);
    // While this is set, Set adds components without announcing them. The former value is put back
    // at the end, so a build inside another one does not end the silence too early. Guard catches
    // what a component throws, so the loop always gets there.
    const bool outer = std::exchange(building_, true);
    for (const ComponentPrototype* const component : components)
        Guard([&] {
            if (!component->AddToEntity(*this, entity, context))
                context.Error("a component took the place of an earlier one");
        });
    building_ = outer;
}

void FrameBase::AnnounceAll(std::span<const EntityRef> entities) {
    // A copy, since listeners may remove some of these components. Those that listeners add are announced at
    // once.
    std::vector<std::pair<EntityRef, int>> components;
    for (const EntityRef entity : entities)
        for (int type = 0; (type = entities_->NextType(entity, type)) != 0;)
            components.emplace_back(entity, type);
    // Looks each component up again, because a listener called earlier in this loop may have
    // removed it.
    for (const auto& [entity, type] : components)
        if (entities_->Find(entity, type)) Announce(entity, type);
}

bool FrameBase::Destroy(EntityRef entity) {
    // The list is taken before the entity goes, while its components can still be found. Their
    // memory lasts until ReleaseRemoved at the end of the tick, so listeners can read them
    // although the entity is already gone.
    std::array<std::pair<int, void*>, ComponentRegistry::MaxCount> components;
    int count = 0;
    for (int type = 0; (type = entities_->NextType(entity, type)) != 0;)
        components[count++] = {type, entities_->Find(entity, type)};
    if (!entities_->Destroy(entity)) return false;
    for (int i = 0; i < count; ++i) Raise(removed_[components[i].first], entity, components[i].second);
    return true;
}

FrameBase::SetResult FrameBase::Set(EntityRef entity, int type, const void* component) {
    // Setting a singleton again on the entity that has it is a plain overwrite; only a second
    // entity is refused. An entity that does not exist passes on to the store, which gives the
    // result for that case.
    if (ComponentRegistry::Get()[type].Flags == ComponentFlags::Singleton && entities_->CountOf(type) > 0 &&
        !entities_->Find(entity, type) && Exists(entity))
        throw std::invalid_argument("a frame holds only one component of this type");
    const SetResult result = entities_->Set(entity, type, component);
    // Overwriting a component announces nothing, and during Build the announcement is left to
    // AnnounceAll.
    if (result == SetResult::Added && !building_) Announce(entity, type);
    return result;
}

bool FrameBase::Remove(EntityRef entity, int type) {
    void* const component = entities_->Remove(entity, type);
    if (component) Raise(removed_[type], entity, component);
    return component != nullptr;
}

void FrameBase::Announce(EntityRef entity, int type) {
    void* const component = entities_->Find(entity, type);
    // The hook of the component type comes before the systems' signal, so systems see the
    // component after the hook has worked on it.
    if (const auto& added = ComponentRegistry::Get()[type].Added) added(*this, entity, component);
    Raise(added_[type], entity, component);
}

void FrameBase::Raise(const ComponentSignal& signal, EntityRef entity, void* component) {
    if (signal) Guard([&] { signal.Raise(*this, entity, component); });
}

// --- Assets ---

const AssetBase* FrameBase::FindAsset(AssetGuid id, const std::type_info& kind) const {
    // An empty reference is a normal value and gives null without a warning, unlike an id that is
    // not found.
    if (!id) return nullptr;
    const AssetBase* const found = id.IsDynamic() ? dynamicAssets_->Find(id) : context_.Assets.Find(id);
    if (!found) Log(LogLevel::Warning, "there is no asset " + id.ToString() + ", a " + NameOf(kind));
    return found;
}

const AssetBase* FrameBase::FindAsset(std::string_view path, DatabaseKind databases,
                                      DatabaseKind kind) const {
    // The values of DatabaseKind are used as bits: `databases` may name several, and `kind` is the
    // one to search now.
    if ((static_cast<int>(databases) & static_cast<int>(kind)) == 0) return nullptr;
    return kind == DatabaseKind::Match ? context_.Assets.Find(path) : dynamicAssets_->Find(path);
}

void FrameBase::WarnOfKind(std::string_view asset, const std::type_info& kind, const AssetBase& found) const {
    Log(LogLevel::Warning, "the asset " + std::string(asset) + " should be a " + NameOf(kind) + " and is a " +
                               NameOf(typeid(found)));
}

// Called after the search by path has failed, so whatever is found here has the wrong class. Both
// databases are searched, and each such asset gets its own warning.
void FrameBase::WarnOfPath(std::string_view path, DatabaseKind databases, const std::type_info& kind) const {
    bool found = false;
    for (const DatabaseKind database : {DatabaseKind::Match, DatabaseKind::Dynamic}) {
        const AssetBase* const asset = FindAsset(path, databases, database);
        if (!asset) continue;
        found = true;
        WarnOfKind(std::string(path) + (database == DatabaseKind::Match ? " of the match" : " of the frame"),
                   kind, *asset);
    }
    if (!found)
        Log(LogLevel::Warning, "there is no asset " + std::string(path) + ", a " + NameOf(kind) +
                                   ", in database " + std::to_string(static_cast<int>(databases)));
}

// --- Systems and events ---

void FrameBase::SetEnabled(const SystemBase& system, bool enabled) noexcept {
    std::uint64_t& word = globals_->EnabledSystems[system.Index() / 64];
    // The remainder is taken before the shift: system 70 has bit 6 of word 1.
    const std::uint64_t bit = std::uint64_t{1} << system.Index() % 64;
    word = enabled ? word | bit : word & ~bit;
}

bool FrameBase::IsEnabled(const SystemBase& system) const noexcept {
    return globals_->EnabledSystems[system.Index() / 64] >> system.Index() % 64 & 1;
}

// A disabled parent silences its children without changing their own bits, so they return to their
// former state when it is enabled again.
bool FrameBase::IsEnabledInHierarchy(const SystemBase& system) const noexcept {
    for (const SystemBase* next = &system; next; next = next->Parent())
        if (!IsEnabled(*next)) return false;
    return true;
}

void FrameBase::InitializeSystems() {
    for (const auto& system : Systems()) Guard([&] { RunAs(*system, [&] { system->OnInit(*this); }); });
    entities_->ReleaseRemoved(*this);
}

void FrameBase::Update() {
    ApplyInputs();
    for (const auto& system : Systems()) {
        // Decided just before each turn, so a system that an earlier one disables is already
        // skipped in this tick.
        const auto turn = IsEnabledInHierarchy(*system) ? &SystemBase::Update : &SystemBase::Skip;
        Guard([&] { RunAs(*system, [&] { ((*system).*turn)(*this); }); });
    }
    // Has to follow the last system, since pointers to removed components stay good until the end
    // of the tick.
    entities_->ReleaseRemoved(*this);
    // True once in a round, in the first tick that is not between rounds. TakeRound clears the
    // flag for the next one.
    if (!IsBetweenRounds() && !globals_->Metadata.WasRoundPlayed) {
        globals_->Metadata.WasRoundPlayed = true;
        // What clients announced before this round began does not count for the next one.
        nextRounds_ = {};
    }
    commands_ = {};
}

void FrameBase::LogFailure(std::exception_ptr failure) noexcept {
    std::string text = "tick " + std::to_string(Number());
    // Still the system that failed, because Guard restores running_ only after this call. It is
    // null for failures outside a system, such as those while inputs are applied.
    if (running_) text += ", " + NameOf(typeid(*running_));
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& exception) {
        text += std::string(": ") + exception.what();
    } catch (...) {
        text += ": an unknown error";
    }
    Log(LogLevel::Error, text);
}

void FrameBase::AddEvent(EventBase* event) {
    event->Tick = Number();
    event->Runner = context_.Runner;
    events_.push_back(event);
}

// --- The whole ---

void FrameBase::SerializeRest(BitStream& stream) const {
    config_->Serialize(stream);
    for (const Player& player : players_) {
        bool known = player.Data != nullptr;
        stream.Serialize(known);
        if (known) stream.Serialize(const_cast<std::vector<std::uint8_t>&>(player.Bytes));
    }
    for (const NextRound& next : nextRounds_) Lockstep::Serialize(stream, const_cast<NextRound&>(next));
    context_.Definition.WriteAssets(stream, dynamicAssets_.get());
}

std::uint64_t FrameBase::Checksum() const {
    // Checksum and Snapshot share this buffer although both are const, so they must not run at the
    // same time on one frame.
    scratch_.Clear();
    SerializeRest(scratch_);
    // The checksum of the heap is passed into that of the rest, which makes one value depend on
    // both.
    return Lockstep::Checksum(std::as_bytes(scratch_.Written()), Lockstep::Checksum(heap_.Bytes()));
}

void FrameBase::Snapshot(std::vector<std::uint8_t>& bytes) const {
    scratch_.Clear();
    SerializeRest(scratch_);
    const auto heap = heap_.Bytes();
    const auto rest = scratch_.Written();
    const SnapshotHead head{context_.Definition.Schema(), heap.size()};
    // Allocates nothing when the last snapshot was as long.
    bytes.resize(sizeof head + heap.size() + rest.size());
    std::memcpy(bytes.data(), &head, sizeof head);
    std::memcpy(bytes.data() + sizeof head, heap.data(), heap.size());
    std::memcpy(bytes.data() + sizeof head + heap.size(), rest.data(), rest.size());
}

// Everything is checked and read into locals first, and the frame changes only after the last
// read. An exception on the way therefore leaves it as it was.
void FrameBase::Load(std::span<const std::uint8_t> snapshot) {
    std::span<const std::byte> bytes = std::as_bytes(snapshot);
    SnapshotHead head;
    if (bytes.size() < sizeof head) throw std::invalid_argument("this is no snapshot");
    std::memcpy(&head, bytes.data(), sizeof head);
    bytes = bytes.subspan(sizeof head);
    if (head.Schema != context_.Definition.Schema())
        throw std::invalid_argument("this snapshot belongs to another version of the game");
    if (head.HeapSize > bytes.size()) throw std::invalid_argument("this snapshot is cut off");

    HeapInspection inspection(bytes.first(head.HeapSize));
    for (const auto& [offset, size] : records_) inspection.Claim(offset, size);
    const FrameHeap& heap = inspection.Heap();
    // Uses this frame's own offset for the metadata, which fits because frames of a game are laid
    // out alike.
    const auto& metadata = *heap.At<FrameMetadata>(heap_.OffsetOf(&globals_->Metadata));
    if (metadata.Inputs != globals_->Metadata.Inputs || metadata.Number < 0)
        throw std::invalid_argument("this is no snapshot");
    for (int player = 0; player < MaxPlayers; ++player) {
        const int size = heap.At<InputRecord>(metadata.Inputs)[player].Size;
        // ApplyInputs reads as many bytes as Size says, so a size such as 200 would lead past the
        // 62 bytes of the record.
        if (size != 0 && size != context_.Definition.InputSize())
            throw std::invalid_argument("an input of another size");
    }
    entities_->Check(inspection, metadata.Entities);
    inspection.Finish();

    const auto rest = bytes.subspan(head.HeapSize);
    BitStream stream(std::span(reinterpret_cast<const std::uint8_t*>(rest.data()), rest.size()));
    std::unique_ptr<RuntimeConfigBase> config = context_.Definition.ReadConfig(stream);
    std::array<Player, MaxPlayers> players;
    for (Player& player : players) {
        bool known = false;
        stream.Serialize(known);
        if (!known) continue;
        stream.Serialize(player.Bytes);
        player.Data = ReadPlayer(player.Bytes);
    }
    std::array<NextRound, MaxPlayers> nextRounds;
    for (NextRound& next : nextRounds) Lockstep::Serialize(stream, next);
    std::shared_ptr<const AssetDatabase> assets = context_.Definition.ReadAssets(stream);

    // From here on the new state replaces the old. The physics object is not part of the copied
    // bytes, so it has to drop what it remembers of the former state.
    heap_.CopyFrom(heap);
    config_ = std::move(config);
    players_ = std::move(players);
    nextRounds_ = std::move(nextRounds);
    dynamicAssets_ = std::move(assets);
    physics_->Forget();
}

// Takes over the state of the match but not what belongs to this frame's own run, such as
// predicted_, commands_, changes_ and events_.
void FrameBase::CopyFrom(const FrameBase& other) {
    heap_.CopyFrom(other.heap_);
    config_->Assign(*other.config_);
    players_ = other.players_;
    nextRounds_ = other.nextRounds_;
    // Compares the former pointer with the new one, so equal assets in another database object
    // count as different and lead to the full Forget.
    const bool hasSameAssets = std::exchange(dynamicAssets_, other.dynamicAssets_) == other.dynamicAssets_;
    if (hasSameAssets)
        physics_->ForgetEntities();
    else
        physics_->Forget();
}

}  // namespace Lockstep
