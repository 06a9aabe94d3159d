#pragma once

#include <vector>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

// A smooth way through the scene from the first point to the last, along which an object flies, usually a
// camera.
class CameraFlight final : public Component {
public:
    using Component::Component;

    // Relative to the object of this component; angles in degrees.
    struct Point {
        Vector3 Place;
        Vector3 Angles;
        void Describe(Fields& fields);
    };
    std::vector<Point> Points;

    // Puts the traveller at the first point and starts the flight. Does nothing without points, or while the
    // component is off.
    void Play(GameObject& traveller, float seconds);
    // Leaves the traveller at its current place.
    void Stop() { traveller_ = nullptr; }
    bool IsPlaying() const { return static_cast<bool>(traveller_); }

    void Describe(Fields& fields) override;

private:
    struct Station {
        float Time;  // as a share of the whole flight
        Vector4 Place;
        Vector4 Turn;
    };

    void OnAnimate() override;
    void OnDisabled() override { Stop(); }
    void Move(float share) const;

    std::vector<Station> stations_;
    Handle<GameObject> traveller_;
    float seconds_ = 0;
    float gone_ = 0;
};

}  // namespace Engine
