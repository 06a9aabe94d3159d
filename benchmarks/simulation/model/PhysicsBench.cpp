/*
 * Measures ticks of the physics system on a track of static colliders: empty, with characters, and
 * with bodies that are kept in motion. Track owns the frame and what it is built from, and Add
 * puts moving entities on it. Measure first runs ticks that don't count, then times the given tick
 * and reports allocations and growth of the frame's heap. Forces and moves are applied after
 * Track::Tick, so they take effect in the tick that follows.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/frame/BattleDefinition.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {
namespace {

using namespace Lockstep;

// Takes half the size along each axis: a half of 1 gives a box 2 wide.
Shape3D Box(const FixedVector3& half) {
    Shape3D shape{};
    shape.Kind = ShapeKind3D::Box;
    shape.HalfExtents = half;
    return shape;
}

// Leaves physics as the single system, so that a tick measures little else.
struct OnlyPhysics : BattleDefinition {
    using BattleDefinition::BattleDefinition;
    SystemList CreateSystems(const RuntimeConfigBase&, const SimulationConfig&) const override {
        std::vector<std::unique_ptr<SystemBase>> systems;
        systems.push_back(std::make_unique<PhysicsSystem3D>());
        return SystemList(std::move(systems));
    }
};

// A track of 500 static colliders, 25 metres wide and 200 long: plates, with low walls and ramps on them.
class Track {
public:
    Track() {
        auto map = std::make_shared<MapAsset>();
        for (int i = 0; i < 500; ++i) {
            StaticCollider3D& collider = map->StaticColliders.emplace_back();
            // Ten colliders share a row: five plates, then five obstacles at the same places. x
            // runs from -10 to 10 in steps of 5, and z from 0 to 196 in steps of 4. For i = 27
            // that gives x = 0 and z = 8, and 27 % 10 = 7 makes it an obstacle.
            const Fixed x = i % 5 * 5 - 10, z = i / 10 * 4;
            const bool isPlate = i % 10 < 5;
            // Plates are 1 thick and centred at -1/2, so their top lies at 0. Walls are centred at
            // 1/2 and stand on it. Plates of 5 by 4 fill the grid without gaps.
            collider.Position = {x, isPlate ? Fixed(-1) / 2 : Fixed::Half, z};
            collider.Shape =
                isPlate ? Box({Fixed(5) / 2, Fixed::Half, 2}) : Box({1, Fixed::Half, Fixed(1) / 5});
            // Every obstacle whose number is divisible by 3 is tilted by 30 and turned by its
            // number, which makes it a ramp. The first is i = 6, turned by 120.
            if (!isPlate && i % 3 == 0) collider.Rotation = {30, i * 20, 0};
        }
        assets_.Add(map, "track");
        RuntimeConfig config;
        config.Map = {map->Guid};
        // Must leave room for the largest run, which adds 200 bodies.
        limits_.EntityCapacity = 1024;
        Battle = std::make_unique<Simulation::Frame>(
            FrameContext{game_, systems_, assets_, limits_, nullptr, 30, log_, events_, nullptr}, config);
    }

    EntityRef Add(int index, const Shape3D& shape, bool isCharacter) {
        Simulation::Frame& frame = *Battle;
        const EntityRef entity = frame.Create();
        // Spreads the entities without random numbers, so that each run is alike. x stays within
        // -11 to 11 and z within 0 to 189; index 1 lands at -4 and 37. Since 37 and 190 share no
        // divisor, no z repeats among the first 190.
        const FixedVector3 position{index * 7 % 23 - 11, 2, index * 37 % 190};
        frame.Add(entity, Transform3D{position, FixedQuaternion::Identity});
        frame.Add<Collider3D>(entity).Shape = shape;
        Body3D& body = frame.Add<Body3D>(entity);
        body.IsActive = true;
        body.InverseMass = 1;
        body.Friction = body.LinearDamping = Fixed::Half;
        // Characters get 0 and other bodies 1: the benchmark moves characters itself, so they must
        // not fall or tip over.
        body.GravityScale = !isCharacter;
        body.LocksRotation = isCharacter;
        return entity;
    }
    void Tick() {
        Battle->BeginTick();
        Battle->Update();
    }

    std::unique_ptr<Simulation::Frame> Battle;

private:
    const OnlyPhysics game_{"."};
    SimulationConfig limits_;
    // Needs game_ and limits_, so it must stay below them. The capacity is set later, in the
    // constructor, but CreateSystems ignores its arguments here.
    const SystemList systems_ = game_.CreateSystems(RuntimeConfig(), limits_);
    AssetDatabase assets_;
    const LogSink log_ = [](LogLevel, std::string_view) {};
    EventPool events_;
};

// Runs `tick` again and again, and counts its allocations from the system and from the frame.
template <class TTick>
void Measure(benchmark::State& state, Track& track, const TTick& tick) {
    // Lets the bodies drop from their starting height and the buffers grow first, so that the
    // figures describe the steady state.
    for (int i = 0; i < 300; ++i) tick();
    const std::int64_t allocations = AllocationCount();
    const std::size_t size = track.Battle->Heap().Bytes().size();
    for (auto _ : state) tick();
    // A total over all timed ticks, not an average, and so is the growth in bytes below.
    state.counters["allocations"] = static_cast<double>(AllocationCount() - allocations);
    state.counters["growth"] = static_cast<double>(track.Battle->Heap().Bytes().size() - size);
}

// The yardstick: a tick with nothing to do.
void EmptyTrack(benchmark::State& state) {
    Track track;
    Measure(state, track, [&] { track.Tick(); });
}
BENCHMARK(EmptyTrack)->Unit(benchmark::kMicrosecond);

// Characters run along the track by themselves. In each tick they make the same queries as their controllers.
void Characters(benchmark::State& state) {
    Track track;
    Shape3D shape{};
    shape.Kind = ShapeKind3D::Capsule;
    shape.Radius = Fixed(2) / 5;
    shape.Height = Fixed(9) / 5;
    // Half the height, so the position of a character is at its feet.
    shape.Offset = {0, Fixed(9) / 10, 0};
    std::vector<EntityRef> characters;
    for (int i = 0; i < state.range(0); ++i) characters.push_back(track.Add(i, shape, true));
    // Declared outside the tick so that the queries can use its memory again.
    std::pmr::vector<Hit3D> hits;
    const Physics3D& physics = track.Battle->Physics();
    Measure(state, track, [&] {
        track.Tick();
        for (const EntityRef character : characters) {
            FixedVector3& position = track.Battle->Get<Transform3D>(character).Position;
            const FixedVector3 up{0, Fixed(1) / 10, 0};
            physics.CastLine(position + up, position - up, -1);
            physics.Overlap(shape, position, -1, hits);
            // Puts the character back on top of the plates, whatever the physics did to its
            // height.
            position.Y = 0;
            position.Z += Fixed(1) / 5;
            // Back to the start before the track ends at 198. With steps of 1/5, a lap takes about
            // 975 ticks.
            if (position.Z > 195) position.Z = 0;
        }
    });
}
// Runs with 4, 8, 16 and 32 characters.
BENCHMARK(Characters)->Unit(benchmark::kMicrosecond)->RangeMultiplier(2)->Range(4, 32);

// Balls and crates that are pushed to and fro, so that they never rest.
void Bodies(benchmark::State& state) {
    Track track;
    Shape3D ball{};
    ball.Kind = ShapeKind3D::Sphere;
    ball.Radius = Fixed(2) / 5;
    std::vector<EntityRef> bodies;
    for (int i = 0; i < state.range(0); ++i)
        bodies.push_back(track.Add(i, i % 4 == 0 ? Box(FixedVector3::One * (Fixed(2) / 5)) : ball, false));
    int tick = 0;
    Measure(state, track, [&] {
        track.Tick();
        ++tick;
        for (std::size_t i = 0; i < bodies.size(); ++i) {
            const FixedVector3& position = track.Battle->Get<Transform3D>(bodies[i]).Position;
            // Near the edges a stronger force pushes back to the middle. Elsewhere the direction
            // flips every 64 ticks, and every 100 along the track, shifted by i so that the bodies
            // don't turn all at once. With tick 60 and i = 10, 70 / 64 is 1 and gives 3 sideways,
            // while 70 / 100 is 0 and gives -4 along the track.
            const Fixed side = position.X > 8 ? -6 : position.X < -8 ? 6 : (tick + i) / 64 % 2 ? 3 : -3;
            const Fixed ahead = position.Z > 185 ? -6 : position.Z < 5 ? 6 : (tick + i) / 100 % 2 ? 4 : -4;
            track.Battle->Get<Body3D>(bodies[i]).AddForce({side, 0, ahead});
        }
    });
}
BENCHMARK(Bodies)->Unit(benchmark::kMicrosecond)->Arg(50)->Arg(100)->Arg(200);

}  // namespace
}  // namespace Simulation
