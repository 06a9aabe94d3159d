/*
 * Holds the loaded templates in one map per kind, and indexes the records inside templates and
 * scenes by serial number. ForEachKind picks the map that fits a class, so adding, finding,
 * counting and clearing follow the same list of kinds. Adding a template and registering its
 * records are separate calls, and each raises an error for a duplicate. In client mode the manager
 * also calls back into its root to load what is missing, which is why it can be flushed there.
 */
#include "zone/data/root/TemplateManager.h"

#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/reflect/ObjectWalks.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/records/ZoneMarks.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data::Template {

using Varnis::Format;

namespace {

std::vector<Ref<ISNData>> RecordsIn(const Ref<Object>& data) {
    std::vector<Ref<ISNData>> records;
    Varnis::PropertyUtil::CollectFieldTypeValues(data, records);
    // The number 0 means that a record has none. Such records may occur many times, so they would
    // clash with each other if they were registered.
    std::erase_if(records, [](const auto& record) { return record->mSN == 0; });
    return records;
}

}  // namespace

// Keeps a reference to the root, which therefore has to outlive the manager. The settings and
// definitions start as default objects, so there is something to read before any file is loaded.
TemplateManager::TemplateManager(ZoneEditor::EditorTemplates& root)
    : DefaultConfig(MakeRef<Config>()),
      ExtConfig(ZoneDataFactory::Factory().CreateCommonCFG()),
      DefaultTerrainDefinition(MakeRef<Misc::TerrainDefinitionMap>()),
      root_(root),
      actionDefinition_(MakeRef<Misc::UnitActionDefinitionMap>()) {}

template <class T>
Ref<T> TemplateManager::Get(std::int32_t id) {
    if (const Ref<T>* const found = All<T>().Find(id)) return *found;
    // A miss in client mode reads the file while the caller waits. Otherwise a miss is simply
    // null.
    return root_.IsClientData() ? root_.LoadTemplate<T>(id) : nullptr;
}
// The body of Get is in this file, so other files can link only to the kinds named here. A new
// kind needs a line here as well as one in ForEachKind.
template Ref<UnitInfo> TemplateManager::Get(std::int32_t id);
template Ref<SkillTemplate> TemplateManager::Get(std::int32_t id);
template Ref<SpellTemplate> TemplateManager::Get(std::int32_t id);
template Ref<BuffTemplate> TemplateManager::Get(std::int32_t id);
template Ref<AuraTemplate> TemplateManager::Get(std::int32_t id);
template Ref<ItemTemplate> TemplateManager::Get(std::int32_t id);
template Ref<UnitEventTemplate> TemplateManager::Get(std::int32_t id);

std::vector<Ref<TemplateData>> TemplateManager::AllTemplates() const {
    std::vector<Ref<TemplateData>> all;
    ForEachKind([&]<class T>(const char*) {
        for (const auto& [id, one] : All<T>()) all.push_back(one);
    });
    return all;
}

int TemplateManager::TemplatesCount() const {
    int count = 0;
    ForEachKind([&]<class T>(const char*) { count += All<T>().Count(); });
    return count;
}

void TemplateManager::AddTemplateData(const Ref<TemplateData>& info) {
    // Null counts as done from the start and is ignored. An object that belongs to none of the
    // kinds is also left out without an error.
    bool isDone = info == nullptr;
    ForEachKind([&]<class T>(const char*) {
        const Ref<T> one = isDone ? nullptr : info.As<T>();
        if (one == nullptr) return;
        isDone = true;
        // Ids are unique only within a kind: a unit and a skill may both be 1001.
        if (!std::get<Templates<T>>(templates_).TryAdd(one->ID, one))
            throw Varnis::DuplicateKeyException(
                Format("There is already a {0} with the id {1}.", TypeOf<T>().FullName(), one->ID));
    });
}

bool TemplateManager::IsTemplateLoaded(const TypeInfo& type, std::int32_t templateID,
                                       Ref<TemplateData>& found) const {
    found = nullptr;
    bool isDone = false;
    ForEachKind([&]<class T>(const char*) {
        // The class asked for has to be the kind itself or derived from it. A common base such as
        // TemplateData finds nothing.
        if (isDone || !TypeOf<T>().IsAssignableFrom(type)) return;
        isDone = true;
        found = All<T>().Get(templateID);
    });
    return found != nullptr;
}

void TemplateManager::Flush() {
    // Outside client mode Get would not load the templates again, so they are kept.
    if (!root_.IsClientData()) return;
    ForEachKind([&]<class T>(const char*) { std::get<Templates<T>>(templates_).Clear(); });
    // The serial numbers have to go with the templates. Otherwise a template that is loaded again
    // would clash with its own former records.
    templateRecords_.Clear();
    sceneRecords_.Clear();
    numbersOfScenes_.Clear();
}

int TemplateManager::RehashTemplate(const Ref<Object>& data) {
    const std::vector<Ref<ISNData>> records = RecordsIn(data);
    // Kinds may be loaded on several threads at once, and their records share this index.
    // Collecting the records comes before the lock, so threads wait only for the registration.
    const std::scoped_lock lock(registering_);
    for (const auto& record : records) {
        // Numbers are unique for each class of record, so two classes may both use 5. This adds an
        // empty map for a new class and leaves an existing one as it is.
        templateRecords_.TryAdd(&record->GetType(), {});
        if (!templateRecords_.Find(&record->GetType())->TryAdd(record->mSN, record))
            throw Varnis::DuplicateKeyException(
                Format("SerialNumber {0} already in use ! {1} @ {2}", record->mSN, record, data));
    }
    return static_cast<int>(records.size());
}

int TemplateManager::RehashScene(const Ref<ZoneEditor::SceneData>& scene) {
    // Drops what an earlier load of the same scene registered, or the scene would clash with
    // itself. Unlike those of templates, these numbers are unique across all classes and scenes.
    for (const std::uint32_t former : numbersOfScenes_.RemoveByKey(scene->ID))
        sceneRecords_.RemoveByKey(former);
    const std::vector<Ref<ISNData>> records = RecordsIn(scene);
    std::vector<std::uint32_t> numbers;
    for (const auto& record : records) {
        if (!sceneRecords_.TryAdd(record->mSN, record)) {
            // Notes what was registered before the clash, so that the next load of this scene can
            // remove it. With the numbers 7, 8, 7 the list is 7 and 8. A number that belongs to
            // another scene stays out of the list, or that scene would lose its record.
            numbersOfScenes_.Put(scene->ID, std::move(numbers));
            throw Varnis::DuplicateKeyException(
                Format("SerialNumber {0} already in use ! {1} in {2}", record->mSN, record, scene));
        }
        numbers.push_back(record->mSN);
    }
    numbersOfScenes_.Put(scene->ID, std::move(numbers));
    return static_cast<int>(records.size());
}

void TemplateManager::SyncSceneLevel(const Ref<ZoneEditor::SceneData>& scene) const {
    static auto& log = *new Varnis::Log::LazyLogger("TemplateManager");
    if (scene->DefaultUnitLevel <= 0) return;
    const auto levels =
        Varnis::PropertyUtil::CollectFieldAttributeValues<TemplateLevelAttribute, std::int32_t>(scene);
    for (const auto& level : levels) {
        // Only a level of 0 takes the default. With a default of 12, the levels 0 and 5 become 12
        // and 5.
        if (level.FieldValue != 0) continue;
        log.InfoFormat("配平单位等级: {0} {1} {2}", level.FieldOwner, level.Field->Name,
                       scene->DefaultUnitLevel);
        level.SetValue(scene->DefaultUnitLevel);
    }
}

void TemplateManager::SetDefaultUnitActionDefinition(const Ref<Misc::UnitActionDefinitionMap>& definition) {
    actionDefinition_ = definition;
    // Has to change together with the definition, or the actions would still be those of the
    // former one. The definition must not be null.
    actions_ = definition->UnitActionMap();
}

void TemplateManager::SetResourcesList(const std::vector<std::string_view>& names) {
    resources_.clear();
    // A blank name still becomes an entry.
    for (const std::string_view name : names) resources_.emplace_back(Varnis::CUtils::Trim(name));
}

}  // namespace Orbel::Data::Template
