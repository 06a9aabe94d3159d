#pragma once

#include <mutex>
#include <tuple>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "zone/data/Definitions.schema.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/ZoneConfig.schema.h"
#include "zone/data/root/TemplateKinds.h"

namespace Orbel::Data::ZoneEditor {
class EditorTemplates;
}

namespace Orbel::Data::Template {

// All that was loaded from a data root: templates by kind and id, settings and definitions, and the records
// that messages name by serial numbers. All callers get the same objects, not copies.
//
// Different threads may load different kinds of templates at the same time. All else must be called by one
// thread.
class TemplateManager {
public:
    template <class T>
    using Templates = HashMap<std::int32_t, Ref<T>>;

    // Whether an editor runs. TerrainData::SetTerrain then always updates the text of a terrain.
    inline static bool IsEditor = false;

    // Begins with default settings.
    explicit TemplateManager(ZoneEditor::EditorTemplates& root);
    virtual ~TemplateManager() = default;
    TemplateManager(const TemplateManager&) = delete;
    TemplateManager& operator=(const TemplateManager&) = delete;

    ZoneEditor::EditorTemplates& DataRoot() const { return root_; }

    // ---- Templates. In client mode, a missing template is loaded when it is asked for. Null if there is
    // none.

    Ref<UnitInfo> GetUnit(std::int32_t id) { return Get<UnitInfo>(id); }
    Ref<SkillTemplate> GetSkill(std::int32_t id) { return Get<SkillTemplate>(id); }
    Ref<SpellTemplate> GetSpell(std::int32_t id) { return Get<SpellTemplate>(id); }
    Ref<BuffTemplate> GetBuff(std::int32_t id) { return Get<BuffTemplate>(id); }
    Ref<AuraTemplate> GetAura(std::int32_t id) { return Get<AuraTemplate>(id); }
    Ref<ItemTemplate> GetItem(std::int32_t id) { return Get<ItemTemplate>(id); }
    Ref<UnitEventTemplate> GetUnitEvent(std::int32_t id) { return Get<UnitEventTemplate>(id); }

    // The loaded templates of one kind, by id.
    template <class T>
    const Templates<T>& All() const {
        return std::get<Templates<T>>(templates_);
    }
    const Templates<UnitInfo>& AllUnits() const { return All<UnitInfo>(); }
    const Templates<SkillTemplate>& AllSkills() const { return All<SkillTemplate>(); }
    const Templates<SpellTemplate>& AllSpells() const { return All<SpellTemplate>(); }
    const Templates<BuffTemplate>& AllBuffs() const { return All<BuffTemplate>(); }
    const Templates<AuraTemplate>& AllAuras() const { return All<AuraTemplate>(); }
    const Templates<ItemTemplate>& AllItems() const { return All<ItemTemplate>(); }
    const Templates<UnitEventTemplate>& AllUnitEvents() const { return All<UnitEventTemplate>(); }

    // Appends the loaded templates whose EditorPath begins with `path`.
    template <class T>
    void GetAllByPath(std::string_view path, std::vector<Ref<T>>& ret) const {
        for (const auto& [id, one] : All<T>())
            if (one->EditorPath.View().starts_with(path)) ret.push_back(one);
    }
    // All loaded templates, kind by kind.
    std::vector<Ref<TemplateData>> AllTemplates() const;
    int TemplatesCount() const;

    // Adds a template to its kind. An id that is already there raises DuplicateKeyException, and the first
    // template stays. Null and objects of other classes are ignored.
    virtual void AddTemplateData(const Ref<TemplateData>& info);
    // False and null if the template is not loaded, or if `type` is no kind of template.
    virtual bool IsTemplateLoaded(const TypeInfo& type, std::int32_t templateID,
                                  Ref<TemplateData>& found) const;

    // In client mode, forgets all templates and records; templates are loaded again when they are asked for.
    // Otherwise does nothing.
    void Flush();

    // ---- Records with serial numbers. 0 means that a record has none; such a record is not registered. A
    // number that is already taken raises DuplicateKeyException; records that were registered before it stay.

    // Registers the records in a template, or in any other object of a data root. Returns their number.
    int RehashTemplate(const Ref<Object>& data);
    // Registers the records in a scene. They replace those of an earlier read of the same scene.
    int RehashScene(const Ref<ZoneEditor::SceneData>& scene);

    // `T` is the exact class of a record in a template. For a record in a scene it may also be a base. Null
    // if there is none.
    template <class T>
    Ref<T> GetSnData(std::uint32_t sn) const {
        if (const Records* const records = templateRecords_.Find(&TypeOf<T>()))
            if (Ref<T> found = records->Get(sn).template As<T>()) return found;
        return sceneRecords_.Get(sn).template As<T>();
    }

    // Sets all levels in the scene that are 0 to the level of the scene.
    void SyncSceneLevel(const Ref<ZoneEditor::SceneData>& scene) const;

    // ---- Settings and definitions

    Ref<Config> DefaultConfig;
    Ref<ICommonConfig> ExtConfig;
    Ref<Misc::TerrainDefinitionMap> DefaultTerrainDefinition;
    Text ResourceVersion;

    // ExtConfig as the class of a variant. Raises InvalidCastException if it has another class.
    template <class T>
    Ref<T> ExtConfigAs() const {
        return ExtConfig.template Cast<T>();
    }

    const Ref<Misc::UnitActionDefinitionMap>& DefaultUnitActionDefinition() const {
        return actionDefinition_;
    }
    void SetDefaultUnitActionDefinition(const Ref<Misc::UnitActionDefinitionMap>& definition);
    // Null if the state has no action.
    Ref<Misc::UnitActionDefinitionMap::UnitAction> GetDefinedUnitAction(Misc::UnitActionStatus act) const {
        return actions_.Get(act);
    }

    const std::vector<std::string>& ResourcesList() const { return resources_; }
    // Removes the spaces around each name.
    void SetResourcesList(const std::vector<std::string_view>& names);

private:
    using Records = HashMap<std::uint32_t, Ref<ISNData>>;

    template <class T>
    Ref<T> Get(std::int32_t id);

    ZoneEditor::EditorTemplates& root_;
    std::tuple<Templates<UnitInfo>, Templates<SkillTemplate>, Templates<SpellTemplate>,
               Templates<BuffTemplate>, Templates<AuraTemplate>, Templates<ItemTemplate>,
               Templates<UnitEventTemplate>>
        templates_;

    std::mutex registering_;
    HashMap<const TypeInfo*, Records> templateRecords_;
    Records sceneRecords_;
    // The serial numbers that the last read of each scene has registered, by the id of the scene.
    HashMap<std::int32_t, std::vector<std::uint32_t>> numbersOfScenes_;

    Ref<Misc::UnitActionDefinitionMap> actionDefinition_;
    HashMap<Misc::UnitActionStatus, Ref<Misc::UnitActionDefinitionMap::UnitAction>> actions_;
    std::vector<std::string> resources_;
};

}  // namespace Orbel::Data::Template
