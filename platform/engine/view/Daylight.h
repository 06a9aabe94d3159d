#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Surroundings.h"

namespace Engine {

// Brings a sun and a sky of its own, for a course with another hour, or for a place that is not looked at
// from where all others are: the Surroundings have them while this is on. Of several, the last one that came
// shines; each goes when it likes.
class Daylight final : public Component {
public:
    using Component::Component;

    // What it changes.
    struct Hour {
        Vector3 Sun;  // towards it, in the axes of the object
        Vector3 SunLight;
        Vector3 Above, Beside, Below;  // light from all around
        Colour SkyTop, SkyLow, Fog;
        float FogDensity = 0;

        static Hour Of(const Surroundings& surroundings);
    };
    Hour Light = Hour::Of(Surroundings());

    void Describe(Fields& fields) override;

private:
    void OnEnabled() override;
    void OnDisabled() override;

    Hour before_;
    Daylight* below_ = nullptr;  // that shone before this one
    bool isLast_ = false;
};

}  // namespace Engine
