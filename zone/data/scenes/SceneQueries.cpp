/*
 * Answers questions about the starts of a scene and merges several scenes into one. The start
 * queries are built on StartsOf, which pairs regions with their start abilities, and the test
 * queries add a random order and a lookup of the unit template. Combine goes through the named
 * lists with ForEachNamedList, gathers the result in a separate scene and takes it over only when
 * there are no conflicts. Otherwise it throws CombineDataException with all conflicts at once.
 */
#include <algorithm>
#include <map>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/RandomChoice.h"
#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "zone/data/ZoneEvents.schema.h"
#include "zone/data/root/TemplateManager.h"
#include "zone/data/scenes/CombineDataException.h"

namespace Orbel::Data::ZoneEditor {

using Varnis::Random;

namespace {

// All starts of a scene, with their regions.
std::vector<std::pair<Ref<RegionData>, Ref<PlayerStartAbilityData>>> StartsOf(const SceneData& scene) {
    std::vector<std::pair<Ref<RegionData>, Ref<PlayerStartAbilityData>>> starts;
    // A region with several starts gives one pair for each of them, so GetStartRegionsList can
    // name the same region more than once.
    for (const auto& region : *scene.Regions)
        for (auto& start : region->GetAbilitiesOf<PlayerStartAbilityData>())
            starts.emplace_back(region, std::move(start));
    return starts;
}

// Calls visit(list, key) for each list whose elements have names.
template <class Visit>
void ForEachNamedList(Visit visit) {
    const auto name = [](const SceneObjectData& one) { return one.Name; };
    visit(&SceneData::Points, name);
    visit(&SceneData::Regions, name);
    visit(&SceneData::Decorations, name);
    visit(&SceneData::Units, name);
    visit(&SceneData::Items, name);
    visit(&SceneData::Areas, name);
    visit(&SceneData::Events, [](const ZoneEvent& one) { return one.Name; });
    visit(&SceneData::EnvironmentVars, [](const IZoneEnvironmentVar& one) { return one.GetKey(); });
}

// The XML without serial numbers, which differ between equal records of two scenes.
std::string TextWithoutNumbers(const std::string& xml, const TypeInfo& type) {
    // The text is read back into a new object, so that clearing the numbers does not touch the
    // records of the scene itself.
    const auto copy = Varnis::XmlUtil::XmlToObject(Varnis::XmlUtil::FromString(xml), type).As<Ref<Object>>();
    std::vector<Ref<ISNData>> records;
    Varnis::PropertyUtil::CollectFieldTypeValues(copy, records);
    for (const auto& record : records) record->mSN = 0;
    return Varnis::XmlUtil::ObjectToXmlString(copy);
}

}  // namespace

// ---- Starts

HashMap<std::int32_t, Ref<RegionData>> SceneData::GetStartRegions() const {
    HashMap<std::int32_t, Ref<RegionData>> regions;
    // Disabled regions are left out here, whereas GetStartRegionsList and the test queries built
    // on it accept them.
    for (const auto& [region, start] : StartsOf(*this))
        if (region->Enable) regions.Put(start->START_Force, region);
    return regions;
}

std::vector<Ref<RegionData>> SceneData::GetStartRegionsList() const {
    std::vector<Ref<RegionData>> regions;
    for (auto& [region, start] : StartsOf(*this)) regions.push_back(std::move(region));
    return regions;
}

// Without `random` the first region in scene order is taken. If the scene has no start, both
// results are set to null and the method returns false.
bool SceneData::TryGetStartTestRegion(Ref<RegionData>& region, Ref<PlayerStartAbilityData>& start,
                                      Random* random) const {
    auto regions = GetStartRegionsList();
    if (random != nullptr) Varnis::CUtils::RandomList(*random, regions);
    region = regions.empty() ? nullptr : regions.front();
    start = region != nullptr ? region->GetAbilityOf<PlayerStartAbilityData>() : nullptr;
    return region != nullptr;
}

// Tries the regions one after another, shuffled if `random` is given, until the start of one names
// a unit that TemplateManager can supply. In client mode that lookup may load the template. If
// none fits, all three results are null.
bool SceneData::TryGetStartTestUnit(Template::TemplateManager& templates, Ref<RegionData>& region,
                                    Ref<PlayerStartAbilityData>& start, Ref<Template::UnitInfo>& info,
                                    Random* random) const {
    auto regions = GetStartRegionsList();
    if (random != nullptr) Varnis::CUtils::RandomList(*random, regions);
    for (const auto& one : regions) {
        region = one;
        if (TryGetStartTestUnit(templates, one, info, start)) return true;
    }
    region = nullptr;
    start = nullptr;
    info = nullptr;
    return false;
}

// On failure `info` is null, but `start` may still be set: the region then has a start whose unit
// has no template.
bool SceneData::TryGetStartTestUnit(Template::TemplateManager& templates, const Ref<RegionData>& startRegion,
                                    Ref<Template::UnitInfo>& info, Ref<PlayerStartAbilityData>& start) {
    start = startRegion->GetAbilityOf<PlayerStartAbilityData>();
    info = start != nullptr ? templates.GetUnit(start->TestActorTemplateID) : nullptr;
    return info != nullptr;
}

// Returns 0 if the scene has no starts.
std::int32_t SceneData::GetTestActorTemplateID(Random* random) const {
    const auto starts = StartsOf(*this);
    return starts.empty()
               ? 0
               : Varnis::CUtils::GetRandomInList(starts, nullptr, random).second->TestActorTemplateID;
}

// ---- The merge

void SceneData::Combine(const std::vector<Ref<SceneData>>& scenes) {
    // The scene's own abilities and named objects are dropped, so the result consists of what
    // `scenes` bring. Its own attributes are kept, ahead of the others.
    Abilities = MakeRef<ArrayList<Ref<SceneAbilityData>>>();
    ForEachNamedList([this]<class T>(Ref<ArrayList<Ref<T>>> SceneData::*list, const auto& /*key*/) {
        this->*list = MakeRef<ArrayList<Ref<T>>>();
    });

    // Add is called on the lists of `joined` unchecked, so a new SceneData must come with these
    // lists already made.
    SceneData joined;
    std::vector<CombineConflictInfo> conflicts;
    ForEachNamedList([&]<class T>(Ref<ArrayList<Ref<T>>> SceneData::*list, const auto& key) {
        // A new map for each list means that names must be unique only within one kind. A point
        // and a region may share a name.
        std::map<Text, std::pair<Ref<SceneData>, Ref<T>>> kept;
        for (const auto& scene : scenes) {
            if ((*scene).*list == nullptr) continue;
            for (const Ref<T>& one : *((*scene).*list)) {
                if (one == nullptr) continue;
                // The first object with a name wins and is added. A later one is only compared
                // with it, even when both come from the same scene, and is dropped if they are
                // equal.
                const auto [former, isNew] = kept.try_emplace(key(*one), scene, one);
                if (isNew) {
                    (joined.*list)->Add(one);
                    continue;
                }
                const auto& [otherScene, other] = former->second;
                std::string xml = Varnis::XmlUtil::ObjectToXmlString(one);
                std::string otherXml = Varnis::XmlUtil::ObjectToXmlString(other);
                const TypeInfo& type = one.template As<Object>()->GetType();
                // The raw texts are compared first, because removing the numbers means parsing and
                // writing both again. Objects that differ in nothing but serial numbers count as
                // equal.
                if (xml != otherXml && TextWithoutNumbers(xml, type) != TextWithoutNumbers(otherXml, type))
                    conflicts.push_back({scene, otherScene, one.template As<Object>(),
                                         other.template As<Object>(), std::move(xml), std::move(otherXml)});
            }
        }
    });
    std::vector<Text> attributes;
    const auto addAttributes = [&](const SceneData& scene) {
        if (scene.Attributes != nullptr)
            attributes.insert(attributes.end(), scene.Attributes->begin(), scene.Attributes->end());
    };
    addAttributes(*this);
    for (const auto& scene : scenes) {
        addAttributes(*scene);
        if (scene->Abilities == nullptr) continue;
        // Abilities are not matched by name, so those of all scenes are put one after another,
        // without a check for duplicates.
        for (const auto& ability : *scene->Abilities)
            if (ability != nullptr) joined.Abilities->Add(ability);
    }
    if (!conflicts.empty()) {
        // Conflicts were found kind by kind, but are reported in the order of the later scene. If
        // scene 3 clashes in a point and scene 2 in a unit, the unit comes first after sorting.
        // The stable sort keeps the order of kinds within one scene.
        std::ranges::stable_sort(conflicts, {}, [&](const CombineConflictInfo& conflict) {
            return std::ranges::find(scenes, conflict.SceneA) - scenes.begin();
        });
        throw CombineDataException(std::move(conflicts));
    }

    ForEachNamedList([&](auto list, const auto& /*key*/) { this->*list = joined.*list; });
    Abilities = joined.Abilities;
    Attributes = Varnis::ArrayOf(attributes);
}

}  // namespace Orbel::Data::ZoneEditor
