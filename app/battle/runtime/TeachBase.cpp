#include "app/battle/runtime/TeachBase.h"

#include <algorithm>

#include "app/battle/runtime/CommandBase.h"
#include "app/battle/runtime/FightBase.h"
#include "app/core/Log.h"
#include "framework/core/types/TypeInfo.h"
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/rules/match/TeachCommand.h"

namespace Fight {

using namespace Simulation;

namespace {

// Null for a step that is over.
const TeachData* FindItem(const Frame& frame, int id) {
    const Teach* const teach = frame.TryGetSingleton<Teach>();
    if (!teach || id == 0) return teach ? &teach->mainTeachData : nullptr;
    const auto items = frame.Heap().TryResolve(teach->branchTeachDatas);
    return items ? items.Find(id) : nullptr;
}

// Each lock once. OnlyTalk stands for all the others.
std::vector<TeachLockType> LocksOf(const Frame& frame, const TeachData& item) {
    using enum TeachLockType;
    std::vector<TeachLockType> locks;
    const auto add = [&](TeachLockType type) {
        if (std::ranges::find(locks, type) == locks.end()) locks.push_back(type);
    };
    if (const auto types = frame.Heap().TryResolve(item.lockTypes))
        for (const TeachLockType type : types) {
            if (type == OnlyTalk)
                for (const TeachLockType each : {CameraX, CameraY, Joystickt, Jump, Skill, UI}) add(each);
            else
                add(type);
        }
    return locks;
}

TeachShowData ShowDataOf(const Frame& frame, int id, const TeachData& item) {
    const auto values = frame.Heap().TryResolve(item.values);
    const bool hasArea = item.teachType == TeachType::EnterArea && values && values.Count() > 0;
    return {id, item.teachType, item.tableID, LocksOf(frame, item), item.show, hasArea ? values[0] : 0};
}

}  // namespace

TeachBase::TeachBase() {
    FightBase::Inst()->GameStartAction.Add<&TeachBase::OnStartGame>(this);
}

void TeachBase::SendCommand_NextStep() {
    CommandTeach_NextStep command;
    FightBase::Inst()->Command().Send(command);
}

void TeachBase::OnTeachChangeEvent(int id, TeachChangeEventType type) {
    TeachChangeData change{id, nullptr, nullptr};
    // Taken out, so that listeners hear only once that a step is over.
    if (const auto old = teachDataDic_.extract(id)) change.oldData = old.mapped();
    const Frame* const frame = FightBase::VerifiedFrame();
    const TeachData* const item =
        frame && type != TeachChangeEventType::remove ? FindItem(*frame, id) : nullptr;
    if (item) {
        change.newData = std::make_shared<TeachShowData>(ShowDataOf(*frame, id, *item));
        teachDataDic_[id] = change.newData;
    }
    std::string log = "==========TeachData==============";
    for (const auto& [number, data] : teachDataDic_)
        log += "\n" + std::string(Varnis::TypeOf<TeachType>().MemberOf(static_cast<int>(data->Type))->Name);
    Quen::Log().Info(log);
    TeachChangedAction(change);
}

Engine::Vector3 TeachBase::AreaPos(int areaID) {
    if (const Frame* const frame = FightBase::VerifiedFrame())
        for (const auto [entity, area] : frame->Walk<TeachArea>())
            if (const auto* const place = frame->TryGet<Lockstep::Transform3D>(entity);
                place && area->ID == areaID)
                return ToVector(place->Position);
    return {};
}

void TeachBase::OnStartGame() {
    teachDataDic_.clear();
}

}  // namespace Fight
