#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/MessageQueue.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/time/TimeInterval.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "framework/core/util/Random.h"
#include "framework/io/stream/IExternalizable.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/replica/ILayerZoneEntity.h"
#include "zone/replica/LayerObjectMap.h"
#include "zone/replica/Names.h"
#include "zone/replica/space/LayerSpaceDivision.h"
#include "zone/replica/space/Nearest.h"
#include "zone/replica/terrain/ILayerZoneTerrain.h"

namespace Orbel::Data::Message {
struct ActorRequest;
struct ActorResponse;
struct AddItemEvent;
struct AddSpellEvent;
struct AddUnitEvent;
struct ChangeBGMEvent;
struct ClientEnterScene;
struct DecorationChangedEvent;
struct DoScriptEvent;
struct FlagTagChangedEvent;
struct GameOverEvent;
struct LockActorEvent;
struct PackNotify;
struct Pong;
struct RemoveObjectEvent;
struct ScriptCommandEvent;
struct ServerStatusB2C;
struct SyncEnvironmentVarEvent;
struct SyncFlagsEvent;
struct SyncObjectInfo;
struct SyncObjectsEvent;
struct SyncPosEvent;
enum class SyncMode : std::uint8_t;
}  // namespace Orbel::Data::Message

namespace Varnis::Game3D::Slave::Layer {

class LayerEditorUnit;

// Sends the player's actions to the server.
class ILayerZoneListener {
public:
    virtual ~ILayerZoneListener() = default;
    virtual void SendAction(const Ref<BattleAction>& action) = 0;
};

// A zone as a client knows it. The messages of the server say which scene it is and what is in it; between
// messages, everything moves on by itself.
//
//     zone->ProcessMessage(message);    // from any thread
//     zone->BeginUpdate(intervalMS);    // once a frame, on one thread: tasks, and what objects want to do
//     zone->Update();                   // messages, objects, timers
//
// If a message causes an error, Update raises it, and all other messages that had come before that call are
// lost. The zone handles later ones as usual.
//
// Any listener or task may dispose of the zone. Then no more messages, objects or events are handled. The
// objects of the zone stay in memory until the current call returns.
class LayerZone : public Disposable, public std::enable_shared_from_this<LayerZone> {
public:
    class Request;
    using OnResponseHandler = std::function<void(const Request&)>;

    // A request to the server. Its handler is called once, unless the zone ends first. Errors in the handler
    // are logged.
    class Request {
    public:
        Request(Ref<ActorRequest> message, std::int32_t messageID, OnResponseHandler handler,
                std::int32_t timeOutMS);

        const Ref<ActorRequest> RequestMessage;
        const std::int32_t MessageID;
        const std::int32_t TimeOutMS;
        // In milliseconds, see CUtils::TickTimeMS.
        const std::int64_t SendTime;
        std::int64_t EndTime() const noexcept { return SendTime + TimeOutMS; }

        bool IsTimeOut() const noexcept { return isTimeOut_; }
        // Null if there was no answer.
        const Ref<ActorResponse>& ResponseMessage() const noexcept { return response_; }

    private:
        friend LayerZone;

        void Finish();

        OnResponseHandler handler_;
        bool isTimeOut_ = false;
        Ref<ActorResponse> response_;
    };

    static TypeAllocRecorder& Alloc();
    static int ActiveZoneLayerCount() { return Alloc().ActiveCount(); }
    static int AllocZoneLayerCount() { return Alloc().AllocCount(); }

    // ZoneSlaveFactory calls this. `client` may be null. The zone is counted as `className`, a literal.
    LayerZone(Ref<EditorTemplates> dataroot, ILayerZoneListener* client,
              std::string_view className = "LayerZone");
    ~LayerZone() override;

    // ---- Messages

    // The next Update handles the messages. Any thread may call these two functions.
    void ProcessMessage(const Ref<Object>& msg);
    void ProcessMessage(const ArrayList<Ref<Object>>& messages);
    // Handles a message at once. For messages that objects of this zone make themselves.
    void PreQueueEvent(const Ref<Object>& msg);

    // Null when there is no connection to send anything.
    ILayerZoneListener* LayerClient;
    void SendAction(const Ref<BattleAction>& action);
    // The handler gets the answer or, some time after `timeOutMS`, a request that is IsTimeOut. Without a
    // handler, an answer is not waited for.
    void SendRequest(const Ref<ActorRequest>& msg, OnResponseHandler handler, std::int32_t timeOutMS);

    // ---- Frames

    void BeginUpdate(std::int32_t intervalMS);
    void Update();

    // The next BeginUpdate runs the task. Any thread may call this.
    void QueueTask(std::function<void(LayerZone&)> task);
    // Adds a timer of this zone; see TimeTaskQueue. Null after the zone is disposed of.
    Ref<TimeTaskMS> AddTimeTask(std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                                TickHandler handler);
    Ref<TimeTaskMS> AddTimeDelayMS(std::int32_t delayMS, TickHandler handler) {
        return AddTimeTask(0, delayMS, 0, std::move(handler));
    }
    Ref<TimeTaskMS> AddTimePeriodicMS(std::int32_t intervalMS, TickHandler handler) {
        return AddTimeTask(intervalMS, 0, 0, std::move(handler));
    }

    // The length of this frame.
    std::int32_t CurrentIntervalMS() const noexcept { return currentIntervalMS_; }
    // The sum of all frames, and the last time that the server has sent.
    std::int64_t LocalTimeMS() const noexcept { return localTimeMS_; }
    std::int64_t ServerTimeMS() const noexcept { return serverTimeMS_; }
    // The time between a ping and its answer, in milliseconds.
    std::int32_t CurrentPing() const noexcept { return currentPing_; }

    // ---- What the server has said of the zone

    // Whether there is a scene. Without a scene, only tasks and timers run.
    bool IsLoaded() const noexcept { return isLoaded_; }
    const Text& ZoneUUID() const noexcept { return zoneUUID_; }
    // Null without a scene. So are CFG, Terrain3D and WayPoints.
    const Ref<SceneData>& Data() const noexcept { return data_; }
    // 0 without a scene.
    std::int32_t SceneID() const;
    const Text& ServerResourceVersion() const noexcept { return serverResourceVersion_; }
    const Text& ClientResourceVersion() const { return Templates().ResourceVersion; }
    // Data of this variant of the game. May be null.
    const Ref<IO::ISerializable>& LayerInitData() const noexcept { return layerInitData_; }
    float Gravity() const noexcept { return gravity_; }
    float StepHeight() const noexcept { return stepHeight_; }
    // May be null.
    const Ref<ServerStatusB2C>& ServerStatus() const noexcept { return serverStatus_; }
    // Who moves the own player: this client, unless the server says otherwise.
    SyncMode ActorSyncMode() const noexcept { return actorSyncMode_; }
    void SetActorSyncMode(SyncMode mode) noexcept { actorSyncMode_ = mode; }

    // Null if the variable was never set.
    Value GetEnvironmentVar(const Text& key) const { return environmentVars_.Get(key); }
    const HashMap<Text, Value>& EnvironmentVars() const noexcept { return environmentVars_; }

    // ---- Settings

    const Ref<EditorTemplates>& DataRoot() const noexcept { return dataRoot_; }
    TemplateManager& Templates() const { return dataRoot_->Templates(); }
    // Null without a scene.
    const Ref<Config>& CFG() const noexcept { return config_; }

    // A unit that is shown farther than this (metres) from its place on the server is moved there at once.
    float AsyncUnitPosModifyMaxRange() const noexcept { return modifyMaxRange_; }
    // A unit that is nearer than this (metres) to its place on the server may stay where it is.
    float AsyncUnitPosModifyMinRange() const noexcept { return modifyMinRange_; }
    // The smallest distance of a frame that counts as a movement.
    float MinStep() const noexcept { return minStep_; }
    // The angle in radians between the player's direction and an obstacle from which on the player slides
    // past it.
    float ElasticAngle() const noexcept { return elasticAngle_; }
    float ElasticAngle2() const noexcept { return elasticAngle_ * 2; }

    Random& RandomN() noexcept { return random_; }
    // For temporary lists. Only the thread of the zone may use it.
    AbstractCollectionPool& ObjectPool() noexcept { return pool_; }

    // ---- Objects. Null if there is none.

    // The own player.
    const Ref<LayerPlayer>& Actor() const noexcept { return actor_; }
    std::uint32_t ActorID() const;

    const LayerObjectMap& Registry() const noexcept { return *registry_; }
    const LayerObjectMap::ById<LayerZoneObject>& Objects() const { return registry_->Objects(); }
    const LayerObjectMap::ById<LayerUnit>& Units() const { return registry_->Units(); }
    const LayerObjectMap::ById<LayerSpell>& Spells() const { return registry_->Spells(); }
    const LayerObjectMap::ById<LayerItem>& Items() const { return registry_->Items(); }
    const LayerObjectMap::ByName<LayerFlag>& Flags() const { return registry_->Flags(); }

    Ref<LayerZoneObject> GetObject(std::uint32_t objID) const { return Objects().Get(objID); }
    template <class T>
    Ref<T> GetObject(std::uint32_t objID) const {
        return GetObject(objID).template As<T>();
    }
    Ref<LayerUnit> GetUnit(std::uint32_t objID) const { return Units().Get(objID); }
    Ref<LayerUnit> GetUnitByTemplateID(std::int32_t templateID) const;
    Ref<LayerUnit> GetPlayerUnit(const Text& uuid) const { return registry_->Players().Get(uuid); }
    Ref<LayerFlag> GetFlag(const Text& name) const { return Flags().Get(name); }
    template <class T>
    Ref<T> GetFlag(const Text& name) const {
        return GetFlag(name).template As<T>();
    }
    Ref<LayerEditorUnit> GetUnitFlagByTemplateID(std::int32_t templateID) const;

    // ---- The ground

    const Ref<ILayerZoneTerrain>& Terrain3D() const noexcept { return terrain_; }
    // Null if the server has sent no size for its cells.
    const std::unique_ptr<Helper::LayerSpaceDivision>& SpaceDiv() const noexcept { return spaceDiv_; }
    // The length of a cell's side.
    float SpaceDivSizeW() const noexcept { return spaceDivSizeW_; }
    int SpaceXCount() const noexcept { return spaceDiv_ != nullptr ? spaceDiv_->SpaceXCount() : 0; }
    int SpaceYCount() const noexcept { return spaceDiv_ != nullptr ? spaceDiv_->SpaceYCount() : 0; }
    // Finds ways between the points of the scene, along the links that designers have drawn. Null without a
    // scene.
    const Ref<WayPointAstar>& WayPoints() const noexcept { return wayPoints_; }
    // Puts an object into the cell of its present place.
    void SwapSpace(Helper::ILayerZoneEntity& entity, bool dirty);

    // ---- What is near
    //
    // These functions visit all objects in the cells around a place. Some of them may be farther away, and
    // without a space division all objects of the zone are visited, so the visitor has to check the distance.
    // If a visitor returns true, the search ends with this object; otherwise the result is null. Visitors
    // must not add or remove objects.

    template <class T, class Visitor>
    T* ForEachNearObjects(float x, float y, Visitor visitor) const {
        if (SpaceDiv() != nullptr) return SpaceDiv()->ForEachNearObjects<T>(x, y, std::ref(visitor));
        return Registry().ForEachObjects<T>(std::ref(visitor)).Get();
    }
    template <class T, class Visitor>
    T* ForEachNearObjects(float x, float y, float r, Visitor visitor) const {
        if (SpaceDiv() != nullptr) return SpaceDiv()->ForEachNearObjects<T>(x, y, r, std::ref(visitor));
        return Registry().ForEachObjects<T>(std::ref(visitor)).Get();
    }
    // From any two opposite corners.
    template <class T, class Visitor>
    T* ForEachNearObjectsRect(float x1, float y1, float x2, float y2, Visitor visitor) const {
        if (SpaceDiv() != nullptr)
            return SpaceDiv()->ForEachNearObjectsRect<T>(x1, y1, x2, y2, std::ref(visitor));
        return Registry().ForEachObjects<T>(std::ref(visitor)).Get();
    }
    // Visits what blocks the way like a wall: units near the place, and all decorations, since these may be
    // large.
    Helper::ILayerZoneEntity* ForEachNearStaticBlock(
        float x, float y, float r, const BreakPredicate<Helper::ILayerZoneEntity&>& visitor) const;

    // The nearest unit of the class T for which `select` is true.
    template <class T, class Select>
    T* GetNearUnit(const Vector3& pos, float range, Select select) const {
        Helper::Nearest<T> nearest(pos, range);
        ForEachNearObjects<T>(pos.X, pos.Y, range, [&](T& unit) {
            if (select(unit)) nearest(unit);
        });
        return nearest.Get();
    }
    LayerUnit* GetNearTarget(const LayerPlayer& owner, float range, CastTarget expect) const;
    // Whether a skill or spell for `expectTarget` may hit the target.
    virtual bool IsAttackable(const LayerUnit& src, const LayerUnit& target, CastTarget expectTarget) const;
    // Appends all units that the skill can reach from the place of `src`.
    void GetSkillAttackableUnits(const LayerUnit& src, const SkillTemplate& skill,
                                 std::vector<LayerUnit*>& list) const;

    // With `no_touch`, the player does not have to touch the item.
    virtual bool IsPickableItem(const LayerPlayer& owner, const LayerItem& item, bool no_touch) const;
    LayerItem* GetNearPickableItem(const LayerPlayer& owner, float range, bool no_touch) const;
    // An item of this template. The player does not have to touch it.
    LayerItem* GetNearPickableItem(const LayerPlayer& owner, float range, std::int32_t itemTemplateID) const;

    // Whether the unit is inside the ground.
    bool TouchMap(const LayerUnit& unit) const;
    // Whether `s` touches `d`, either here or if `s` stood at `pos`.
    static bool TouchObject2(const Helper::ILayerZoneEntity& s, const Helper::ILayerZoneEntity& d) {
        return TryTouchObject2(s, s.Position(), d);
    }
    static bool TryTouchObject2(const Helper::ILayerZoneEntity& s, const Vector3& pos,
                                const Helper::ILayerZoneEntity& d);
    // The object that the unit touches. Null if there is none.
    LayerUnit* TouchUnit(const LayerUnit& src) const;
    LayerUnit* TryTouchUnit(const LayerUnit& src, const Vector3& pos) const;
    Helper::ILayerZoneEntity* TouchStaticBlock(const LayerUnit& src) const;
    // Looks among the objects near `pos` for one that the unit touches where it stands.
    Helper::ILayerZoneEntity* TryTouchStaticBlock(const LayerUnit& src, const Vector3& pos) const;

    // The area that covers a place. Null if there is none, or no space division.
    LayerEditorArea* GetAreaByPos(const Vector3& pos) const;
    // These functions search the markers of the class T, in the order of the registry.
    template <class T, class Predicate>
    T* FindFlag(Predicate predicate) const {
        return Registry().ForEachFlags<T>([&](T& flag) { return static_cast<bool>(predicate(flag)); }).Get();
    }
    template <class T, class Ability>
    T* FindFlagWithAbility() const {
        return FindFlag<T>(
            [](const T& flag) { return flag.EditorData()->template GetAbilityOf<Ability>() != nullptr; });
    }
    template <class T, class Predicate>
    std::vector<T*> FindFlags(Predicate predicate) const {
        std::vector<T*> found;
        Registry().ForEachFlags<T>([&](T& flag) {
            if (predicate(flag)) found.push_back(&flag);
        });
        return found;
    }
    // Null if there is none.
    template <class T, class Predicate>
    T* FindRandomFlag(Random& random, Predicate predicate) const {
        const std::vector<T*> found = FindFlags<T>(predicate);
        return found.empty() ? nullptr
                             : found[static_cast<std::size_t>(random.Next(static_cast<int>(found.size())))];
    }
    template <class T, class Predicate>
    T* GetNearZoneFlag(const Vector3& pos, Predicate select) const {
        Helper::Nearest<T> nearest(pos);
        Registry().ForEachFlags<T>([&](T& flag) {
            if (select(flag)) nearest(flag);
        });
        return nearest.Get();
    }

    // ---- Events

    Event<LayerZone&> LayerInit;
    Event<LayerZone&, const Ref<LayerPlayer>&> ActorAdded;
    Event<LayerZone&, const Ref<LayerZoneObject>&> ObjectEnter;
    // The object has already been disposed of.
    Event<LayerZone&, const Ref<LayerZoneObject>&> ObjectLeave;
    Event<LayerZone&, LayerEditorDecoration&> DecorationChanged;
    Event<LayerZone&, LayerFlag&> FlagTagChanged;
    // Raised after a message was handled, except for packs and for ServerStatusB2C.
    Event<LayerZone&, const Ref<Object>&> MessageReceived;
    Event<LayerZone&, const Ref<ObjectNotify>&, const Ref<LayerZoneObject>&> ObjectMessageReceived;
    Event<LayerZone&, std::int32_t /* winForce */, const Text& /* message */> GameOver;
    Event<LayerZone&, const Text& /* message */> OnScriptCommand;
    Event<LayerZone&, const Text& /* filename */> OnScriptFile;
    Event<LayerZone&, const Text& /* filename */> OnChangeBGM;
    void clearEvents();

protected:
    // ---- For variants of the game

    // Null if there is no such scene.
    virtual Ref<SceneData> LoadSceneData(const ClientEnterScene& msg);
    virtual void InitSceneData(const Ref<ClientEnterScene>& msg);
    virtual void InitTerrain(const Ref<ClientEnterScene>& msg);

    void Disposing() override;

private:
    // Exists during every call that works with the content of the zone. A listener may dispose of the zone
    // and drop the last reference to it during the call.
    class Running {
    public:
        explicit Running(LayerZone& zone);
        Running(const Running&) = delete;
        Running& operator=(const Running&) = delete;
        ~Running();

    private:
        LayerZone& zone_;
        const std::shared_ptr<LayerZone> held_;
    };

    // Exists during a loop over objects. Objects cannot be added or removed then.
    class Walk {
    public:
        explicit Walk(LayerZone& zone) : zone_(zone), before_(std::exchange(zone.isWalking_, true)) {}
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        ~Walk() { zone_.isWalking_ = before_; }

    private:
        LayerZone& zone_;
        const bool before_;
    };

    // ---- What messages do

    void DoEvent(const Ref<Object>& msg);
    void DoObjectNotify(const Ref<ObjectNotify>& e);
    void DoActorResponse(const Ref<ActorResponse>& e);
    void DoPack(const Ref<PackNotify>& e);
    void DoServerStatus(const Ref<ServerStatusB2C>& e);
    void DoPong(const Ref<Pong>& e);
    void DoLockActor(const Ref<LockActorEvent>& e);
    void DoSyncObjects(const Ref<SyncObjectsEvent>& e);
    void DoSyncFlags(const Ref<SyncFlagsEvent>& e);
    void DoAddUnit(const Ref<AddUnitEvent>& e);
    void DoAddSpell(const Ref<AddSpellEvent>& e);
    void DoAddItem(const Ref<AddItemEvent>& e);
    void DoRemoveObject(const Ref<RemoveObjectEvent>& e);
    void DoSyncPos(const Ref<SyncPosEvent>& e);
    void DoDecorationChanged(const Ref<DecorationChangedEvent>& e);
    void DoFlagTagChanged(const Ref<FlagTagChangedEvent>& e);
    void DoSyncEnvironmentVar(const Ref<SyncEnvironmentVarEvent>& e);
    void DoChangeBGM(const Ref<ChangeBGMEvent>& e);
    void DoScriptFile(const Ref<DoScriptEvent>& e);
    void DoScriptCommand(const Ref<ScriptCommandEvent>& e);
    void DoGameOver(const Ref<GameOverEvent>& e);

    void SyncObject(const Ref<SyncObjectInfo>& info);
    Ref<LayerZoneObject> CreateObject(const Ref<SyncObjectInfo>& info);
    void SetDecoration(LayerEditorDecoration& decoration, bool enable);
    void SetFlagTag(LayerFlag& flag, const Text& tag);

    void AddObject(const Ref<LayerZoneObject>& object);
    void RemoveObject(std::uint32_t id);
    void RequireNoWalk() const;

    void FinishLateRequests();

    // Frees the content of a zone that was disposed of.
    void Release();

    // Calls action(object) for each object, until the zone is disposed of.
    template <class Action>
    void ForEachObject(const Action& action);

    const std::string_view className_;
    Ref<EditorTemplates> dataRoot_;
    SingleThreadCollectionPool pool_;
    Random random_;

    std::int32_t currentIntervalMS_ = 0;
    std::int32_t currentPing_ = 0;
    std::int64_t localTimeMS_ = 0;
    std::int64_t serverTimeMS_ = 0;

    bool isLoaded_ = false;
    SyncMode actorSyncMode_;
    Text zoneUUID_ = "";
    Text serverResourceVersion_;
    Ref<SceneData> data_;
    Ref<Config> config_;
    Ref<IO::ISerializable> layerInitData_;
    Ref<ServerStatusB2C> serverStatus_;
    HashMap<Text, Value> environmentVars_;

    float gravity_ = 0;
    float stepHeight_ = 0;
    float minStep_ = 0;
    float elasticAngle_ = 0;
    float modifyMaxRange_ = 0;
    float modifyMinRange_ = 0;
    float spaceDivSizeW_ = 0;

    std::unique_ptr<LayerObjectMap> registry_;
    // The objects of the last message with places, in its order, since mostly the same ones move again.
    // Emptied when an object leaves.
    struct Mover {
        std::uint32_t Id = 0;
        LayerZoneObject* Object = nullptr;
    };
    std::vector<Mover> movers_;
    Ref<LayerPlayer> actor_;
    Ref<ILayerZoneTerrain> terrain_;
    std::unique_ptr<Helper::LayerSpaceDivision> spaceDiv_;
    Ref<WayPointAstar> wayPoints_;

    MessageQueue<Ref<Object>> messages_;
    MessageQueue<std::function<void(LayerZone&)>> tasks_;
    TimeTaskQueue timeTasks_{pool_};

    Monitor requestLock_;
    HashMap<std::int32_t, Ref<Request>> requests_;
    std::int32_t lastMessageID_ = 0;
    TimeInterval<> requestLooks_{2000};

    // How many calls are working with the content of the zone, and whether one of them loops over its
    // objects.
    int running_ = 0;
    bool isWalking_ = false;
};

}  // namespace Varnis::Game3D::Slave::Layer
