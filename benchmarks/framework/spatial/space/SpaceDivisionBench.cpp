// Finds and moves objects in a space division, beside a plain loop over an array of positions.
//
// `density` is the average number of objects in a cell. `places` is the number of places at which queries
// take turns: the data around a few places stays in the processor's cache, that around a thousand does not.
// 40 places with density 4 have as many objects around them as 4 places with density 40, but there each query
// waits longer for memory.

#include <benchmark/benchmark.h>
#include <cmath>
#include <cstdint>
#include <random>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/spatial/space/SpaceDivision.h"

namespace {

using namespace Varnis;

constexpr float kCell = 20;
constexpr float kReach = 2 * kCell;

struct Position {
    float X = 0;
    float Y = 0;
    float SpeedX = 0;
    float SpeedY = 0;
};

struct Unit : Position {
    Unit() : Entry(*this) {}
    Space::SpaceDivision<Unit>::SpaceUserTag Entry;
};

// Objects at random places of a square world, whose size follows from their density.
template <class Object>
struct World {
    World(std::int64_t objects, std::int64_t density)
        : size(kCell * std::sqrt(static_cast<float>(objects) / static_cast<float>(density))),
          objects(static_cast<std::size_t>(objects)) {
        std::mt19937 random(1);
        std::uniform_real_distribution<float> place(0, size);
        std::uniform_real_distribution<float> speed(-1, 1);
        for (Position& object : this->objects)
            object = {place(random), place(random), speed(random), speed(random)};
    }

    // Moves an object by one step. Objects turn back at the borders.
    void Move(Position& object) const {
        object.X += object.SpeedX;
        object.Y += object.SpeedY;
        if (object.X < 0 || object.X >= size) object.SpeedX = -object.SpeedX;
        if (object.Y < 0 || object.Y >= size) object.SpeedY = -object.SpeedY;
    }

    float size;
    std::vector<Object> objects;
};

struct DividedWorld : World<Unit> {
    DividedWorld(std::int64_t count, std::int64_t density)
        : World(count, density), division(size, size, kCell, kCell) {
        division.Init();
        for (Unit& unit : objects) division.SwapSpace(unit.Entry, unit.X, unit.Y, true);
    }

    Space::SpaceDivision<Unit> division;
};

// The kinds of queries: each has a test for a single object, and a search through the division.
struct Radius {
    static bool Finds(const Position& object, const Position& center) {
        const float dx = object.X - center.X;
        const float dy = object.Y - center.Y;
        return dx * dx + dy * dy <= kReach * kReach;
    }
    static void Ask(const DividedWorld& world, const Position& center, auto visitor) {
        world.division.ForEachNearObjects(center.X, center.Y, kReach, visitor);
    }
};
struct Rectangle {
    static bool Finds(const Position& object, const Position& center) {
        return std::abs(object.X - center.X) <= kReach && std::abs(object.Y - center.Y) <= kReach;
    }
    static void Ask(const DividedWorld& world, const Position& center, auto visitor) {
        world.division.ForEachNearObjectsRect(center.X - kReach, center.Y - kReach, center.X + kReach,
                                              center.Y + kReach, visitor);
    }
};

// Calls query(center) for one place after the other. It returns how many objects it found.
template <class Query>
void Run(benchmark::State& state, float worldSize, Query query) {
    std::mt19937 random(2);
    std::uniform_real_distribution<float> place(0, worldSize);
    std::vector<Position> centers(static_cast<std::size_t>(state.range(2)));
    for (Position& center : centers) center = {place(random), place(random)};
    std::size_t next = 0;
    std::int64_t found = 0;
    for (auto _ : state) found += query(centers[next++ % centers.size()]);
    state.counters["found"] =
        benchmark::Counter(static_cast<double>(found), benchmark::Counter::kAvgIterations);
}

template <class Shape>
void Scan(benchmark::State& state) {
    const World<Position> world(state.range(0), state.range(1));
    Run(state, world.size, [&](const Position& center) {
        std::int64_t found = 0;
        for (const Position& object : world.objects) found += Shape::Finds(object, center) ? 1 : 0;
        return found;
    });
}
template <class Shape>
void Query(benchmark::State& state) {
    const DividedWorld world(state.range(0), state.range(1));
    Run(state, world.size, [&](const Position& center) {
        std::int64_t found = 0;
        Shape::Ask(world, center, [&](const Unit& unit) { found += Shape::Finds(unit, center) ? 1 : 0; });
        return found;
    });
}

void MovePositions(benchmark::State& state) {
    World<Position> world(state.range(0), state.range(1));
    for (auto _ : state) {
        for (Position& object : world.objects) world.Move(object);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
void MoveInDivision(benchmark::State& state) {
    DividedWorld world(state.range(0), state.range(1));
    std::int64_t changes = 0;
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        for (Unit& unit : world.objects) {
            world.Move(unit);
            changes += world.division.SwapSpace(unit.Entry, unit.X, unit.Y, true) ? 1 : 0;
        }
    }
    state.counters["allocations"] = static_cast<double>(AllocationCount() - before);
    state.counters["changes"] =
        benchmark::Counter(static_cast<double>(changes), benchmark::Counter::kAvgIterations);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void Worlds(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgNames({"objects", "density", "places"})->Args({10'000, 4, 4})->Args({1'000'000, 4, 4});
}
void MoreWorlds(benchmark::internal::Benchmark* benchmark) {
    Worlds(benchmark);
    benchmark->Args({100'000, 4, 40})->Args({100'000, 40, 4})->Args({1'000'000, 4, 1000});
}
BENCHMARK(Scan<Radius>)->Apply(Worlds);
BENCHMARK(Query<Radius>)->Apply(MoreWorlds);
BENCHMARK(Scan<Rectangle>)->Apply(Worlds);
BENCHMARK(Query<Rectangle>)->Apply(MoreWorlds);
BENCHMARK(MovePositions)->ArgNames({"objects", "density"})->Args({100'000, 4});
BENCHMARK(MoveInDivision)->ArgNames({"objects", "density"})->Args({100'000, 4});

}  // namespace
