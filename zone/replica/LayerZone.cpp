/*
 * Runs the copy of a zone that follows the server. InitSceneData must come first; it loads the
 * scene, terrain, cells and markers. In each frame BeginUpdate runs queued tasks and the objects'
 * AI, and Update then handles messages, updates the objects, settles their cells and runs timers.
 * Since tasks, handlers and listeners may dispose of the zone at nearly every step, the code
 * checks IsDisposed again after each of them, and the data are released only when no frame is
 * running.
 */
#include "zone/replica/LayerZone.h"

#include <utility>

#include "base/geometry/CMath.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Clock.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/messages/Recycle.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/ZoneSlaveFactory.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/units/LayerSpell.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

using Orbel::Data::Helper::MoveHelper::GetDistance;

// Marks a frame as running and holds a reference, so the zone survives even if a listener drops
// the last one from outside.
LayerZone::Running::Running(LayerZone& zone) : zone_(zone), held_(zone.weak_from_this().lock()) {
    ++zone.running_;
}

LayerZone::Running::~Running() {
    // Only the outermost frame releases. The member held_ is destroyed after this body, so the
    // zone still exists while Release runs.
    if (--zone_.running_ == 0 && zone_.IsDisposed()) zone_.Release();
}

TypeAllocRecorder& LayerZone::Alloc() {
    static auto& recorder = *new TypeAllocRecorder("LayerZone");
    return recorder;
}

LayerZone::LayerZone(Ref<EditorTemplates> dataroot, ILayerZoneListener* client, std::string_view className)
    : LayerClient(client),
      className_(className),
      dataRoot_(std::move(dataroot)),
      actorSyncMode_(SyncMode::MoveByClient_PreSkillByClient),
      registry_(std::make_unique<LayerObjectMap>()) {
    Alloc().RecordConstructor(className_);
}

LayerZone::~LayerZone() {
    Alloc().RecordDestructor(className_);
}

void LayerZone::Disposing() {
    Alloc().RecordDispose(className_);
    isLoaded_ = false;
    // The events are cleared first, so that what the objects do while they are disposed of no
    // longer reaches these listeners.
    clearEvents();
    registry_->Dispose();
    tasks_.Clear();
    messages_.Clear();
    timeTasks_.Dispose();
    {
        // Handlers may have captured something that refers to this zone, so they are destroyed after the lock
        // ends.
        HashMap<std::int32_t, Ref<Request>> dropped;
        const std::scoped_lock lock(requestLock_);
        std::swap(dropped, requests_);
    }
    // During a frame, loops further up the stack still go over the maps; the destructor of Running
    // then calls Release instead.
    if (running_ == 0) Release();
}

void LayerZone::Release() {
    actor_ = nullptr;
    movers_.clear();
    // An empty map instead of null, so that searches on a disposed zone find nothing and need no
    // check.
    registry_ = std::make_unique<LayerObjectMap>();
    spaceDiv_ = nullptr;
    terrain_ = nullptr;
    wayPoints_ = nullptr;
    data_ = nullptr;
    serverStatus_ = nullptr;
    layerInitData_ = nullptr;
    environmentVars_.Clear();
}

void LayerZone::clearEvents() {
    LayerInit.Clear();
    ActorAdded.Clear();
    ObjectEnter.Clear();
    ObjectLeave.Clear();
    DecorationChanged.Clear();
    FlagTagChanged.Clear();
    MessageReceived.Clear();
    ObjectMessageReceived.Clear();
    GameOver.Clear();
    OnScriptCommand.Clear();
    OnScriptFile.Clear();
    OnChangeBGM.Clear();
}

// ---- Frames

template <class Action>
void LayerZone::ForEachObject(const Action& action) {
    // Until this ends, AddObject and RemoveObject raise, since they would change the map under the
    // loop.
    const Walk walk(*this);
    for (const auto& object : registry_->Objects().Values()) {
        action(*object);
        if (IsDisposed()) return;
    }
}

void LayerZone::BeginUpdate(std::int32_t intervalMS) {
    if (IsDisposed()) return;
    const Running running(*this);
    currentIntervalMS_ = intervalMS;
    localTimeMS_ += intervalMS;
    tasks_.ProcessMessages([this](const auto& task) {
        if (!IsDisposed()) task(*this);
    });
    // Without a config the scene is not loaded yet, so there is no step length to work out and the
    // AI does not run.
    if (IsDisposed() || config_ == nullptr) return;
    minStep_ = GetDistance(intervalMS, config_->OBJECT_MOVE_TO_MIN_STEP_SEC);
    ForEachObject([](LayerZoneObject& object) { object.UpdateAI(); });
}

void LayerZone::Update() {
    if (IsDisposed()) return;
    const Running running(*this);
    // Messages come before the objects' updates, so that a frame works with the newest state from
    // the server. They are also handled outside a walk, which lets them add and remove objects.
    messages_.ProcessMessages([this](Ref<Object>& message) {
        if (IsDisposed()) return;
        DoEvent(message);
        // The message is given away here, after DoEvent has finished with it.
        Orbel::Data::Message::Recycle(std::move(message));
    });
    if (IsDisposed()) return;
    ForEachObject([](LayerZoneObject& object) { object.InternalUpdate(); });
    if (IsDisposed()) return;
    // A pass of its own, after all updates, so that it also catches an object that another one has
    // moved in this frame.
    ForEachObject([](LayerZoneObject& object) { object.InternalEndUpdate(); });
    // Timers run after the walks, so their handlers may add and remove objects.
    timeTasks_.Update(currentIntervalMS_);
    if (IsDisposed()) return;
    if (requestLooks_.Update(currentIntervalMS_)) FinishLateRequests();
}

void LayerZone::QueueTask(std::function<void(LayerZone&)> task) {
    // A task queued later would never run, because BeginUpdate returns at once in a disposed zone.
    if (!IsDisposing()) tasks_.Enqueue(std::move(task));
}

Ref<TimeTaskMS> LayerZone::AddTimeTask(std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                                       TickHandler handler) {
    // Callers must expect null from a zone that is ending.
    if (IsDisposing()) return nullptr;
    // Of several timers that are due in one frame, the first may dispose of the zone.
    const auto unlessEnded = [this, handler = std::move(handler)](TimeTaskMS& task) {
        if (!IsDisposed()) handler(task);
    };
    return timeTasks_.AddTimeTask(intervalMS, delayMS, repeat, unlessEnded);
}

// ---- The scene

std::int32_t LayerZone::SceneID() const {
    return data_ != nullptr ? data_->ID : 0;
}

Ref<SceneData> LayerZone::LoadSceneData(const ClientEnterScene& msg) {
    return dataRoot_->LoadScene(msg.sceneID, false, true, false);
}

void LayerZone::InitSceneData(const Ref<ClientEnterScene>& msg) {
    // A zone takes one scene in its life; a second call raises.
    if (data_ != nullptr)
        throw Exception("Layer already inited as id=[" + std::to_string(data_->ID) + "] name=[" +
                        data_->Name.Str() + "]");
    data_ = LoadSceneData(*msg);
    if (data_ == nullptr) throw Exception("Can not load scene data : " + std::to_string(msg->sceneID));

    // A scene's own config replaces the default one as a whole; the two are not merged.
    config_ = data_->OverrideConfig != nullptr ? data_->OverrideConfig : Templates().DefaultConfig;
    modifyMaxRange_ = config_->CLIENT_UNIT_MOVE_MODIFY_MAX_RANGE;
    modifyMinRange_ = config_->CLIENT_UNIT_MOVE_MODIFY_MIN_RANGE;
    const int fps = config_->SYSTEM_FPS;
    // A first value until BeginUpdate works with the real interval. The division is in integers:
    // 30 frames per second give 33 ms.
    minStep_ = fps != 0 ? GetDistance(1000 / fps, config_->OBJECT_MOVE_TO_MIN_STEP_SEC) : 0;
    elasticAngle_ = CMath::AngleToRadian(config_->OBJECT_MOVE_BLOCK_ELASTIC_ANGLE);

    zoneUUID_ = msg->zoneUUID;
    gravity_ = msg->gravity;
    stepHeight_ = msg->stepHeight;
    serverResourceVersion_ = msg->resVersion;
    spaceDivSizeW_ = msg->spaceDivW;
    layerInitData_ = msg->initData;
    // Reads data_ and spaceDivSizeW_, so both must be set before. It must also come before the
    // markers' OnInit, which needs the cells.
    InitTerrain(msg);

    const auto addFlags = [this]<class Flag>(std::type_identity<Flag>, const auto& list) {
        for (const auto& data : *list) registry_->AddFlag(MakeRef<Flag>(data, *this));
    };
    addFlags(std::type_identity<LayerEditorUnit>(), data_->Units);
    addFlags(std::type_identity<LayerEditorItem>(), data_->Items);
    addFlags(std::type_identity<LayerEditorRegion>(), data_->Regions);
    addFlags(std::type_identity<LayerEditorPoint>(), data_->Points);
    addFlags(std::type_identity<LayerEditorDecoration>(), data_->Decorations);
    addFlags(std::type_identity<LayerEditorArea>(), data_->Areas);
    for (const auto& flag : Flags().Values()) flag->OnInit();
    // Who was announced before the scene.
    for (const auto& object : registry_->Objects().Values())
        if (auto* const entity = object->AsEntity()) SwapSpace(*entity, true);

    // Set before the event, so that listeners already see a loaded zone.
    isLoaded_ = true;
    LayerInit(*this);
}

void LayerZone::InitTerrain(const Ref<ClientEnterScene>& msg) {
    ZoneSlaveFactory& factory = ZoneSlaveFactory::Factory();
    terrain_ = factory.CreateClientTerrain(msg, *this);
    if (terrain_ == nullptr)
        throw Exception("Can Not Create Client Terrain : " + std::to_string(msg->sceneID));
    wayPoints_ = factory.CreateWayPointAstar(*data_);
    // Written as a negation so that NaN ends here too. With a width of 1 or less there are no
    // cells: SwapSpace does nothing, and a scene with areas raises in their OnInit.
    if (!(spaceDivSizeW_ > 1)) return;
    spaceDiv_ = std::make_unique<Helper::LayerSpaceDivision>(terrain_->TotalWidth(), terrain_->TotalHeight(),
                                                             spaceDivSizeW_);
    spaceDiv_->Init();
}

void LayerZone::SwapSpace(Helper::ILayerZoneEntity& entity, bool dirty) {
    if (spaceDiv_ == nullptr) return;
    const Vector3 position = entity.Position();
    spaceDiv_->SwapSpace(entity.CurrentCellNode(), position.X, position.Y, dirty);
}

// ---- Who is here

std::uint32_t LayerZone::ActorID() const {
    return actor_ != nullptr ? actor_->ObjectID() : 0;
}

Ref<LayerUnit> LayerZone::GetUnitByTemplateID(std::int32_t templateID) const {
    return registry_->ForEachObjects<LayerUnit>(
        [&](const LayerUnit& unit) { return unit.TemplateID() == templateID; });
}

Ref<LayerEditorUnit> LayerZone::GetUnitFlagByTemplateID(std::int32_t templateID) const {
    return registry_->ForEachFlags<LayerEditorUnit>(
        [&](const LayerEditorUnit& flag) { return flag.Data.UnitTemplateID == templateID; });
}

void LayerZone::RequireNoWalk() const {
    // Both callers check this before they change anything, so a refused call leaves the zone as it
    // was.
    if (isWalking_)
        throw InvalidOperationException("Nobody can enter or leave a zone while it updates its objects.");
}

void LayerZone::AddObject(const Ref<LayerZoneObject>& object) {
    RequireNoWalk();
    // The player's own unit is never replaced by a message about a normal unit.
    if (actor_ != nullptr && actor_->ObjectID() == object->ObjectID()) return;
    const auto player = object.As<LayerPlayer>();
    // Set before the old object goes, so listeners of ObjectLeave already see the new player.
    // RemoveObject compares objects, not ids, and so does not clear it again.
    if (player != nullptr) actor_ = player;
    // A repeated id replaces the object: a second message for id 7 first makes the old 7 leave, as
    // the registry would raise for a duplicate.
    RemoveObject(object->ObjectID());
    // A listener of ObjectLeave may have disposed of the zone.
    if (IsDisposed()) return;
    registry_->Add(object);
    if (auto* const entity = object->AsEntity()) SwapSpace(*entity, true);
    // By now the object is in the registry and in its cell, so OnAdded and the listeners can find
    // it there.
    object->OnAdded();
    ObjectEnter(*this, object);
    if (player != nullptr) ActorAdded(*this, player);
}

void LayerZone::RemoveObject(std::uint32_t id) {
    RequireNoWalk();
    const Ref<LayerZoneObject> object = registry_->RemoveObjectByKey(id);
    if (object == nullptr) return;
    movers_.clear();
    object->Dispose();
    // The object leaves its cell before ObjectLeave is raised, so a listener that searches the
    // cells does not meet it.
    if (auto* const entity = object->AsEntity(); entity && spaceDiv_)
        spaceDiv_->ClearSpace(entity->CurrentCellNode());
    ObjectLeave(*this, object);
    // Cleared last, so that during ObjectLeave a listener can still tell that the player's own
    // unit is leaving.
    if (actor_ == object) actor_ = nullptr;
}

}  // namespace Varnis::Game3D::Slave::Layer
