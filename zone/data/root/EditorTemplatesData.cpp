/*
 * Copies the maps of a TemplateManager and a list of scenes into one snapshot, and answers
 * questions about it by walking the maps with ForEachMap. The order of that walk carries meaning.
 * It sets the sequence of AllTemplates, decides which map GetObjectByType uses, and gives Compare
 * the rank of a class through PlaceOfKind.
 */
#include "zone/data/root/EditorTemplatesData.h"

#include <algorithm>
#include <tuple>

namespace Orbel::Data::ZoneEditor {

namespace {

// The place of this class in the order of the maps. Any other class comes after all of them.
int PlaceOfKind(const TypeInfo& type) {
    static const EditorTemplatesData none;
    int place = 0;
    bool isFound = false;
    EditorTemplatesData::ForEachMap(none, [&](const auto& map) {
        isFound = isFound || TypeOf<TemplateOf<decltype(map)>>() == type;
        // Only the exact class counts, not a base class. UnitInfo gives 0, SkillTemplate 1,
        // SceneData 7, and a class without a map 8.
        if (!isFound) ++place;
    });
    return place;
}

}  // namespace

EditorTemplatesData::EditorTemplatesData(const Template::TemplateManager& templates,
                                         const std::vector<Ref<SceneData>>& scenes)
    : DefaultConfig(templates.DefaultConfig),
      ExtCFG(templates.ExtConfig),
      DefaultTerrainDefinitions(templates.DefaultTerrainDefinition),
      DefaultUnitActionDefinitions(templates.DefaultUnitActionDefinition()),
      Units(templates.AllUnits()),
      Skills(templates.AllSkills()),
      Spells(templates.AllSpells()),
      Buffs(templates.AllBuffs()),
      Auras(templates.AllAuras()),
      Items(templates.AllItems()),
      UnitEvents(templates.AllUnitEvents()),
      Resources(templates.ResourcesList()) {
    // No scene may be null here, because the id is read from each.
    for (const auto& scene : scenes) Scenes.Put(scene->ID, scene);
}

std::vector<Ref<TemplateData>> EditorTemplatesData::AllTemplates(bool sort) const {
    std::vector<Ref<TemplateData>> all;
    ForEachMap(*this, [&](const auto& map) {
        for (const auto& [id, one] : map) all.push_back(one);
    });
    if (sort) std::ranges::stable_sort(all, [](const auto& x, const auto& y) { return Compare(x, y) < 0; });
    return all;
}

int EditorTemplatesData::FileCount() const {
    int count = 0;
    ForEachMap(*this, [&](const auto& map) { count += map.Count(); });
    return count;
}

bool EditorTemplatesData::GetObjectByType(const TypeInfo& type, std::int32_t templateID,
                                          Ref<TemplateData>& data) const {
    data = nullptr;
    bool isDone = false;
    ForEachMap(*this, [&](const auto& map) {
        // The walk cannot be stopped early. Without the flag, a common base class would go on to
        // the skills and raise an error for an id that only a unit has.
        if (isDone || !type.IsAssignableFrom(TypeOf<TemplateOf<decltype(map)>>())) return;
        isDone = true;
        data = map[templateID];
    });
    return data != nullptr;
}

std::strong_ordering EditorTemplatesData::Compare(const Ref<TemplateData>& x, const Ref<TemplateData>& y) {
    if (x == nullptr || y == nullptr) return (x == nullptr) <=> (y == nullptr);
    const auto key = [](const TemplateData& one) {
        const TypeInfo& type = one.GetType();
        // The name decides only between classes without a map, which share the place 8.
        return std::tuple(PlaceOfKind(type), type.Name(), one.ID);
    };
    return key(*x) <=> key(*y);
}

}  // namespace Orbel::Data::ZoneEditor
