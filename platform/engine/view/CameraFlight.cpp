/*
 * Flies an object along a smooth curve through a list of points. Play turns the points into
 * stations, whose times run from 0 to 1 in proportion to the distance flown, and keeps a handle to
 * the traveller. While that handle is set, OnAnimate advances the clock, eases it and passes the
 * share to Move, which places the traveller relative to this component's object. Move reads only
 * the stations, so changes to Points have no effect until the next Play.
 */
#include "platform/engine/view/CameraFlight.h"

#include <algorithm>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

void CameraFlight::Play(GameObject& traveller, float seconds) {
    if (Points.empty() || !IsOn()) return;
    stations_.clear();
    float length = 0;
    for (std::size_t i = 0; i < Points.size(); ++i) {
        // Points at the same place, where the camera only turns, need some time as well.
        if (i > 0) length += std::max(Vector3::Distance(Points[i].Place, Points[i - 1].Place), 0.1f);
        const Quaternion turn = Space::Euler(Points[i].Angles);
        Vector4 values{turn.X, turn.Y, turn.Z, turn.W};
        // A quaternion and its negative are the same rotation, but the curve blends the four
        // numbers. With the signs aligned, a turn from 0 to 350 degrees goes 10 degrees back
        // instead of almost all the way round.
        if (i > 0 && Vector4::Dot(values, stations_.back().Turn) < 0) values = -values;
        stations_.push_back({length, {Points[i].Place, 0}, values});
    }
    // Lengths of 3 and 1 between three points give the times 0, 0.75 and 1. The lower bound avoids
    // a division by zero for a single point.
    for (Station& station : stations_) station.Time /= std::max(length, 0.1f);
    traveller_ = traveller;
    seconds_ = seconds;
    gone_ = 0;
    Move(0);
}

void CameraFlight::OnAnimate() {
    if (!IsPlaying()) return;
    gone_ += static_cast<float>(Application::Current().Loop().FrameSeconds());
    // A flight of 0 seconds gets the share 1 here at once, without a division.
    const float share = gone_ < seconds_ ? gone_ / seconds_ : 1;
    // Starts and ends gently: a quarter of the time gives about 0.16 of the way. At 1 the result
    // is exactly 1, so the traveller is at the last station before Stop lets go of it.
    Move(share * share * (3 - 2 * share));
    if (share == 1) Stop();
}

// Moves along a curve through all stations. At each one, its direction is that from the station before to the
// one after.
void CameraFlight::Move(float share) const {
    std::size_t next = 1;
    while (next + 1 < stations_.size() && stations_[next].Time < share) ++next;
    // With a single station, both ends of the section are that one, and t becomes 1.
    next = std::min(next, stations_.size() - 1);
    const std::size_t last = next > 0 ? next - 1 : 0;
    const Station &from = stations_[last], &to = stations_[next];
    const float time = to.Time - from.Time;
    const float t = time > 0 ? std::clamp((share - from.Time) / time, 0.0f, 1.0f) : 1;
    // Change per unit of share, measured across both neighbours. The first and last station use
    // themselves for the missing neighbour.
    const auto speed = [&](std::size_t station, Vector4 Station::*value) {
        const Station& before = stations_[station > 0 ? station - 1 : 0];
        const Station& after = stations_[std::min(station + 1, stations_.size() - 1)];
        const float between = after.Time - before.Time;
        return between > 0 ? (after.*value - before.*value) / between : Vector4();
    };
    const auto curve = [&](Vector4 Station::*value) {
        const float a = (1 + 2 * t) * (1 - t) * (1 - t), b = t * (1 - t) * (1 - t);
        // A cubic Hermite curve. The speeds are per share of the whole flight while t runs from 0
        // to 1 within this section, hence the factor time.
        return from.*value * a + speed(last, value) * (b * time) + to.*value * (1 - a) -
               speed(next, value) * (t * t * (1 - t) * time);
    };
    const Transform& own = Object().Transform();
    const Vector4 turn = curve(&Station::Turn);
    Transform& place = traveller_->Transform();
    place.SetPosition(Vector3::Transform(Vector3(curve(&Station::Place)), own.ToWorld()));
    // The blended numbers no longer have length 1, which a rotation needs.
    place.SetRotation(own.Rotation() * Quaternion::Normalize(Quaternion(turn.X, turn.Y, turn.Z, turn.W)));
}

void CameraFlight::Point::Describe(Fields& fields) {
    fields("place", Place);
    fields("angles", Angles);
}

void CameraFlight::Describe(Fields& fields) {
    fields("points", Points);
}

}  // namespace Engine
