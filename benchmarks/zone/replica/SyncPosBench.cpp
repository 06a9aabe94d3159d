/*
 * Measures how long it takes to read one message with the positions of 500 units, at three depths:
 * a reader written by hand, the codec alone, and the codec with a zone that receives the message.
 * All of them read the same bytes, which are encoded once. They share one measuring function,
 * which runs a round ahead of the count, so that what is set up on first use stays out of the
 * figures.
 */
#include <benchmark/benchmark.h>
#include <cstring>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/zone/replica/Meadow.h"
#include "framework/core/collections/ArrayList.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/messages/BattleCodec.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/Recycle.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/units/LayerUnit.h"

// Every frame brings the places of 500 units that move and turn. From the bytes to the units, this may take
// three times as long as a reader that was written for these bytes alone, and must not allocate memory.

namespace {

using namespace Orbel::Data;
using namespace Orbel::Data::Message;

// Both objects are made on the first call. The root comes first because the codec is built from
// its templates, and statics are destroyed in reverse order, so the root outlives the codec.
BattleCodec& Codec() {
    static const auto root = ZoneDataFactory::Factory().CreateEditorTemplates("file:///nowhere", false);
    static BattleCodec codec(root->Templates(), false);
    return codec;
}

const std::vector<std::uint8_t>& Bytes() {
    static const auto bytes = [] {
        const auto moves = MakeRef<SyncPosEvent>();
        moves->Init(500, 33);
        for (int i = 0; i < 500; ++i) {
            UnitSyncPos& record = moves->readed_units_pos->AddPlace();
            record.Begin(static_cast<std::uint32_t>(1 + i));
            record.SetPosition({static_cast<float>(i), 2, 3});
            record.SetDirection(1);
        }
        std::vector<std::uint8_t> written;
        Codec().doEncode(moves, written);
        return written;
    }();
    return bytes;
}

// Measures `round`, and counts its allocations.
void Measure(benchmark::State& state, auto round) {
    // Also builds the static codec and bytes, if no earlier benchmark has done so.
    round();
    const std::int64_t before = AllocationCount();
    for (auto _ : state) round();
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
}

}  // namespace

static void SyncPosByHand(benchmark::State& state) {
    struct Record {
        std::uint32_t id;
        // Tells by its bits which fields follow: 1 for the position, 2 for the direction, 4 for
        // the main state, 8 for the sub state and 16 for `upward`. Fields that are left out stay
        // zero or empty, as emplace_back() value-initializes the record.
        std::uint8_t modifer;
        std::uint8_t mainState;
        float x, y, z, direction, upward;
        std::string subState;
    };
    std::vector<Record> records;
    // Together with clear(), which keeps the capacity, this spares the rounds from allocating for
    // the vector.
    records.reserve(500);
    Measure(state, [&] {
        const std::uint8_t* next = Bytes().data() + 4 + 1;
        const std::uint8_t* const end = Bytes().data() + Bytes().size();
        // Reads seven bits per byte, lowest first, until a byte below 0x80: F4 03 gives 0x74 + (3
        // << 7) = 500. It stops after five bytes or at the end of the data.
        const auto varint = [&] {
            std::uint32_t value = 0;
            for (int shift = 0; next < end && shift < 35; shift += 7) {
                value |= (*next & 0x7Fu) << shift;
                if (*next++ < 0x80) break;
            }
            return value;
        };
        const auto number = [&](float& value) {
            // With fewer than four bytes left, neither the value nor the position changes.
            if (end - next < 4) return;
            std::memcpy(&value, next, 4);
            next += 4;
        };
        varint();
        records.clear();
        // The count is half of the number read: 1000 means 500 records.
        for (std::uint32_t left = varint() / 2; left > 0; --left) {
            Record& record = records.emplace_back();
            record.id = varint();
            if (next < end) record.modifer = *next++;
            if ((record.modifer & 1) != 0) {
                number(record.x);
                number(record.y);
                number(record.z);
            }
            if ((record.modifer & 2) != 0) number(record.direction);
            if ((record.modifer & 4) != 0 && next < end) record.mainState = *next++;
            if ((record.modifer & 8) != 0) {
                std::uint16_t length = 0;
                // Copies from the old position and moves on by two in one step.
                if (end - next >= 2) std::memcpy(&length, std::exchange(next, next + 2), 2);
                // Each character takes two bytes, of which the first is kept.
                for (; length > 0 && end - next >= 2; --length, next += 2)
                    record.subState += static_cast<char>(*next);
            }
            if ((record.modifer & 16) != 0) number(record.upward);
        }
        benchmark::DoNotOptimize(records.data());
    });
}
BENCHMARK(SyncPosByHand);

static void SyncPosByCodec(benchmark::State& state) {
    Measure(state, [] {
        Ref<Object> message;
        Codec().doDecode(Bytes(), message);
        Recycle(std::move(message));
    });
}
BENCHMARK(SyncPosByCodec);

static void SyncPosToUnits(benchmark::State& state) {
    // Built outside the measured rounds, so adding the units costs them nothing.
    const auto zone = MakeRef<Varnis::Game3D::Slave::Layer::Meadow>(500);
    Measure(state, [&] {
        Ref<Object> message;
        Codec().doDecode(Bytes(), message);
        zone->PreQueueEvent(message);
        // Comes last, since the message is given away here.
        Recycle(std::move(message));
    });
    // Unit 500 has index 499, and the bytes put it at X = 499. Meadow placed it at 2 + 49 * 4 =
    // 198, so only the message can have brought it there.
    if (zone->GetUnit(500)->RemotePos().X != 499) state.SkipWithError("nobody has moved");
}
BENCHMARK(SyncPosToUnits);
