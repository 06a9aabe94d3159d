#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Surroundings.h"

namespace Engine {

// Brings a sun of its own, for a place that is not looked at from where all others are: the Surroundings have
// it while this is on.
class Daylight final : public Component {
public:
    using Component::Component;

    Vector3 Sun = Surroundings::FrontLight;  // towards it, in the axes of the object

    void Describe(Fields& fields) override;

private:
    void OnEnabled() override;
    void OnDisabled() override;

    Vector3 before_;
};

}  // namespace Engine
