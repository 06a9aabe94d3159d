#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Format.h"
#include "zone/data/Launches.schema.h"

namespace Orbel::Data::Misc {

using Varnis::Format;

std::string LaunchSkill::ToString() const {
    return Format("触发技能:{0}", SkillID);
}

std::string LaunchSpell::ToString() const {
    return Format("触发法术:{0} 数量:{1}", SpellID, Count);
}

std::string LaunchBuff::ToString() const {
    return Format("触发BUFF:{0}", BuffID);
}

std::string LaunchAura::ToString() const {
    return Format("开启光环:{0}", AuraID);
}

std::string LaunchEffect::ToString() const {
    return Format("触发特效:{0}", Name);
}

std::string AttackProp::ToString() const {
    return "攻击";
}

std::string StartMove::ToString() const {
    return Format("移动速度:{0}(每秒) 持续:{1}(毫秒)", SpeedSEC, KeepTimeMS);
}

std::string BlinkMove::ToString() const {
    return "闪现移动";
}

std::string ZeroGravityFlyOpt::ToString() const {
    return Format("{0}-{1}{2}", MinPosZ, MaxPosZ, IsRelativeMinMax ? "(相对位置)" : "");
}

std::string SummonUnit::ToString() const {
    return Format("召唤单位:{0} 数量:{1}", UnitTemplateID, Count);
}

std::string TeamFormation::ToString() const {
    return Format("阵型:{0}", TFormation);
}

std::string DropItem::ToString() const {
    return Format("道具掉落:{0} 掉率:{1}%", ItemTemplateID, DropPercent);
}

std::string DropItemList::ToString() const {
    return Format("道具掉落:{0}个物品中的一个", DropItems != nullptr ? DropItems->Count() : 0);
}

std::string InventoryItem::ToString() const {
    return Format("携带道具:{0}x{1}", ItemTemplateID, Count);
}

std::string UseItem::ToString() const {
    return Format("使用道具:{0}", ItemTemplateID);
}

std::string UnitAnimation::ToString() const {
    if (Name.IsNullOrEmpty()) return IBaseFuncData::ToString();
    return Format("动作名:{0} 播放速率:{1} 切换时长:{2}", Name, Speed, CrossTime);
}

std::string BaseKeyFrame::ToString() const {
    return Format("Frame: @{0}", FrameMS);
}

}  // namespace Orbel::Data::Misc
