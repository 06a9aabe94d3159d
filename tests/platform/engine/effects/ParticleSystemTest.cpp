/*
 * Checks the timing, repeatability, control and cost of particle systems. Each test sets the
 * public fields of a system and then moves time on, either through the main loop or with Advance,
 * and counts or measures the living particles. The first frame after switching on only starts a
 * system, and time counts from the next one. Particle places are relative to the system's own
 * space, so a place in the world needs Space() as well.
 */
#include <gtest/gtest.h>
#include <sanitizer/allocator_interface.h>

#include "platform/engine/Application.h"
#include "platform/engine/effects/ParticleSystem.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

class ParticleSystemTest : public testing::Test {
protected:
    void Frame(std::chrono::milliseconds time) { application.Loop().Step(time); }
    // A burst of three particles at once, and one of three more after half a second. Each particle lives for
    // a second.
    static void FillIn(ParticleSystem& system) {
        // The system plays for longer than the last particle lives: the second burst ends at 1.5
        // seconds, the system at 2.
        system.Duration = 2;
        system.Bursts = {{0, 3}, {0.5f, 3}};
        system.Radii = {1, 1, 1};
        system.Outwards = {2, 5};
        system.Drag = 3;
        system.Weight = 1;
        system.Size = {0.1f, 0.5f};
        system.Colours = {Colour::Of(0xFF0000), Colour::Of(0x00FF00)};
    }
    // Gives places in the space of the system, so systems with different transforms can be
    // compared.
    static std::vector<Vector3> Places(const ParticleSystem& system) {
        std::vector<Vector3> places;
        for (const auto& particle : system.Particles()) places.push_back(particle.Place.Translation());
        return places;
    }

    Application application{{.show = [](const std::string&) {}}};
    Scenes& scenes = application.Scenes();
    Handle<GameObject> object = scenes.Create("effect");
    Handle<ParticleSystem> system = object->AddComponent<ParticleSystem>();
};

TEST_F(ParticleSystemTest, PlaysOnceAndBeginsAnewWhenItIsSwitchedOnAgain) {
    FillIn(*system);
    // Time is 0 here and then 0.6, 1.1, 1.6 and 2.1 seconds. The first burst lives from 0 to 1 and
    // the second from 0.5 to 1.5, which gives 3, 6, 3 and 0 particles. At 1.6 the system still
    // plays, as its duration is 2.
    Frame(16ms);
    ASSERT_EQ(system->Particles().size(), 3);
    const std::vector<Vector3> first = Places(*system);
    Frame(600ms);
    EXPECT_EQ(system->Particles().size(), 6);
    Frame(500ms);
    EXPECT_EQ(system->Particles().size(), 3);
    Frame(500ms);
    EXPECT_TRUE(system->Particles().empty());
    EXPECT_TRUE(system->IsPlaying());
    Frame(500ms);
    EXPECT_FALSE(system->IsPlaying());

    object->SetActive(false);
    object->SetActive(true);
    Frame(16ms);
    // The places are equal to the last bit, so the random values also begin anew.
    EXPECT_EQ(Places(*system), first);
}

TEST_F(ParticleSystemTest, WaysDoNotDependOnTheRateOfFrames) {
    FillIn(*system);
    system->Rate = {20, 40};
    // Copied before any time has passed, so both begin in the same state and draw the same random
    // values.
    const Handle<GameObject> copy = scenes.Copy(*object);
    const auto other = copy->GetComponent<ParticleSystem>();
    // The same 0.75 seconds, once in a single step and once in 75 steps.
    system->Advance(0.75f);
    for (int i = 0; i < 75; ++i) other->Advance(0.01f);
    ASSERT_GT(system->Particles().size(), 15);
    // Particles that appear at the same moment may have another order.
    const auto sorted = [](const ParticleSystem& one) {
        std::vector<Vector3> places = Places(one);
        std::ranges::sort(places, {}, &Vector3::X);
        return places;
    };
    const std::vector<Vector3> places = sorted(*system), others = sorted(*other);
    ASSERT_EQ(places.size(), others.size());
    for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(Vector3::Distance(places[i], others[i]), 0.01f) << i;
}

TEST_F(ParticleSystemTest, CallsReachAllBelowThatAreOn) {
    const auto child = scenes.Create("child", *object);
    const auto below = child->AddComponent<ParticleSystem>();
    for (const auto& one : {system, below}) {
        one->Loops = true;
        one->Rate = {100, 100};
        one->Lifetime = {0.5f, 0.5f};
    }
    Frame(16ms);
    Frame(95ms);
    // At a hundred a second, a particle appears at 0, 10 and so on up to 90 ms, which makes ten
    // within 95 ms.
    EXPECT_EQ(below->Particles().size(), 10);
    system->Pause();
    Frame(100ms);
    EXPECT_EQ(below->Particles().size(), 10);
    system->Play();
    // A second call changes nothing: the next 100 ms bring ten more particles and not twenty.
    system->Play();
    Frame(100ms);
    EXPECT_EQ(below->Particles().size(), 20);
    // Stops new particles only. The living ones stay until their half second is over, and the
    // system counts as playing until then.
    system->Stop();
    Frame(100ms);
    EXPECT_EQ(below->Particles().size(), 20);
    EXPECT_TRUE(below->IsPlaying());
    system->Stop(ParticleSystem::Living::Go);
    EXPECT_FALSE(below->IsPlaying());
    EXPECT_TRUE(below->Particles().empty());

    // A child that is switched off is left out when its parent is told to play.
    child->SetActive(false);
    system->Play();
    EXPECT_TRUE(system->IsPlaying());
    EXPECT_FALSE(below->IsPlaying());
}

TEST_F(ParticleSystemTest, TheyFollowTheObjectOrStayBehind) {
    for (const bool stays : {false, true}) {
        SCOPED_TRACE(stays);
        // Switching off and on starts the system anew for each round.
        object->SetActive(false);
        object->Transform().SetLocal({5, 0, 0}, Space::Euler({0, 90, 0}), Vector3(2));
        system->StaysBehind = stays;
        system->Bursts = {{0, 1}};
        system->Velocity = {0, 0, 1};
        object->SetActive(true);
        Frame(16ms);
        object->Transform().SetPosition({50, 0, 0});
        Frame(500ms);
        ASSERT_EQ(system->Particles().size(), 1);
        const Matrix place = system->Particles()[0].Place * system->Space();
        // In half a second the particle moves 0.5 along its own Z. The scale doubles this, and the
        // turn by 90 degrees points it along X. That adds 1 to the place where the object was, 5,
        // or to where it is now, 50.
        EXPECT_LT(Vector3::Distance(place.Translation(), {stays ? 6.0f : 51.0f, 0, 0}), 1e-4f);
        EXPECT_NEAR(place.Up().Length(), 2, 1e-4f);
        EXPECT_NE(system->Bounds().Contains(place.Translation()),
                  Varnis::Geometry::ContainmentType::Disjoint);
    }
}

// Lies outside the test because the hooks are plain functions that cannot capture anything. It is
// atomic since other threads may allocate too.
std::atomic<int> allocations = 0;

TEST_F(ParticleSystemTest, TakesNoMemoryOnceItIsSteady) {
    FillIn(*system);
    system->Loops = true;
    system->Rate = {20, 40};
    // Lets the lists grow to their full size before anything is counted.
    for (int i = 0; i < 100; ++i) Frame(16ms);
    __sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t) { ++allocations; },
                                              [](const volatile void*) {});
    allocations = 0;
    // These 3.2 seconds are longer than the duration of 2, so a new loop begins within them and
    // must not allocate either.
    for (int i = 0; i < 200; ++i) Frame(16ms);
    EXPECT_EQ(allocations, 0);
    // Without living particles, the zero above would prove nothing.
    EXPECT_GT(system->Particles().size(), 10);
}

TEST_F(ParticleSystemTest, BrokenNumbersCostNeitherTimeNorMemory) {
    // A loop without length could begin endlessly often within one frame, and the rate is far
    // beyond what an int can count. The frames have to end all the same.
    system->Duration = 0;
    system->Loops = true;
    system->Rate = {1e30f, 1e30f};
    system->Limit = 2'000'000'000;
    system->Bursts = {{0, 2'000'000'000}};
    Frame(16ms);
    Frame(1s);
    // MostParticles holds even where Limit asks for more.
    EXPECT_LE(system->Particles().size(), ParticleSystem::MostParticles);
}

}  // namespace
}  // namespace Engine
