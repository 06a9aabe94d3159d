#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Surroundings.h"

namespace Engine {

// Changes sun and sky while it is on, for a course at another hour of the day, or for a place that players
// see from another side than usual. If several are on, the newest counts. They can be switched off in any
// order.
class Daylight final : public Component {
public:
    using Component::Component;

    // The values of Surroundings that a Daylight changes.
    struct Hour {
        Vector3 Sun;  // direction to the sun, relative to the object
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
    Daylight* below_ = nullptr;  // the one that counted before this one
    bool isLast_ = false;
};

}  // namespace Engine
