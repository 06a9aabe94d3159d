#pragma once

#include <initializer_list>

#include "framework/core/collections/ArrayList.h"
#include "tests/zone/replica/TestZone.h"
#include "zone/data/Definitions.schema.h"
#include "zone/data/SkillTemplates.schema.h"

namespace Varnis::Game3D::Slave::Layer {

// A message about a unit. Most tests use the unit 7.
template <class M>
Ref<M> About(std::uint32_t id = 7) {
    auto message = MakeRef<M>();
    message->object_id = id;
    return message;
}

inline Ref<UnitLaunchSkillEvent> Launch(std::int32_t skill, std::uint8_t action = 0) {
    auto launch = About<UnitLaunchSkillEvent>();
    launch->skill_id = skill;
    launch->action_index = action;
    return launch;
}

// A skill whose actions take these times.
inline Ref<SkillTemplate> MakeSkill(std::int32_t id, std::initializer_list<std::int32_t> timesMS) {
    auto skill = MakeRef<SkillTemplate>();
    skill->ID = id;
    for (const std::int32_t timeMS : timesMS) {
        const auto action = MakeRef<UnitActionData>();
        action->Action->TimeMS = timeMS;
        skill->ActionQueue->Add(action);
    }
    return skill;
}

// Replaces the template that another test has added. The other templates are loaded again when they are
// needed.
inline void AddTemplate(const LayerZone& zone, const Ref<Orbel::Data::TemplateData>& data) {
    zone.Templates().Flush();
    zone.Templates().AddTemplateData(data);
}

// An effect with a name, by which tests find it in messages.
inline Ref<LaunchEffect> MakeEffect(const char* name) {
    auto effect = MakeRef<LaunchEffect>();
    effect->Name = name;
    return effect;
}

// Collects the names of all effects that are shown from now on, each with the id of its object.
class ShownEffects {
public:
    explicit ShownEffects(LayerZone& zone) {
        listens_ = zone.MessageReceived.Subscribe([this](LayerZone&, const Ref<Object>& message) {
            if (const auto onUnit = message.As<UnitEffectEvent>())
                names_ += onUnit->effect->Name.Str() + std::to_string(onUnit->object_id) + " ";
            if (const auto atPlace = message.As<AddEffectEvent>())
                names_ += atPlace->effect->Name.Str() + "@ ";
        });
    }
    std::string Take() { return std::exchange(names_, {}); }

private:
    std::string names_;
    Subscription listens_;
};

}  // namespace Varnis::Game3D::Slave::Layer
