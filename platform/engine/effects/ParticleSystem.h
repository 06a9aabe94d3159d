#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <random>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {

// Lets small solids fly from where its object is: puffs, stars, drops. All have the same mesh, and each a
// place, turn, size and colour of its own. They come and go by their size, so nothing has to be transparent.
//
// It plays from when it is switched on, and begins anew each time. Equal seeds give equal particles, whatever
// the rate of frames.
class ParticleSystem final : public Renderer {
public:
    using Renderer::Renderer;

    std::shared_ptr<const Engine::Mesh> Mesh;

    // Each particle has a value of its own in between.
    struct Range {
        float Least = 0;
        float Most = 0;
    };

    // ---- When they come, in seconds

    float Duration = 1;  // of the emission
    bool Loops = false;  // the emission begins again after that
    bool PlaysAtOnce = true;
    Range Delay;  // until the emission begins for the first time
    Range Lifetime{1, 1};
    bool Emits = true;
    Range Rate;  // so many in a second
    struct Burst {
        float Time = 0;  // since the emission began, less than Duration
        std::int32_t Count = 0;
        void Describe(Fields& fields);
    };
    std::vector<Burst> Bursts;  // in the order of their time
    std::int32_t Limit = 50;    // how many there can be at once, up to MostParticles
    static constexpr std::int32_t MostParticles = 1000;
    std::uint32_t Seed = 1;

    // ---- Where they begin and fly, in the axes of the object

    Vector3 Centre;
    Vector3 Radii;             // of the ball in which they begin; a flat one is a disc
    bool BeginsAtRim = false;  // of that ball
    Range Outwards;            // their speed away from its centre
    Vector3 Velocity;          // what is added to that
    float Weight = 0;          // 1 falls like a stone, less than 0 rises
    float Drag = 0;            // the higher, the sooner the air stops them
    bool StaysBehind = false;  // they stay in the world while the object moves on

    // ---- How they look

    Range Size{1, 1};
    std::vector<float> Sizes;  // by which that is multiplied during their life, at even steps
    enum class Stand {
        Upright,  // as the object does
        AnyWay,
        Ahead,  // their Forward leads where they fly
    };
    Stand Stands = Stand::Upright;
    Range Spin;                   // degrees in a second, about their own Up
    std::vector<Colour> Colours;  // each takes one of them, by which those of the mesh are multiplied

    // ---- Calls, for all particle systems of the object and below it that are on

    // Goes on after Pause. While it emits, nothing changes.
    void Play();
    void Pause();
    enum class Living { Stay, Go };
    // No new ones come.
    void Stop(Living living = Living::Stay);

    // Until the last particle is gone; also while paused.
    bool IsPlaying() const noexcept { return isEmitting_ || !particles_.empty(); }

    // ---- What there is to draw

    struct Shown {
        Matrix Place;  // from the mesh to Space
        Colour Tint;
    };
    const std::vector<Shown>& Particles() const noexcept { return shown_; }
    // From there to the world.
    Matrix Space() const { return StaysBehind ? Matrix::Identity : Object().Transform().ToWorld(); }
    BoundingBox Bounds() const override { return Around(bounds_, Space()); }

    // Goes on by so many seconds. Every frame does this by itself.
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
    // From 0 to 1.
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
    bool isFresh_ = false;  // its time begins with the first frame in which it shows
    float wait_ = 0;
    float time_ = 0;  // since the emission began
    std::size_t nextBurst_ = 0;
    float nextBirth_ = 0;
};

}  // namespace Engine
