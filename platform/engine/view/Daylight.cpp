/*
 * Puts the values of Light into the application's Surroundings while a component is on, and puts
 * the earlier ones back afterwards. Components that are on form a chain through below_, with
 * isLast_ on the newest, and each keeps in before_ what it found. Switching off the newest
 * restores those values; switching off one further down only hands its link and its values to the
 * one above it.
 */
#include "platform/engine/view/Daylight.h"

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

namespace {

void Set(Surroundings& surroundings, const Daylight::Hour& hour) {
    surroundings.Sun = hour.Sun;
    surroundings.SunLight = hour.SunLight;
    surroundings.AroundAbove = hour.Above;
    surroundings.AroundBeside = hour.Beside;
    surroundings.AroundBelow = hour.Below;
    surroundings.SkyTop = hour.SkyTop;
    surroundings.SkyLow = hour.SkyLow;
    surroundings.FogColour = hour.Fog;
    surroundings.FogDensity = hour.FogDensity;
}

}  // namespace

Daylight::Hour Daylight::Hour::Of(const Surroundings& surroundings) {
    // Filled by position, so the order has to match the fields of Hour; several neighbours have
    // the same type and would be swapped silently.
    return {surroundings.Sun,          surroundings.SunLight,    surroundings.AroundAbove,
            surroundings.AroundBeside, surroundings.AroundBelow, surroundings.SkyTop,
            surroundings.SkyLow,       surroundings.FogColour,   surroundings.FogDensity};
}

void Daylight::Describe(Fields& fields) {
    fields("sun", Light.Sun);
    fields("sunLight", Light.SunLight);
    fields("above", Light.Above);
    fields("beside", Light.Beside);
    fields("below", Light.Below);
    fields("skyTop", Light.SkyTop);
    fields("skyLow", Light.SkyLow);
    fields("fog", Light.Fog);
    fields("fogDensity", Light.FogDensity);
}

void Daylight::OnEnabled() {
    below_ = nullptr;
    for (Component* const component : Object().Home().FindComponents<Daylight>()) {
        auto& other = static_cast<Daylight&>(*component);
        if (!other.isLast_) continue;
        other.isLast_ = false;
        below_ = &other;
    }
    isLast_ = true;
    Surroundings& surroundings = Application::Current().Surroundings();
    // Has to come before Set, which overwrites these values.
    before_ = Hour::Of(surroundings);
    Set(surroundings, Light);
    // Replaces the direction that Set copied, which is relative to the object. The rotation is
    // read only now, so turning the object later does not move the sun.
    surroundings.Sun = Space::Turn(Object().Transform().Rotation(), Light.Sun);
}

void Daylight::OnDisabled() {
    if (isLast_) {
        Set(Application::Current().Surroundings(), before_);
        // The one below counts again, so that the next to be switched on links to it.
        if (below_) below_->isLast_ = true;
        isLast_ = false;
        return;
    }
    // The next one will restore the values that this one found.
    for (Component* const component : Object().Home().FindComponents<Daylight>()) {
        auto& next = static_cast<Daylight&>(*component);
        // If A, B and C went on in this order and B goes off, C then links to A and keeps the
        // values that B had found, those of A.
        if (next.below_ != this) continue;
        next.below_ = below_;
        next.before_ = before_;
    }
}

}  // namespace Engine
