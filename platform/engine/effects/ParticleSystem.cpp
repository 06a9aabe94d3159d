/*
 * Emits particles over time and works out where each one is from its age. Begin resets the random
 * numbers and the clock of the emission. Advance then makes all particles older, lets Emit add new
 * ones, removes those whose life is over, and has Show rebuild the list to draw and its bounds. A
 * particle keeps only the values chosen at its birth, and ShowOne computes the rest. Since all
 * choices come from one row of random numbers, the order of the draws decides how an effect looks.
 */
#include "platform/engine/effects/ParticleSystem.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

constexpr float Gravity = 9.81f;
// Limits in seconds for values from broken data.
constexpr float ShortestDuration = 0.01f;
constexpr float LongestDuration = 3600;
// Allows at most 1000 births a second from Rate, so that the loop in Emit moves on even with a
// huge rate.
constexpr float ShortestPause = 0.001f;

// Eases in and out between 0 and 1: 0.25 gives about 0.16, and 0.5 stays 0.5.
float Soft(float share) {
    return share * share * (3 - 2 * share);
}

// Calls `call` for the particle systems of an object and of all below it. Allocates nothing, since effects
// start and stop all the time.
template <class Call>
void ForEach(GameObject& object, const Call& call) {
    object.Visit(Search::Active, [&](GameObject& part) {
        for (const auto& component : part.Components())
            if (auto* const system = dynamic_cast<ParticleSystem*>(component.get())) call(*system);
    });
}

}  // namespace

// ---- Calls

void ParticleSystem::Play() {
    ForEach(Object(), [](ParticleSystem& system) {
        if (!system.IsOn()) return;
        // A paused system with something left to play only continues. One that has stopped
        // emitting begins anew, even while its old particles still fly, and these stay.
        const bool wasPaused = std::exchange(system.isPaused_, false) && system.IsPlaying();
        if (!wasPaused && !system.isEmitting_) system.Begin();
    });
}

void ParticleSystem::Pause() {
    ForEach(Object(), [](ParticleSystem& system) { system.isPaused_ = true; });
}

void ParticleSystem::Stop(Living living) {
    ForEach(Object(), [&](ParticleSystem& system) { system.End(living); });
}

void ParticleSystem::OnEnabled() {
    // Pause also reaches systems that are off, so the flag can be set here.
    isPaused_ = false;
    if (PlaysAtOnce) Begin();
}

void ParticleSystem::OnDisabled() {
    End(Living::Go);
}

void ParticleSystem::Begin() {
    // Add never goes beyond Room(), so with an unchanged Limit the lists do not grow during the
    // emission.
    particles_.reserve(Room());
    shown_.reserve(Room());
    random_.seed(Seed);
    random_.discard(4);  // the first numbers of small seeds are all small
    isEmitting_ = isFresh_ = true;
    wait_ = Choose(Delay);
    time_ = nextBirth_ = 0;
    nextBurst_ = 0;
}

void ParticleSystem::End(Living living) {
    isEmitting_ = isPaused_ = false;
    if (living == Living::Stay) return;
    particles_.clear();
    shown_.clear();
}

// ---- Time

void ParticleSystem::OnAnimate() {
    if (!IsPlaying() || isPaused_) return;
    Advance(std::exchange(isFresh_, false)
                ? 0
                : static_cast<float>(Application::Current().Loop().FrameSeconds()));
}

void ParticleSystem::Advance(float seconds) {
    isFresh_ = false;
    // Must come before Emit, whose new particles already have their age at the end of this step.
    for (Particle& particle : particles_) particle.Age += seconds;
    Emit(seconds);
    // Written with a negation so that an age or lifetime that is not a number removes the particle
    // too.
    std::erase_if(particles_, [](const Particle& particle) { return !(particle.Age < particle.Lifetime); });
    Show();
}

// A particle that is born within these seconds begins with the age that it has at their end.
void ParticleSystem::Emit(float seconds) {
    // The delay uses up its part of the step: with 0.3 seconds left to wait, a step of 0.5 emits
    // for 0.2.
    const float waited = std::min(wait_, seconds);
    wait_ -= waited;
    seconds -= waited;
    const float duration = std::clamp(Duration, ShortestDuration, LongestDuration);
    while (isEmitting_ && !(wait_ > 0)) {
        // Each turn handles one run of the emission. With a Duration of 1, a time_ of 0.9 and a
        // step of 0.3, now is 1.2 and end is 1. A birth at 0.95 gets the age 0.25, and the next
        // turn has 0.2 seconds left.
        const float now = time_ + seconds, end = std::min(now, duration);
        while (true) {
            constexpr float never = std::numeric_limits<float>::max();
            const float burst = nextBurst_ < Bursts.size() ? Bursts[nextBurst_].Time : never;
            const float birth = Rate.Most > 0 ? nextBirth_ : never;
            const float next = std::min(burst, birth);
            // What falls exactly on the end belongs to the next run.
            if (next > now || next >= duration) break;
            if (burst <= birth) {
                for (int i = std::min(Bursts[nextBurst_++].Count, MostParticles); i > 0; --i)
                    Add(now - burst);
            } else {
                Add(now - birth);
                // A rate of 20 gives a pause of 0.05 seconds. A rate of 0 gives an infinite one,
                // and so no more births.
                nextBirth_ += std::max(1 / Choose(Rate), ShortestPause);
            }
        }
        time_ = end;
        if (end < duration) return;
        seconds = now - duration;
        time_ = 0;
        nextBurst_ = 0;
        // Carries the rest of the pause into the next run, so that a steady rate has no gap or
        // double birth there.
        nextBirth_ = std::max(nextBirth_ - duration, 0.0f);
        isEmitting_ = Loops;
    }
}

// Draws points in a cube until one lies in the ball, which makes all directions equally likely.
// Points close to the centre are refused, as their short length would make the division inexact.
Vector3 ParticleSystem::ChooseDirection() {
    while (true) {
        const Vector3 point{Chance() * 2 - 1, Chance() * 2 - 1, Chance() * 2 - 1};
        const float square = point.LengthSquared();
        if (square <= 1 && square > 0.01f) return point / std::sqrt(square);
    }
}

void ParticleSystem::Add(float age) {
    Vector3 direction = ChooseDirection();
    // In a disc, particles fly along its plane.
    const auto flat = [](float radius, float way) { return radius > 0 ? way : 0; };
    // If all radii are 0, particles begin in one point and fly to all sides, so that is not flat.
    const bool isFlat = Radii != Vector3() && (Radii.X <= 0 || Radii.Y <= 0 || Radii.Z <= 0);
    if (isFlat) {
        direction = {flat(Radii.X, direction.X), flat(Radii.Y, direction.Y), flat(Radii.Z, direction.Z)};
        const float length = direction.Length();
        if (length > 0) direction = direction / length;
    }
    // The root spreads them evenly over a disc: a quarter begins within half the radius, which is
    // a quarter of the area.
    const float depth = BeginsAtRim ? 1 : std::sqrt(Chance());
    // The initialisers run in the order written, so moving one that calls Choose changes the
    // particles of every seed.
    Particle particle{.Begin = Centre + direction * Radii * depth,
                      .Velocity = direction * Choose(Outwards) + Velocity,
                      .Turn = Quaternion::Identity,
                      .Age = age,
                      .Lifetime = Choose(Lifetime),
                      .Size = Choose(Size),
                      .Spin = Choose(Spin),
                      .Tint = {}};
    if (Stands == Stand::AnyWay)
        particle.Turn = Space::Euler({Chance() * 360, Chance() * 360, Chance() * 360});
    if (!Colours.empty()) {
        const auto colour = static_cast<std::size_t>(Chance() * static_cast<float>(Colours.size()));
        // Chance() can be exactly 1, which would give an index past the last colour.
        particle.Tint = Colours[std::min(colour, Colours.size() - 1)];
    }
    // Space() is the identity for these, so the object's place, rotation and scale go in once, at
    // birth.
    if (StaysBehind) {
        const Transform& place = Object().Transform();
        particle.Begin = Vector3::Transform(particle.Begin, place.ToWorld());
        particle.Velocity = Vector3::TransformNormal(particle.Velocity, place.ToWorld());
        particle.Turn = place.Rotation() * particle.Turn;
        particle.Size *= place.ToWorld().Up().Length();
    }
    // Particles that are left out have still used up their random numbers, so that the others stay the same.
    if (Emits && age < particle.Lifetime && particles_.size() < Room()) particles_.push_back(particle);
}

// ---- Places

void ParticleSystem::Show() {
    shown_.clear();
    // Begins inside out, so that the first particle sets both corners.
    bounds_ = {BoundingBox::MaxVector3, BoundingBox::MinVector3};
    float reach = 0;
    if (Mesh) reach = std::max(Mesh->Bounds.Min.Length(), Mesh->Bounds.Max.Length());
    for (const Particle& particle : particles_) {
        const Shown& shown = shown_.emplace_back(ShowOne(particle));
        const Vector3 around{reach * particle.Size};
        bounds_.Min = Vector3::Min(bounds_.Min, shown.Place.Translation() - around);
        bounds_.Max = Vector3::Max(bounds_.Max, shown.Place.Translation() + around);
    }
    if (shown_.empty()) bounds_ = {};
}

// Computed from the age alone, so that the way does not depend on the length of frames.
ParticleSystem::Shown ParticleSystem::ShowOne(const Particle& particle) const {
    const float age = particle.Age;
    const Vector3 pull = Space::Up * (-Gravity * Weight);
    Vector3 place, velocity;
    // The speed nears that at which air and gravity balance: with Weight 1 and Drag 2, about 4.9
    // metres a second downwards. A tiny Drag takes the other branch, since this one divides by it.
    if (Drag > 0.01f) {
        const Vector3 last = pull / Drag;
        const float left = std::exp(-Drag * age);
        place = particle.Begin + last * age + (particle.Velocity - last) * ((1 - left) / Drag);
        velocity = last + (particle.Velocity - last) * left;
    } else {
        place = particle.Begin + particle.Velocity * age + pull * (age * age / 2);
        velocity = particle.Velocity + pull * age;
    }
    Quaternion turn = Stands == Stand::Ahead ? Space::LookRotation(velocity) : particle.Turn;
    if (particle.Spin != 0) turn = turn * Space::Euler({0, particle.Spin * age, 0});
    const float size = particle.Size * SizeAt(age / particle.Lifetime);
    return {Space::Place(place, turn, Vector3(size)), particle.Tint};
}

float ParticleSystem::SizeAt(float share) const {
    if (Sizes.empty()) return 1;
    const float step = share * static_cast<float>(Sizes.size() - 1);
    // Sizes of 0, 1, 0 and a share of 0.25 give step 0.5, halfway from the first to the second, so
    // 0.5. The limits keep both indices valid at the end of life and with a single size.
    const std::size_t before = std::min(static_cast<std::size_t>(step), Sizes.size() - 1);
    const std::size_t after = std::min(before + 1, Sizes.size() - 1);
    return Sizes[before] + (Sizes[after] - Sizes[before]) * Soft(step - static_cast<float>(before));
}

// ---- Fields

void ParticleSystem::Burst::Describe(Fields& fields) {
    fields("time", Time);
    fields("count", Count);
}

void ParticleSystem::Describe(Fields& fields) {
    static constexpr std::array<std::string_view, 3> stands = {"Upright", "AnyWay", "Ahead"};
    // Passes a range as one vector, and copies it back in case the call has changed it.
    const auto range = [&](std::string_view name, Range& value) {
        Vector2 both{value.Least, value.Most};
        fields(name, both);
        value = {both.X, both.Y};
    };
    Renderer::Describe(fields);
    fields("mesh", Mesh);
    fields("duration", Duration);
    fields("loops", Loops);
    fields("playsAtOnce", PlaysAtOnce);
    range("delay", Delay);
    range("lifetime", Lifetime);
    fields("emits", Emits);
    range("rate", Rate);
    fields("bursts", Bursts);
    fields("limit", Limit);
    fields("seed", Seed);
    fields("centre", Centre);
    fields("radii", Radii);
    fields("atRim", BeginsAtRim);
    range("outwards", Outwards);
    fields("velocity", Velocity);
    fields("weight", Weight);
    fields("drag", Drag);
    fields("staysBehind", StaysBehind);
    range("size", Size);
    fields("sizes", Sizes);
    fields("stands", Stands, stands);
    range("spin", Spin);
    fields("colours", Colours);
}

}  // namespace Engine
