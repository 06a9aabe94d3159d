// What the zone does with messages, and how it asks the server.

#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Clock.h"
#include "zone/messages/All.schema.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/MessageHandlers.h"
#include "zone/replica/ZoneSlaveFactory.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/units/LayerSpell.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

// The reference is created on first use and never deleted, so the logger stays usable while other
// static objects are being destroyed at exit.
Log::Logger& ZoneLog() {
    static const auto& log = *new Ref<Log::Logger>(Log::LoggerFactory::GetLogger("ZoneClient"));
    return *log;
}

Log::Logger& RequestLog() {
    static const auto& log = *new Ref<Log::Logger>(Log::LoggerFactory::GetLogger("ZoneLayer.Request"));
    return *log;
}

}  // namespace

// Only queues the message. Once the zone is disposed of, new messages are dropped without an
// error.
void LayerZone::ProcessMessage(const Ref<Object>& msg) {
    if (!IsDisposed()) messages_.Enqueue(msg);
}

void LayerZone::ProcessMessage(const ArrayList<Ref<Object>>& messages) {
    if (!IsDisposed()) messages_.Enqueue(messages);
}

// Skips the queue, so this message takes effect before those that are still waiting for Update.
// Running keeps the zone in memory in case a listener drops the last reference to it.
void LayerZone::PreQueueEvent(const Ref<Object>& msg) {
    if (IsDisposed()) return;
    const Running running(*this);
    DoEvent(msg);
}

// Every message goes through here, whether queued, made by an object of the zone or unpacked by
// DoPack, which calls this function again for each event in the pack.
void LayerZone::DoEvent(const Ref<Object>& msg) {
    // Removes the sender at the end. By then, objects have taken what they need of it.
    struct Handled {
        // As a destructor, this runs on each way out: after the early return for special messages
        // and also when a handler throws. For a message that is no BattleNotify, the cast gives
        // null and nothing is done.
        ~Handled() {
            if (notify != nullptr) notify->sender = nullptr;
        }
        BattleNotify* notify;
    } const handled{dynamic_cast<BattleNotify*>(msg.Get())};

    // These functions raise events of their own, or none.
    static const auto& special = *new auto(MessageHandlers<LayerZone>()
                                               .On<&LayerZone::DoObjectNotify>()
                                               .On<&LayerZone::DoActorResponse>()
                                               .On<&LayerZone::DoPack>()
                                               .On<&LayerZone::DoServerStatus>());
    // The table is built once and shared by all zones, which is why Call gets the zone as an
    // argument. InitSceneData is virtual, so a variant's override is what runs.
    static const auto& handlers = *new auto(MessageHandlers<LayerZone>()
                                                .On<&LayerZone::DoPong>()
                                                .On<&LayerZone::InitSceneData>()
                                                .On<&LayerZone::DoLockActor>()
                                                .On<&LayerZone::DoSyncObjects>()
                                                .On<&LayerZone::DoSyncFlags>()
                                                .On<&LayerZone::DoAddUnit>()
                                                .On<&LayerZone::DoAddSpell>()
                                                .On<&LayerZone::DoAddItem>()
                                                .On<&LayerZone::DoRemoveObject>()
                                                .On<&LayerZone::DoSyncPos>()
                                                .On<&LayerZone::DoDecorationChanged>()
                                                .On<&LayerZone::DoFlagTagChanged>()
                                                .On<&LayerZone::DoSyncEnvironmentVar>()
                                                .On<&LayerZone::DoChangeBGM>()
                                                .On<&LayerZone::DoScriptFile>()
                                                .On<&LayerZone::DoScriptCommand>()
                                                .On<&LayerZone::DoGameOver>());
    // Must come first and return, or MessageReceived would be raised twice for object messages,
    // since DoObjectNotify raises it itself.
    if (special.Call(*this, msg)) return;
    // The result is not looked at, so listeners of MessageReceived also get messages that have no
    // handler here.
    handlers.Call(*this, msg);
    MessageReceived(*this, msg);
}

// ---- About one object

void LayerZone::DoObjectNotify(const Ref<ObjectNotify>& e) {
    // Holds a reference of its own, because a listener below may have the object removed while the
    // later lines still use it.
    const Ref<LayerZoneObject> object = GetObject(e->object_id);
    if (object == nullptr) {
        ZoneLog().WarnFormat("Can not find object : {0} {1}", e->object_id, e->GetType().FullName());
        return;
    }
    // The object changes first, then its own listeners are told, then those of the zone, so
    // listeners see the state after the message.
    object->DoEvent(e);
    object->OnDoEvent(*object, e);
    MessageReceived(*this, e);
    ObjectMessageReceived(*this, e, object);
}

void LayerZone::DoActorResponse(const Ref<ActorResponse>& e) {
    Ref<Request> request;
    {
        // Taking the request out under the lock decides who finishes it: either this answer or
        // FinishLateRequests, never both. The handler runs after the lock is released, so it does
        // not block other threads that send requests.
        const std::scoped_lock lock(requestLock_);
        request = requests_.RemoveByKey(e->MessageID());
    }
    // Null if nobody waits, for instance because the request has already timed out. The answer is
    // still passed on to its object below.
    if (request != nullptr) {
        request->response_ = e;
        request->Finish();
    }
    // The handler may have disposed of the zone.
    if (!IsDisposed()) DoObjectNotify(e);
}

// ---- About the connection

void LayerZone::DoPack(const Ref<PackNotify>& e) {
    for (const auto& event : *e->events) {
        // Checked before each event, since any of them can lead to a listener that disposes of the
        // zone. The rest of the pack is then dropped.
        if (IsDisposed()) return;
        if (event != nullptr) DoEvent(event);
    }
}

void LayerZone::DoServerStatus(const Ref<ServerStatusB2C>& e) {
    serverStatus_ = e;
}

void LayerZone::DoPong(const Ref<Pong>& e) {
    // Both times come from the client, so the server's clock does not matter. A ping stamped 10000
    // whose answer is handled at 10080 gives 80, including the time the answer waited in the
    // queue.
    currentPing_ = static_cast<std::int32_t>(CUtils::TickTimeMS() - e->ClientTimeDayOfMS);
}

// ---- Who comes, moves and leaves

void LayerZone::DoLockActor(const Ref<LockActorEvent>& e) {
    // Adds to the known variables or replaces them; those not listed keep their values. This
    // happens before the player is added, so listeners told of the player can already read them.
    if (e->CurrentZoneVars != nullptr)
        for (const auto& variable : *e->CurrentZoneVars) environmentVars_.Put(variable->Key, variable->Value);
    actorSyncMode_ = e->ClientSyncMode;
    // Without unit data, the message changes only the variables and the sync mode.
    if (e->UnitData == nullptr) return;
    const std::uint32_t id = e->UnitData->ObjectID;
    // The server may already have announced this unit as an ordinary one. It has to go before the
    // player object takes over the same ID.
    if (GetUnit(id) != nullptr) RemoveObject(id);
    if (IsDisposed()) return;
    if (const auto info = Templates().GetUnit(e->UnitData->TemplateID))
        AddObject(ZoneSlaveFactory::Factory().CreateClientActor(*this, info, e));
}

void LayerZone::DoSyncObjects(const Ref<SyncObjectsEvent>& e) {
    // Objects that the message does not list stay as they are; nothing is removed here.
    for (const auto& info : *e->Objects) {
        SyncObject(info);
        if (IsDisposed()) return;
    }
}

void LayerZone::SyncObject(const Ref<SyncObjectInfo>& info) {
    Ref<LayerZoneObject> object = GetObject(info->ObjectID);
    if (object == nullptr) {
        object = CreateObject(info);
        if (object == nullptr) {
            ZoneLog().ErrorFormat("SyncObject : Can Not Create Object : {0} as {1}", info->TemplateID,
                                  info->GetType().FullName());
            return;
        }
        AddObject(object);
    } else if (const auto unit = object.As<LayerUnit>(); unit != nullptr && info.As<SyncUnitInfo>()) {
        // Only units take more from the message than place and direction, which are set below for
        // new and known objects alike.
        unit->DoSyncInfo(*info.As<SyncUnitInfo>());
    } else if (!(object.As<LayerItem>() && info.As<SyncItemInfo>()) &&
               !(object.As<LayerSpell>() && info.As<SyncSpellInfo>())) {
        // The ID belongs to an object of another kind than the message says. This is only logged;
        // place and direction are still applied.
        ZoneLog().ErrorFormat("SyncObject : Unknow Unit : {0} as {1}", info->GetType().FullName(),
                              object->ToString());
    }
    object->ForceSyncPos(info->pos);
    object->InternalFaceTo(info->direction);
}

// Null if there is no such template.
Ref<LayerZoneObject> LayerZone::CreateObject(const Ref<SyncObjectInfo>& info) {
    ZoneSlaveFactory& factory = ZoneSlaveFactory::Factory();
    if (const auto unit = info.As<SyncUnitInfo>()) {
        if (const auto data = Templates().GetUnit(info->TemplateID))
            return factory.CreateClientUnit(*this, data, unit, nullptr);
    } else if (const auto item = info.As<SyncItemInfo>()) {
        if (const auto data = Templates().GetItem(info->TemplateID))
            return factory.CreateClientItem(*this, data, item, nullptr);
    } else if (const auto spell = info.As<SyncSpellInfo>()) {
        if (const auto data = Templates().GetSpell(info->TemplateID))
            return factory.CreateClientSpell(*this, data, spell, nullptr);
    }
    // Reached when the template is unknown or the info is none of the three kinds. SyncObject logs
    // the error.
    return nullptr;
}

void LayerZone::DoAddUnit(const Ref<AddUnitEvent>& e) {
    if (const auto info = Templates().GetUnit(e->Sync->TemplateID))
        AddObject(ZoneSlaveFactory::Factory().CreateClientUnit(*this, info, e->Sync, e));
}

void LayerZone::DoAddItem(const Ref<AddItemEvent>& e) {
    if (const auto info = Templates().GetItem(e->Sync->TemplateID))
        AddObject(ZoneSlaveFactory::Factory().CreateClientItem(*this, info, e->Sync, e));
}

void LayerZone::DoAddSpell(const Ref<AddSpellEvent>& e) {
    const auto info = Templates().GetSpell(e->spell_template_id());
    if (info == nullptr) return;
    // This event has no ready sync info as those for units and items do, so one is filled from its
    // fields for the factory.
    const auto syn = MakeRef<SyncSpellInfo>();
    syn->ObjectID = e->spell_id;
    syn->pos = e->spell_pos;
    syn->direction = e->direction;
    const auto spell = ZoneSlaveFactory::Factory().CreateClientSpell(*this, info, syn, e);
    spell->InternalFaceTo(e->direction);
    // Each of these is null if the zone does not know the object. They are set before AddObject,
    // so whoever learns of the spell through it finds them in place.
    spell->Sender = GetObject(e->sender_unit_id);
    spell->Launcher = GetUnit(e->launcher_unit_id);
    spell->Target = GetUnit(e->target_obj_id);
    spell->TargetPos = e->target_pos;
    AddObject(spell);
}

void LayerZone::DoRemoveObject(const Ref<RemoveObjectEvent>& e) {
    RemoveObject(e->object_id);
}

void LayerZone::DoSyncPos(const Ref<SyncPosEvent>& e) {
    serverTimeMS_ = e->PassTimeMS();
    // Forbids adding and removing objects during the loop, which keeps the plain pointers in
    // movers_ and `next` valid.
    const Walk walk(*this);
    const std::span<const UnitSyncPos> records = e->ReadUnitPosList().AsSpan();
    // Only grows. After a shorter message the entries at the end remain and can serve a longer one
    // later.
    if (movers_.size() < records.size()) movers_.resize(records.size());
    const auto find = [&](std::size_t index) -> LayerZoneObject* {
        // The loop looks one record ahead, so it asks for the index after the last; with no
        // records, the first call does so too.
        if (index == records.size()) return nullptr;
        Mover& mover = movers_[index];
        const std::uint32_t id = records[index].ID();
        // The lookup is saved if the same ID stood at this index last time. An entry without an
        // object is looked up again, as the object may have arrived since.
        if (mover.Object == nullptr || mover.Id != id) mover = {id, GetObject(id).Get()};
        __builtin_prefetch(mover.Object);
        return mover.Object;
    };
    // Objects lie far apart in memory, so the next one is fetched while the present one is handled.
    LayerZoneObject* next = find(0);
    for (std::size_t i = 0; i < records.size(); ++i) {
        // With records for 7, 8 and 9, the first round fetches 8 and handles 7, the second fetches
        // 9 and handles 8, and the third gets null and handles 9.
        LayerZoneObject* const object = std::exchange(next, find(i + 1));
        if (object == nullptr) continue;
        object->SyncPos(records[i]);
        if (IsDisposed()) return;
    }
}

// ---- The markers of the scene

void LayerZone::DoSyncFlags(const Ref<SyncFlagsEvent>& e) {
    for (const auto& [name, tag] : *e->ChangedTags) {
        if (const auto flag = GetFlag(name)) SetFlagTag(*flag, tag);
        if (IsDisposed()) return;
    }
    registry_->ForEachFlags<LayerEditorDecoration>([&](LayerEditorDecoration& decoration) {
        // The message names only the closed decorations, so each one it does not name is enabled.
        SetDecoration(decoration, !e->ClosedDecorations->Contains(decoration.EditorData()->Name));
        // Returning true ends the visit.
        return IsDisposed();
    });
}

void LayerZone::DoDecorationChanged(const Ref<DecorationChangedEvent>& e) {
    if (const auto decoration = GetFlag<LayerEditorDecoration>(e->Name))
        SetDecoration(*decoration, e->Enable);
}

void LayerZone::DoFlagTagChanged(const Ref<FlagTagChangedEvent>& e) {
    const auto flag = GetFlag(e->Name);
    // An unchanged tag raises no FlagTagChanged here, whereas DoSyncFlags sets each listed tag
    // without comparing.
    if (flag != nullptr && flag->Tag() != e->Tag) SetFlagTag(*flag, e->Tag);
}

void LayerZone::SetDecoration(LayerEditorDecoration& decoration, bool enable) {
    // The new state is stored before the event is raised, and the event comes only if the state
    // differs.
    if (std::exchange(decoration.enable_, enable) != enable) DecorationChanged(*this, decoration);
}

void LayerZone::SetFlagTag(LayerFlag& flag, const Text& tag) {
    flag.tag_ = tag;
    FlagTagChanged(*this, flag);
}

// ---- About the zone as a whole

void LayerZone::DoSyncEnvironmentVar(const Ref<SyncEnvironmentVarEvent>& e) {
    environmentVars_.Put(e->Key, e->Value);
}

void LayerZone::DoChangeBGM(const Ref<ChangeBGMEvent>& e) {
    OnChangeBGM(*this, e->FileName);
}

void LayerZone::DoScriptFile(const Ref<DoScriptEvent>& e) {
    OnScriptFile(*this, e->ScriptFileName);
}

void LayerZone::DoScriptCommand(const Ref<ScriptCommandEvent>& e) {
    OnScriptCommand(*this, e->message);
}

void LayerZone::DoGameOver(const Ref<GameOverEvent>& e) {
    GameOver(*this, e->WinForce, e->message);
}

// ---- Asking the server

LayerZone::Request::Request(Ref<ActorRequest> message, std::int32_t messageID, OnResponseHandler handler,
                            std::int32_t timeOutMS)
    : RequestMessage(std::move(message)),
      MessageID(messageID),
      TimeOutMS(timeOutMS),
      SendTime(CUtils::TickTimeMS()),
      handler_(std::move(handler)) {}

// The caller sets the answer or the time-out mark first, because the handler reads them. Emptying
// handler_ before the call rules out a second one and frees what the handler captured once it
// returns.
void LayerZone::Request::Finish() {
    try {
        std::exchange(handler_, nullptr)(*this);
    } catch (const std::exception& error) {
        RequestLog().Error(error.what(), error);
    }
}

void LayerZone::SendAction(const Ref<BattleAction>& action) {
    if (LayerClient != nullptr) LayerClient->SendAction(action);
}

void LayerZone::SendRequest(const Ref<ActorRequest>& msg, OnResponseHandler handler, std::int32_t timeOutMS) {
    if (IsDisposed()) return;
    if (handler) {
        // The request is stored before the message is sent, so even a very quick answer finds it.
        // The lock also guards the counter; the first ID is 1.
        const std::scoped_lock lock(requestLock_);
        const std::int32_t id = ++lastMessageID_;
        requests_.Add(id, MakeRef<Request>(msg, id, std::move(handler), timeOutMS));
        msg->SetMessageID(id);
    }
    // Without a listener nothing is sent, but a stored request stays and later ends as timed out.
    SendAction(msg);
}

void LayerZone::FinishLateRequests() {
    const auto late = pool_.AllocList<Ref<Request>>();
    {
        const std::int64_t now = CUtils::TickTimeMS();
        const std::scoped_lock lock(requestLock_);
        // A request sent at 1000 with a time-out of 500 still waits at 1500 and is late from 1501
        // on.
        for (const auto& request : requests_.Values())
            if (request->EndTime() < now) late->Add(request);
        // A second loop, so that the map does not change while its values are being visited.
        for (const auto& request : *late) requests_.Remove(request->MessageID);
    }
    for (const auto& request : *late) {
        request->isTimeOut_ = true;
        request->Finish();
        // The handlers of the remaining late requests are then not called.
        if (IsDisposed()) return;
    }
}

}  // namespace Varnis::Game3D::Slave::Layer
