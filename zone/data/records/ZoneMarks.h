#pragma once

#include <cstdint>

#include "framework/core/types/AttributeOf.h"
#include "zone/data/Basics.h"

// Marks that say what a field of a zone's record refers to. Tools read them; the game itself goes by
// TemplateLevelAttribute alone.
namespace Orbel::Data {

// The id of a template of this type, several of them, or a folder of them in the editor.
class TemplateIDAttribute : public Varnis::AttributeOf<TemplateIDAttribute> {
public:
    explicit TemplateIDAttribute(const TypeInfo& templateType) : TemplateType(templateType) {}

    const TypeInfo& TemplateType;
};
class TemplatesIDAttribute : public Varnis::AttributeOf<TemplatesIDAttribute> {
public:
    explicit TemplatesIDAttribute(const TypeInfo& templateType) : TemplateType(templateType) {}

    const TypeInfo& TemplateType;
};
class TemplateGroupAttribute : public Varnis::AttributeOf<TemplateGroupAttribute> {
public:
    explicit TemplateGroupAttribute(const TypeInfo& templateType) : TemplateType(templateType) {}

    const TypeInfo& TemplateType;
};

// The level of a unit. 0 becomes that of the scene, see TemplateManager::SyncSceneLevel.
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
    // Channels from 0 to 255, and from 0 to 1. What lies outside becomes the nearest one.
    static constexpr std::int32_t FromARGB(std::int32_t a, std::int32_t r, std::int32_t g, std::int32_t b) {
        return static_cast<std::int32_t>(Byte(a) << 24 | Byte(r) << 16 | Byte(g) << 8 | Byte(b));
    }
    static constexpr std::int32_t FromARGB(float a, float r, float g, float b) {
        return FromARGB(Whole(a), Whole(r), Whole(g), Whole(b));
    }

    // What the editor offers, and what it marks new objects of a scene with.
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
    // Not a number becomes 0.
    static constexpr std::int32_t Whole(float channel) {
        return channel > 0 ? static_cast<std::int32_t>(channel < 1 ? channel * 255 : 255) : 0;
    }
};

}  // namespace Orbel::Data
