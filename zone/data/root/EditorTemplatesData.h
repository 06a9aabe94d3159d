#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "zone/data/root/TemplateManager.h"

namespace Orbel::Data::ZoneEditor {

// The class in one of the maps below.
template <class Map>
using TemplateOf = typename std::remove_cvref_t<Map>::ValueType::Element;

// All that a data root holds at a moment, for tools that check or save it. It shares the objects, and keeps
// maps of its own.
struct EditorTemplatesData {
    EditorTemplatesData() = default;
    EditorTemplatesData(const Template::TemplateManager& templates,
                        const std::vector<Ref<SceneData>>& scenes);

    Ref<Template::Config> DefaultConfig;
    Ref<ICommonConfig> ExtCFG;
    Ref<Misc::TerrainDefinitionMap> DefaultTerrainDefinitions;
    Ref<Misc::UnitActionDefinitionMap> DefaultUnitActionDefinitions;
    // By id.
    HashMap<std::int32_t, Ref<Template::UnitInfo>> Units;
    HashMap<std::int32_t, Ref<Template::SkillTemplate>> Skills;
    HashMap<std::int32_t, Ref<Template::SpellTemplate>> Spells;
    HashMap<std::int32_t, Ref<Template::BuffTemplate>> Buffs;
    HashMap<std::int32_t, Ref<Template::AuraTemplate>> Auras;
    HashMap<std::int32_t, Ref<Template::ItemTemplate>> Items;
    HashMap<std::int32_t, Ref<Template::UnitEventTemplate>> UnitEvents;
    HashMap<std::int32_t, Ref<SceneData>> Scenes;
    std::vector<std::string> Resources;

    // Calls visit(map) for each of them, in this order.
    template <class Data, class Visit>
    static void ForEachMap(Data& data, Visit visit) {
        visit(data.Units);
        visit(data.Skills);
        visit(data.Spells);
        visit(data.Buffs);
        visit(data.Auras);
        visit(data.Items);
        visit(data.UnitEvents);
        visit(data.Scenes);
    }

    // Kind by kind; sorted, also by id.
    std::vector<Ref<TemplateData>> AllTemplates(bool sort) const;
    int FileCount() const;

    // Looks in the first of the maps whose class `type` can stand for, so a base selects the units. False,
    // and null, when there is no such kind; an id that is not there raises KeyNotFoundException.
    bool GetObjectByType(const TypeInfo& type, std::int32_t templateID, Ref<TemplateData>& data) const;

    // The order of AllTemplates: by kind, other classes last and by their names, and then by id. Null comes
    // last.
    static std::strong_ordering Compare(const Ref<TemplateData>& x, const Ref<TemplateData>& y);
};

}  // namespace Orbel::Data::ZoneEditor
