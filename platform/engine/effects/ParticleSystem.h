#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <random>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {

// Lets small solids fly from the place of its object: puffs, stars, drops. All have the same mesh, and each
// has its own place, rotation, size and colour. They appear and vanish by their size, so nothing has to be
// transparent.
//
// Starts again each time it is switched on. Equal seeds give equal particles, whatever the frame rate.
class ParticleSystem final : public Renderer {
public:
    using Renderer::Renderer;

    std::shared_ptr<const Engine::Mesh> Mesh;

    // Each particle gets a random value in between.
    struct Range {
        float Least = 0;
        float Most = 0;
    };

    // ---- When they come, in seconds

    float Duration = 1;  // length of the emission
    bool Loops = false;  // the emission begins again after that
    bool PlaysAtOnce = true;
    Range Delay;  // until the emission begins for the first time
    Range Lifetime{1, 1};
    bool Emits = true;
    Range Rate;  // particles a second
    struct Burst {
        float Time = 0;  // since the emission began; less than Duration
        std::int32_t Count = 0;
        void Describe(Fields& fields);
    };
    std::vector<Burst> Bursts;  // sorted by Time
    std::int32_t Limit = 50;    // the most particles at once, up to MostParticles
    static constexpr std::int32_t MostParticles = 1000;
    std::uint32_t Seed = 1;

    // ---- Where they begin and fly, in the axes of the object

    Vector3 Centre;
    Vector3 Radii;             // of the ball in which they begin; if one is 0, it is a disc
    bool BeginsAtRim = false;  // at the surface of the ball
    Range Outwards;            // speed away from the centre, in metres a second
    Vector3 Velocity;          // added to Outwards, in metres a second
    float Weight = 0;          // the share of gravity; below 0 they rise
    float Drag = 0;            // the higher, the sooner the air stops them; 0 for no air
    bool StaysBehind = false;  // they stay in the world while the object moves on

    // ---- How they look

    Range Size{1, 1};
    std::vector<float> Sizes;  // factors of the size during their life, at even steps
    enum class Stand {
        Upright,  // turned like the object
        AnyWay,
        Ahead,  // Forward points where they fly
    };
    Stand Stands = Stand::Upright;
    Range Spin;                   // degrees a second, around their own Up
    std::vector<Colour> Colours;  // each particle gets one, as a tint of the mesh

    // ---- Calls, for all particle systems of the object and below it that are on

    // Starts the emission, or continues after Pause. Changes nothing during an emission.
    void Play();
    void Pause();
    enum class Living { Stay, Go };
    // Ends the emission. Particles that are flying stay until their end, or vanish at once.
    void Stop(Living living = Living::Stay);

    // True until the last particle is gone, also while paused.
    bool IsPlaying() const noexcept { return isEmitting_ || !particles_.empty(); }

    // ---- What there is to draw

    struct Shown {
        Matrix Place;  // from the mesh to Space
        Colour Tint;
    };
    const std::vector<Shown>& Particles() const noexcept { return shown_; }
    // From the space of the particles to the world.
    Matrix Space() const { return StaysBehind ? Matrix::Identity : Object().Transform().ToWorld(); }
    BoundingBox Bounds() const override { return Around(bounds_, Space()); }

    // Advances all particles by some seconds. Called by every frame.
    void Advance(float seconds);

    void Describe(Fields& fields) override;

private:
    struct Particle {
        Vector3 Begin;
        Vector3 Velocity;
        Quaternion Turn;
        float Age;
        float Lifetime;
        float Size;
        float Spin;
        Colour Tint;
    };

    void OnEnabled() override;
    void OnDisabled() override;
    void OnAnimate() override;

    void Begin();
    void End(Living living);
    std::size_t Room() const { return static_cast<std::size_t>(std::clamp(Limit, 0, MostParticles)); }
    void Emit(float seconds);
    void Add(float age);
    void Show();
    Shown ShowOne(const Particle& particle) const;
    float SizeAt(float share) const;
    // A random number from 0 to 1.
    float Chance() {
        constexpr auto least = std::minstd_rand::min(), most = std::minstd_rand::max();
        return static_cast<float>(random_() - least) / static_cast<float>(most - least);
    }
    float Choose(const Range& range) { return range.Least + (range.Most - range.Least) * Chance(); }
    Vector3 ChooseDirection();

    std::minstd_rand random_;
    std::vector<Particle> particles_;
    std::vector<Shown> shown_;
    BoundingBox bounds_;
    bool isEmitting_ = false;
    bool isPaused_ = false;
    bool isFresh_ = false;  // begun, but not shown yet; its time starts with the first frame that shows it
    float wait_ = 0;
    float time_ = 0;  // seconds since the emission began
    std::size_t nextBurst_ = 0;
    float nextBirth_ = 0;
};

}  // namespace Engine
