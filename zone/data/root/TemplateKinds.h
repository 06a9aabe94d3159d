#pragma once

#include "zone/data/BuffTemplates.schema.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/UnitTemplates.schema.h"

namespace Orbel::Data::Template {

// Calls visit.operator()<T>(folder) for each kind of template, always in the same order. `folder` is the
// folder of the kind in a data root.
template <class Visit>
void ForEachKind(Visit&& visit) {
    visit.template operator()<UnitInfo>("units");
    visit.template operator()<SkillTemplate>("skills");
    visit.template operator()<SpellTemplate>("spells");
    visit.template operator()<BuffTemplate>("buffs");
    visit.template operator()<AuraTemplate>("auras");
    visit.template operator()<ItemTemplate>("items");
    visit.template operator()<UnitEventTemplate>("unit_events");
}

}  // namespace Orbel::Data::Template
