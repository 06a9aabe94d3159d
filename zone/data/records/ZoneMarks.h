#pragma once

#include <cstdint>

#include "framework/core/types/AttributeOf.h"
#include "zone/data/Basics.h"

// Marks that say what a field of a zone's record refers to. Tools read them; in the game itself only
// TemplateLevelAttribute has an effect.
namespace Orbel::Data {

// The id of a template of this type.
class TemplateIDAttribute : public Varnis::AttributeOf<TemplateIDAttribute> {
public:
    explicit TemplateIDAttribute(const TypeInfo& templateType) : TemplateType(templateType) {}

    const TypeInfo& TemplateType;
};
// The ids of several templates of this type.
class TemplatesIDAttribute : public Varnis::AttributeOf<TemplatesIDAttribute> {
public:
    explicit TemplatesIDAttribute(const TypeInfo& templateType) : TemplateType(templateType) {}

    const TypeInfo& TemplateType;
};
// A folder of the editor with templates of this type.
class TemplateGroupAttribute : public Varnis::AttributeOf<TemplateGroupAttribute> {
public:
    explicit TemplateGroupAttribute(const TypeInfo& templateType) : TemplateType(templateType) {}

    const TypeInfo& TemplateType;
};

// The level of a unit. 0 stands for the level of the scene, see TemplateManager::SyncSceneLevel.
class TemplateLevelAttribute : public Varnis::AttributeOf<TemplateLevelAttribute> {};

// The name of a file among the resources.
class ResourceIDAttribute : public Varnis::AttributeOf<ResourceIDAttribute> {};

// The name of an object of this type in the same scene.
class SceneObjectIDAttribute : public Varnis::AttributeOf<SceneObjectIDAttribute> {
public:
    explicit SceneObjectIDAttribute(const TypeInfo& objectType) : ObjectType(objectType) {}

    const TypeInfo& ObjectType;
};
class SceneObjectGroupAttribute : public Varnis::AttributeOf<SceneObjectGroupAttribute> {};

class SceneScriptIDAttribute : public Varnis::AttributeOf<SceneScriptIDAttribute> {};
class SceneEventIDAttribute : public Varnis::AttributeOf<SceneEventIDAttribute> {};
class SceneEventGroupAttribute : public Varnis::AttributeOf<SceneEventGroupAttribute> {};
class UnitEventIDAttribute : public Varnis::AttributeOf<UnitEventIDAttribute> {};
class UnitEventGroupAttribute : public Varnis::AttributeOf<UnitEventGroupAttribute> {};
class QuestIDAttribute : public Varnis::AttributeOf<QuestIDAttribute> {};

// A colour, 0xAARRGGBB.
class ColorValueAttribute : public Varnis::AttributeOf<ColorValueAttribute> {
public:
    // Channels are 0..255 as integers and 0..1 as floats. Values outside are set to the nearest limit.
    static constexpr std::int32_t FromARGB(std::int32_t a, std::int32_t r, std::int32_t g, std::int32_t b) {
        return static_cast<std::int32_t>(Byte(a) << 24 | Byte(r) << 16 | Byte(g) << 8 | Byte(b));
    }
    static constexpr std::int32_t FromARGB(float a, float r, float g, float b) {
        return FromARGB(Whole(a), Whole(r), Whole(g), Whole(b));
    }

    // Colours that the editor offers, and those with which it marks new objects of a scene.
    static constexpr auto COLOR_GREEN = static_cast<std::int32_t>(0xFF00FF00);
    static constexpr auto COLOR_LIGHT_GREEN = static_cast<std::int32_t>(0xFF80FF80);
    static constexpr auto COLOR_DARK_GRAY = static_cast<std::int32_t>(0xFF404040);
    static constexpr auto COLOR_RED = static_cast<std::int32_t>(0xFFFF0000);
    static constexpr auto COLOR_LIGHT_BLUE = static_cast<std::int32_t>(0xFF8080FF);
    static constexpr auto COLOR_YELLOW = static_cast<std::int32_t>(0xFFFFFF00);
    static constexpr auto COLOR_OLIVE = static_cast<std::int32_t>(0xFF808000);
    static constexpr auto COLOR_BLUE = static_cast<std::int32_t>(0xFF0000FF);

private:
    static constexpr std::uint32_t Byte(std::int32_t channel) {
        return static_cast<std::uint32_t>(channel < 0 ? 0 : channel > 255 ? 255 : channel);
    }
    // NaN becomes 0.
    static constexpr std::int32_t Whole(float channel) {
        return channel > 0 ? static_cast<std::int32_t>(channel < 1 ? channel * 255 : 255) : 0;
    }
};

}  // namespace Orbel::Data
