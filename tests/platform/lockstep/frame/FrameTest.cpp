/*
 * Checks how a frame names entities and keeps their components, from single rules up to 5000
 * random steps compared with a map of maps. Changes go in through Create, Set, Add, Remove and
 * Destroy and are read back through Get, TryGet, Count and the Walk helper. The place of Update
 * matters: it ends the tick, and only after it is the memory of a removed component given out
 * again. The tests share no frame, and the second argument of a fixture limits its number of
 * entities.
 */
#include <random>

#include "tests/platform/lockstep/TestGame.h"

namespace Lockstep::Testing {
namespace {

using SetResult = FrameBase::SetResult;

std::vector<std::uint8_t> Snapshot(const FrameBase& frame) {
    std::vector<std::uint8_t> bytes;
    frame.Snapshot(bytes);
    return bytes;
}

// Keeps the indexes in walk order and drops the versions, so that an expected order can be written
// as plain numbers.
template <class T>
std::vector<std::int32_t> Walk(FrameBase& frame) {
    std::vector<std::int32_t> entities;
    for (const auto [entity, component] : frame.Walk<T>()) entities.push_back(entity.Index);
    return entities;
}

TEST(Entities, StaleReferencesNameNothing) {
    FrameFixture frame({}, 3);
    const EntityRef first = frame->Create();
    EXPECT_EQ(first, (EntityRef{0, 1}));
    EXPECT_EQ(frame->Set(first, Crate{}), SetResult::Added);
    EXPECT_EQ(frame->Set(first, Crate{first}), SetResult::Replaced);
    EXPECT_EQ(frame->Get<Crate>(first).Neighbour, first);
    EXPECT_TRUE(frame->Destroy(first));
    EXPECT_FALSE(frame->Destroy(first));

    const EntityRef second = frame->Create();
    EXPECT_EQ(second.Index, first.Index) << "the place is used again";
    frame->Set(second, Crate{});
    // In turn: the destroyed entity, the empty reference, a negative index, the first index past a
    // capacity of 3, and a version that place 0 does not have now. Index 0 is alive again as
    // second, so a check of the index alone would accept the first and the last of them.
    for (const EntityRef nobody : {first, EntityRef{}, EntityRef{-1, 1}, EntityRef{3, 1}, EntityRef{0, 2}}) {
        EXPECT_FALSE(frame->Exists(nobody));
        EXPECT_FALSE(frame->Has<Crate>(nobody));
        EXPECT_EQ(frame->Set(nobody, Crate{}), SetResult::NoSuchEntity);
        EXPECT_THROW(frame->Get<Crate>(nobody), std::invalid_argument);
        EXPECT_FALSE(frame->Remove<Crate>(nobody));
    }
    frame->Create();
    frame->Create();
    // The second entity and the two just made fill all three places; the failed fourth leaves the
    // count as it was.
    EXPECT_THROW(frame->Create(), std::length_error);
    EXPECT_EQ(frame->EntityCount(), 3);
}

TEST(Components, LeaveNothingBehindWhenMemoryRunsOut) {
    // The memory that a first component needs becomes free step by step, so each allocation fails once.
    for (const auto& sizes : {std::vector{8, 32, 32, 24}, {24, 32, 32, 8}}) {
        FrameFixture frame;
        const EntityRef entity = frame->Create();
        FrameHeap& heap = frame->Heap();
        std::vector<std::uint32_t> needed;
        for (const int size : sizes) needed.push_back(heap.Allocate(size));
        // Fills the heap completely: each size is taken until the heap refuses it, then half of
        // it, down to 8 bytes. The inner loop ends only by the exception. After this the blocks in
        // needed are the only memory that can become free.
        for (std::uint32_t size = FrameHeap::MaxSize / 2; size >= 8; size /= 2) try {
                for (;;) heap.Allocate(size);
            } catch (const std::bad_alloc&) {
            }

        for (const std::uint32_t block : needed) {
            // Set is tried with none, one, two and three of the four blocks free. A failed attempt
            // that kept a block would make a later one run short, so the Set after the loop would
            // throw as well.
            EXPECT_THROW(frame->Set(entity, Crate{entity}), std::bad_alloc);
            EXPECT_FALSE(frame->Has<Crate>(entity));
            EXPECT_EQ(frame->Count<Crate>(), 0);
            EXPECT_TRUE(Walk<Crate>(*frame).empty());
            heap.Free(block);
        }
        EXPECT_EQ(frame->Set(entity, Crate{entity}), SetResult::Added);
        EXPECT_EQ(Walk<Crate>(*frame), (std::vector{entity.Index}));
    }
}

TEST(Components, AreWalkedInTheOrderInWhichTheyCame) {
    FrameFixture frame;
    std::vector<EntityRef> entities;
    for (int i = 0; i < 6; ++i) frame->Add(entities.emplace_back(frame->Create()), Crate{});
    frame->Remove<Crate>(entities[0]);
    frame->Destroy(entities[3]);
    frame->Update();
    frame->Add(entities[0], Crate{});
    frame->Add(frame->Create(), Crate{});  // reuses number 3
    // Entity 0 lost its crate and got a new one, so it comes after 5 instead of in its old place;
    // the new entity with index 3 follows it.
    EXPECT_EQ(Walk<Crate>(*frame), (std::vector{1, 2, 4, 5, 0, 3}));

    std::vector<std::int32_t> seen;
    for (const auto [entity, crate] : frame->Walk<Crate>()) {
        seen.push_back(entity.Index);
        if (entity == entities[2]) {
            frame->Destroy(entities[2]);
            frame->Destroy(entities[4]);
            frame->Remove<Crate>(entities[5]);
            frame->Add(entities[5], Crate{});
            crate->Neighbour = entities[1];  // the component exists until the end of the tick
        }
    }
    // At entity 2 the walk loses 4, which is still ahead. Entity 5 is ahead too, but its new crate
    // came during the walk and is not visited until the next one.
    EXPECT_EQ(seen, (std::vector{1, 2, 0, 3}));
    EXPECT_EQ(frame->Count<Crate>(), 4);
    frame->Update();
    EXPECT_EQ(Walk<Crate>(*frame), (std::vector{1, 0, 3, 5}));
}

TEST(Components, KeepTheirPlaceInMemory) {
    FrameFixture frame({}, 2000);
    const EntityRef entity = frame->Create();
    Runner* const runner = &frame->Add(entity, Runner{7, 0, {}, {}, 0});
    frame->Add(entity, Crate{});
    for (int i = 0; i < 1500; ++i) frame->Add(frame->Create(), Runner{i, 0, {}, {}, 0});
    EXPECT_EQ(frame->TryGet<Runner>(entity), runner);
    frame->Destroy(entity);
    // This runner must not get the memory of the destroyed one, because Update has not run yet.
    frame->Add(frame->Create(), Runner{});
    EXPECT_EQ(runner->Player, 7) << "readable to the end of the tick";
    frame->Update();
    frame->Add(frame->Create(), Runner{9, 0, {}, {}, 0});
    EXPECT_EQ(runner->Player, 9) << "and then used again";
}

TEST(Components, BehaveLikeAMapOfMaps) {
    FrameFixture frame({}, 40);
    std::mt19937 random(3);
    std::map<EntityRef, std::map<int, int>> expected;
    for (int step = 0; step < 5000; ++step) {
        // While the map is empty, found is its end and must not be read; what is then 0, which
        // only creates.
        auto found = expected.begin();
        if (!expected.empty()) std::advance(found, random() % expected.size());
        const int what = expected.empty() ? 0 : random() % 8;
        if (what == 0 && expected.size() < 40) expected[frame->Create()];
        // The inner map has key 0 for a runner and key 1 for a crate, with the step of the last
        // write as value.
        if (what == 1 || what == 2)
            frame->Set(found->first, Runner{step, 0, {}, {}, 0}), found->second[0] = step;
        if (what == 3 || what == 4) frame->Set(found->first, Crate{{step, 0}}), found->second[1] = step;
        if (what == 5) ASSERT_EQ(frame->Remove<Runner>(found->first), found->second.erase(0) == 1);
        if (what == 6) ASSERT_EQ(frame->Remove<Crate>(found->first), found->second.erase(1) == 1);
        if (what == 7 && random() % 2) frame->Destroy(found->first), expected.erase(found);
        if (step % 50 != 0) continue;
        frame->Update();
        int runners = 0;
        for (const auto& [entity, components] : expected) {
            const Runner* const runner = frame->TryGet<Runner>(entity);
            const Crate* const crate = frame->TryGet<Crate>(entity);
            // Steps start at 0, so -1 can stand for a component that is not there.
            ASSERT_EQ(runner ? runner->Player : -1, components.contains(0) ? components.at(0) : -1);
            ASSERT_EQ(crate ? crate->Neighbour.Index : -1, components.contains(1) ? components.at(1) : -1);
            runners += runner != nullptr;
        }
        ASSERT_EQ(frame->Count<Runner>(), runners);
        ASSERT_EQ(static_cast<int>(Walk<Runner>(*frame).size()), runners);
        // The copy has the same capacity of 40, since a snapshot does not fit into a smaller
        // frame.
        FrameFixture copy({}, 40);
        copy->Load(Snapshot(*frame));
        ASSERT_EQ(copy->Checksum(), frame->Checksum());
    }
}

TEST(Components, SingletonsAreAlone) {
    FrameFixture frame;
    EXPECT_FALSE(frame->HasSingleton<Match>());
    EXPECT_THROW(frame->GetSingleton<Match>(), std::invalid_argument);
    frame->GetOrAddSingleton<Match>().Rounds = 4;
    EXPECT_EQ(frame->GetOrAddSingleton<Match>().Rounds, 4);
    // One entity already carries a Match, so a second one is refused.
    EXPECT_THROW(frame->Set(frame->Create(), Match{}), std::invalid_argument);
    for (const auto [entity, match] : frame->Walk<Match>()) frame->Destroy(entity);
    EXPECT_EQ(frame->TryGetSingleton<Match>(), nullptr);
}

TEST(ComponentRegistry, GivesIdsInTheOrderOfTheTypes) {
    // Two frames exist here and the count is still 23, so a further frame registers no type again.
    FrameFixture one, other;
    EXPECT_EQ(ComponentRegistry::IdOf<MapEntityLink>(), 3);
    EXPECT_EQ(ComponentRegistry::IdOf<Transform3D>(), 18);
    EXPECT_EQ(ComponentRegistry::IdOf<ViewLink>(), 19);
    EXPECT_EQ(ComponentRegistry::IdOf<Runner>(), 20);
    EXPECT_EQ(ComponentRegistry::IdOf<Match>(), 22);
    EXPECT_EQ(ComponentRegistry::Get().Count(), 23);
}

}  // namespace
}  // namespace Lockstep::Testing
