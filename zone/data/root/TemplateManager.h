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
// that messages name by serial numbers. Everybody shares what it holds.
//
// While templates are loaded, each kind may come on a thread of its own. All else belongs to one thread.
class TemplateManager {
public:
    template <class T>
    using Templates = HashMap<std::int32_t, Ref<T>>;

    // Whether an editor runs, which wants to see the text of a terrain at any time.
    inline static bool IsEditor = false;

    // With the settings of a new root.
    explicit TemplateManager(ZoneEditor::EditorTemplates& root);
    virtual ~TemplateManager() = default;
    TemplateManager(const TemplateManager&) = delete;
    TemplateManager& operator=(const TemplateManager&) = delete;

    ZoneEditor::EditorTemplates& DataRoot() const { return root_; }

    // ---- Templates. For clients, one that is not here is loaded when somebody asks for it. Null when there
    // is none.

    Ref<UnitInfo> GetUnit(std::int32_t id) { return Get<UnitInfo>(id); }
    Ref<SkillTemplate> GetSkill(std::int32_t id) { return Get<SkillTemplate>(id); }
    Ref<SpellTemplate> GetSpell(std::int32_t id) { return Get<SpellTemplate>(id); }
    Ref<BuffTemplate> GetBuff(std::int32_t id) { return Get<BuffTemplate>(id); }
    Ref<AuraTemplate> GetAura(std::int32_t id) { return Get<AuraTemplate>(id); }
    Ref<ItemTemplate> GetItem(std::int32_t id) { return Get<ItemTemplate>(id); }
    Ref<UnitEventTemplate> GetUnitEvent(std::int32_t id) { return Get<UnitEventTemplate>(id); }

    // Those that are here, by their ids.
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

    // Those whose EditorPath begins like that, at the end of a list.
    template <class T>
    void GetAllByPath(std::string_view path, std::vector<Ref<T>>& ret) const {
        for (const auto& [id, one] : All<T>())
            if (one->EditorPath.View().starts_with(path)) ret.push_back(one);
    }
    // Kind by kind.
    std::vector<Ref<TemplateData>> AllTemplates() const;
    int TemplatesCount() const;

    // Puts it to its kind. An id that the kind has already raises DuplicateKeyException, and the first one
    // stays. What is no template is left out, as is null.
    virtual void AddTemplateData(const Ref<TemplateData>& info);
    // False, and null, also for what is no kind of template.
    virtual bool IsTemplateLoaded(const TypeInfo& type, std::int32_t templateID,
                                  Ref<TemplateData>& found) const;

    // For clients: forgets all templates and records, which are loaded again when somebody asks for them.
    void Flush();

    // ---- Records with serial numbers. 0 is none: such a record is not found here. A number that another
    // record has raises an Exception that names both; what was registered before it stays.

    // Those in a template, or in whatever a template was read from. Returns how many.
    int RehashTemplate(const Ref<Object>& data);
    // Those in a scene, in place of those that an earlier read of the same scene has brought.
    int RehashScene(const Ref<ZoneEditor::SceneData>& scene);

    // Those of templates by exactly their type, those of scenes also by a base. Null when there is none.
    template <class T>
    Ref<T> GetSnData(std::uint32_t sn) const {
        if (const Records* const records = templateRecords_.Find(&TypeOf<T>()))
            if (Ref<T> found = records->Get(sn).template As<T>()) return found;
        return sceneRecords_.Get(sn).template As<T>();
    }

    // Gives the level of the scene to all levels in it that are 0.
    void SyncSceneLevel(const Ref<ZoneEditor::SceneData>& scene) const;

    // ---- Settings and definitions

    Ref<Config> DefaultConfig;
    Ref<ICommonConfig> ExtConfig;
    Ref<Misc::TerrainDefinitionMap> DefaultTerrainDefinition;
    Text ResourceVersion;

    // Null without any; those of another class raise InvalidCastException.
    template <class T>
    Ref<T> ExtConfigAs() const {
        return ExtConfig.template Cast<T>();
    }

    const Ref<Misc::UnitActionDefinitionMap>& DefaultUnitActionDefinition() const {
        return actionDefinition_;
    }
    void SetDefaultUnitActionDefinition(const Ref<Misc::UnitActionDefinitionMap>& definition);
    // Null for a state without one.
    Ref<Misc::UnitActionDefinitionMap::UnitAction> GetDefinedUnitAction(Misc::UnitActionStatus act) const {
        return actions_.Get(act);
    }

    const std::vector<std::string>& ResourcesList() const { return resources_; }
    // Without the spaces around them.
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
    // The numbers that the last read of each scene has brought.
    HashMap<std::int32_t, std::vector<std::uint32_t>> numbersOfScenes_;

    Ref<Misc::UnitActionDefinitionMap> actionDefinition_;
    HashMap<Misc::UnitActionStatus, Ref<Misc::UnitActionDefinitionMap::UnitAction>> actions_;
    std::vector<std::string> resources_;
};

}  // namespace Orbel::Data::Template
