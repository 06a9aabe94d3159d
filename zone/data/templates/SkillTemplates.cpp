#include <algorithm>
#include <numeric>
#include <string_view>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Format.h"
#include "zone/data/Definitions.schema.h"
#include "zone/data/SkillTemplates.schema.h"

namespace Orbel::Data::Template {

using Varnis::Format;

float SkillTemplate::AttackRange() const {
    return AttackShape->AttackRange;
}

float SkillTemplate::AttackAngle() const {
    return AttackShape->IsShapeFan() ? AttackShape->AttackAngle : 0;
}

std::int32_t SkillTemplate::ActionQueueTimeMS() const {
    const std::vector<std::int32_t> times = ActionQueueTimeArray();
    return std::accumulate(times.begin(), times.end(), 0);
}

std::vector<std::int32_t> SkillTemplate::ActionQueueTimeArray() const {
    std::vector<std::int32_t> times;
    for (const auto& action : *ActionQueue) times.push_back(action->TotalTimeMS());
    return times;
}

Ref<UnitActionData> SkillTemplate::GetActionByName(const Text& name) const {
    const auto found =
        std::ranges::find_if(*ActionQueue, [&](const auto& action) { return action->ActionName() == name; });
    return found != ActionQueue->end() ? *found : nullptr;
}

std::string UnitActionData_StatusChange::ToString() const {
    const std::pair<bool, std::string_view> flags[] = {
        {IsCancelable, "移动可取消,"},      {IsCancelableBySkill, "技能可取消,"}, {IsNoneBlock, "霸体,"},
        {IsNoneTouch, "无碰撞,"},           {IsFaceToTarget, "面向目标,"},        {IsInvisible, "隐身,"},
        {IsControlMoveable, "可控制移动,"}, {IsControlFaceable, "可控制转向,"},
    };
    std::string text;
    for (const auto& [isSet, name] : flags)
        if (isSet) text += name;
    return text;
}

Text UnitActionData::ActionName() const {
    return Action != nullptr ? Action->ActionName : nullptr;
}

std::int32_t UnitActionData::TotalTimeMS() const {
    return Action != nullptr ? Action->TimeMS : 0;
}

std::string UnitActionData::ToString() const {
    return Format("动作: {0} ({1}(毫秒))", ActionName(), TotalTimeMS());
}

bool UnitActionData_AttackShape::IsShapeStrip() const {
    return !IsSingle() && !IsShapeFan() && AShape != Shape::Round;
}

std::string UnitActionData_AttackShape::ToString() const {
    return Format("重定向攻击范围:{0}", AShape);
}

std::string UnitActionData_ThrowTarget::ToString() const {
    return "重定向攻击范";
}

bool SpellTemplate::IsShapeStrip() const {
    using enum SpellTemplate_Shape;
    return BodyShape == Circle ||
           (IsShapeDistance() && BodyShape != LineToTarget && BodyShape != LineToStart);
}

bool SpellTemplate::IsShapeDistance() const {
    using enum SpellTemplate_Shape;
    switch (BodyShape) {
        case Strip:
        case StripRay:
        case StripRayTouchEnd:
        case LineToTarget:
        case LineToStart:
        case RectStrip:
        case RectStripRay:
        case WideStrip:
            return true;
        default:
            return false;
    }
}

bool SpellTemplate::IsMoveable() const {
    using enum SpellTemplate_MotionType;
    return IsAOE() || MType == Straight || MType == Missile || MType == Cannon || MType == SeekerMissile ||
           MType == Forward;
}

bool SpellTemplate::IsBinding() const {
    return MType == MotionType::Chain || !IsLaunchSpellEventSyncPos();
}

bool SpellTemplate::IsSeekingTarget() const {
    return MType == MotionType::SeekerMissile || MType == MotionType::SeekerSelectTarget;
}

bool SpellTemplate::IsAOE() const {
    using enum SpellTemplate_MotionType;
    return MType == AOE || MType == AOE_Binding || MType == AOE_BindingTarget;
}

bool SpellTemplate::IsNeedTarget() const {
    using enum SpellTemplate_MotionType;
    return MType == Missile || MType == Binding || MType == BindingTarget || MType == SelectTarget ||
           MType == Chain;
}

bool SpellTemplate::IsLaunchSpellEventSyncPos() const {
    using enum SpellTemplate_MotionType;
    return MType != Binding && MType != BindingTarget && MType != AOE_Binding && MType != AOE_BindingTarget;
}

}  // namespace Orbel::Data::Template
