#include <algorithm>

#include "framework/core/collections/ArrayList.h"
#include "zone/data/Launches.schema.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/data/ZoneEvents.schema.h"

namespace Orbel::Data::Template {

Ref<ArrayList<Ref<IUnitTemplateAbility>>> UnitInfo::StandardAbilities() {
    auto abilities = MakeRef<ArrayList<Ref<IUnitTemplateAbility>>>();
    abilities->Add(MakeRef<UnitResourceAbility>());
    abilities->Add(MakeRef<UnitGuardAbility>());
    abilities->Add(MakeRef<UnitRecoverAbility>());
    abilities->Add(MakeRef<UnitMotionAbility>());
    abilities->Add(MakeRef<UnitSkillAbility>());
    abilities->Add(MakeRef<UnitInventoryAbility>());
    return abilities;
}

Ref<Misc::LaunchSkill> UnitSkillAbility::GetSkillByID(std::int32_t skillID) const {
    if (BaseSkillID != nullptr && BaseSkillID->SkillID == skillID) return BaseSkillID;
    if (Skills == nullptr) return nullptr;
    const auto found =
        std::ranges::find_if(*Skills, [=](const auto& skill) { return skill->SkillID == skillID; });
    return found != Skills->end() ? *found : nullptr;
}

Ref<ZoneEditor::UnitEvent> UnitEventTemplate::GetEvent(const Text& name) const {
    const auto found = std::ranges::find_if(*Events, [&](const auto& one) { return one->Name == name; });
    return found != Events->end() ? *found : nullptr;
}

}  // namespace Orbel::Data::Template
