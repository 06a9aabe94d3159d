#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "zone/data/root/TemplateManager.h"

namespace Orbel::Data::ZoneEditor {

// The class of the templates in a map.
template <class Map>
using TemplateOf = typename std::remove_cvref_t<Map>::ValueType::Element;

// A snapshot of all that a data root holds, for tools that check or save it. The maps are copies; the objects
// in them are shared.
struct EditorTemplatesData {
    EditorTemplatesData() = default;
    EditorTemplatesData(const Template::TemplateManager& templates,
                        const std::vector<Ref<SceneData>>& scenes);

    Ref<Template::Config> DefaultConfig;
    Ref<ICommonConfig> ExtCFG;
    Ref<Misc::TerrainDefinitionMap> DefaultTerrainDefinitions;
    Ref<Misc::UnitActionDefinitionMap> DefaultUnitActionDefinitions;
    // All maps are by id.
    HashMap<std::int32_t, Ref<Template::UnitInfo>> Units;
    HashMap<std::int32_t, Ref<Template::SkillTemplate>> Skills;
    HashMap<std::int32_t, Ref<Template::SpellTemplate>> Spells;
    HashMap<std::int32_t, Ref<Template::BuffTemplate>> Buffs;
    HashMap<std::int32_t, Ref<Template::AuraTemplate>> Auras;
    HashMap<std::int32_t, Ref<Template::ItemTemplate>> Items;
    HashMap<std::int32_t, Ref<Template::UnitEventTemplate>> UnitEvents;
    HashMap<std::int32_t, Ref<SceneData>> Scenes;
    std::vector<std::string> Resources;

    // Calls visit(map) for each of the maps, in this order.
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

    // All templates and scenes, kind by kind. `sort` also orders each kind by id.
    std::vector<Ref<TemplateData>> AllTemplates(bool sort) const;
    int FileCount() const;

    // Looks in the first map whose class is `type` or derived from it, so a common base class finds units.
    // False and null if there is no such map. An unknown id raises KeyNotFoundException.
    bool GetObjectByType(const TypeInfo& type, std::int32_t templateID, Ref<TemplateData>& data) const;

    // The order of a sorted AllTemplates: by kind, then by id. Other classes come after them by name, and
    // null comes last.
    static std::strong_ordering Compare(const Ref<TemplateData>& x, const Ref<TemplateData>& y);
};

}  // namespace Orbel::Data::ZoneEditor
