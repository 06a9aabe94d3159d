// HashMap beside std::unordered_map: look-up, insertion and enumeration, with integers and with texts as
// keys.

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cstdint>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/core/collections/HashMap.h"

namespace {

using Varnis::HashMap;

// The common start of the texts has 17 characters. Comparing two keys must go past it, and the
// texts do not fit into the 15 characters that a std::string of libstdc++ holds without
// allocating.
template <class K>
K MakeKey(std::uint32_t number) {
    if constexpr (std::is_same_v<K, std::string>) {
        return "template/ability/" + std::to_string(number);
    } else {
        // Numbers from 2^31 on become negative as std::int32_t, but remain distinct.
        return static_cast<K>(number);
    }
}

// Distinct keys in random order, and the same keys in another order for the look-ups.
template <class K>
struct Keys {
    // The fixed seed gives both kinds of map the same keys in the same order, so their times can
    // be compared.
    explicit Keys(std::int64_t count) {
        std::mt19937 random(7);
        // Drops numbers drawn twice, so the loop goes on until there are as many distinct ones as
        // asked for.
        std::set<std::uint32_t> numbers;
        while (numbers.size() < static_cast<std::size_t>(count)) numbers.insert(random());
        for (const std::uint32_t number : numbers) added.push_back(MakeKey<K>(number));
        // The set yields its numbers in ascending order. Without this, the maps would be filled
        // with sorted keys.
        std::shuffle(added.begin(), added.end(), random);
        asked = added;
        // Asking in the order of insertion could walk through memory in sequence and make look-ups
        // seem faster than they are.
        std::shuffle(asked.begin(), asked.end(), random);
    }
    std::vector<K> added;
    std::vector<K> asked;
};

// The overloads of Insert and LookUp give both maps one interface, so that the benchmarks below
// need no knowledge of the map.
template <class K>
void Insert(HashMap<K, int>& map, const K& key, int value) {
    map.TryAdd(key, value);
}
template <class K>
void Insert(std::unordered_map<K, int>& map, const K& key, int value) {
    map.emplace(key, value);
}

// The key must be in the map, since the result is used unchecked. The same holds for the overload
// below.
template <class K>
int LookUp(const HashMap<K, int>& map, const K& key) {
    return *map.Find(key);
}
template <class K>
int LookUp(const std::unordered_map<K, int>& map, const K& key) {
    return map.find(key)->second;
}

template <class Map, class K>
Map Filled(const std::vector<K>& keys) {
    Map map;
    for (std::size_t i = 0; i < keys.size(); ++i) Insert(map, keys[i], static_cast<int>(i));
    return map;
}

template <class Map, class K>
void BM_Insert(benchmark::State& state) {
    const Keys<K> keys(state.range(0));
    for (auto _ : state) {
        // The map starts empty and dies at the end of the iteration, so the time includes its
        // growth and its destruction.
        const Map map = Filled<Map>(keys.added);
        benchmark::DoNotOptimize(&map);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

template <class Map, class K>
void BM_LookUp(benchmark::State& state) {
    const Keys<K> keys(state.range(0));
    const Map map = Filled<Map>(keys.added);
    for (auto _ : state) {
        int sum = 0;
        for (const K& key : keys.asked) sum += LookUp(map, key);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

template <class Map, class K>
void BM_LookUpAbsent(benchmark::State& state) {
    // Makes twice the keys, fills the map with the first half and asks for the second: for 1000,
    // keys 0 to 999 are added and 1000 to 1999 are looked up. As the keys are distinct, found
    // stays 0.
    const Keys<K> keys(state.range(0) * 2);
    const std::size_t half = keys.added.size() / 2;
    const Map map = Filled<Map>(std::vector<K>(keys.added.begin(), keys.added.begin() + half));
    for (auto _ : state) {
        int found = 0;
        for (std::size_t i = half; i < keys.added.size(); ++i) {
            // Chosen at compile time by the member that the map offers.
            if constexpr (requires { map.ContainsKey(keys.added[i]); }) {
                found += map.ContainsKey(keys.added[i]);
            } else {
                found += map.contains(keys.added[i]);
            }
        }
        benchmark::DoNotOptimize(found);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

// On some processors such a short loop takes twice the time if one of its jumps crosses a 32-byte boundary,
// so its code gets a fixed alignment.
template <class Map>
[[gnu::noinline, gnu::aligned(64)]] int Sum(const Map& map) {
    // If this were inlined, the loop would move into its caller, where the alignment of this
    // function means nothing.
    int sum = 0;
    for (const auto& [key, value] : map) sum += value;
    return sum;
}

template <class Map, class K>
void BM_Enumerate(benchmark::State& state) {
    // The keys are a temporary and are gone before the timed loop. The map has its own.
    const Map map = Filled<Map>(Keys<K>(state.range(0)).added);
    for (auto _ : state) benchmark::DoNotOptimize(Sum(map));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

// The counter is the number of allocations of all look-ups together.
void BM_LookUpByView(benchmark::State& state) {
    const Keys<std::string> keys(state.range(0));
    const auto map = Filled<HashMap<std::string, int>>(keys.added);
    // The views point into the texts of keys.asked, so keys must live as long as they do.
    const std::vector<std::string_view> views(keys.asked.begin(), keys.asked.end());
    // Read after the preparation, so that filling the map does not count. If a look-up turned its
    // view into a std::string, the length of the texts would force an allocation and the counter
    // would show it.
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        int sum = 0;
        for (const std::string_view key : views) sum += *map.Find(key);
        benchmark::DoNotOptimize(sum);
    }
    state.counters["allocations"] = static_cast<double>(AllocationCount() - before);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

using IntHashMap = HashMap<std::int32_t, int>;
using IntUnorderedMap = std::unordered_map<std::int32_t, int>;
using TextHashMap = HashMap<std::string, int>;
using TextUnorderedMap = std::unordered_map<std::string, int>;

// One use registers 12 measurements, four maps with three sizes, and the two maps of a key type
// follow each other in the report.
#define BENCH_BESIDE(NAME)                                                                    \
    BENCHMARK_TEMPLATE(NAME, IntHashMap, std::int32_t)->Arg(16)->Arg(1000)->Arg(100000);      \
    BENCHMARK_TEMPLATE(NAME, IntUnorderedMap, std::int32_t)->Arg(16)->Arg(1000)->Arg(100000); \
    BENCHMARK_TEMPLATE(NAME, TextHashMap, std::string)->Arg(16)->Arg(1000)->Arg(100000);      \
    BENCHMARK_TEMPLATE(NAME, TextUnorderedMap, std::string)->Arg(16)->Arg(1000)->Arg(100000)

BENCH_BESIDE(BM_LookUp);
BENCH_BESIDE(BM_LookUpAbsent);
BENCH_BESIDE(BM_Insert);
BENCH_BESIDE(BM_Enumerate);
BENCHMARK(BM_LookUpByView)->Arg(1000);

}  // namespace
