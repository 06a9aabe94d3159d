#pragma once

#include <vector>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

// A way through the scene along which somebody flies, softly from the first point to the last; mostly a
// camera.
class CameraFlight final : public Component {
public:
    using Component::Component;

    // In the axes of its object.
    struct Point {
        Vector3 Place;
        Vector3 Angles;
        void Describe(Fields& fields);
    };
    std::vector<Point> Points;

    // Begins at the first point, now. Without points, or while it is off, nothing happens.
    void Play(GameObject& traveller, float seconds);
    // Leaves the traveller where he is.
    void Stop() { traveller_ = nullptr; }
    bool IsPlaying() const { return static_cast<bool>(traveller_); }

    void Describe(Fields& fields) override;

private:
    struct Station {
        float Time;  // as a share of the whole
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
