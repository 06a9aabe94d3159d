/*
 * Checks the pools for single objects: the concurrent one, which obeys the process-wide settings
 * in ObjectPools, and the single-threaded one, which keeps objects without them. Get takes a kept
 * object or makes one, and Release runs a hook and then keeps or drops the object. AllocWrap ties
 * one Release to a scope. The settings and statistics are shared by the whole process, so tests
 * turn on what they need and the fixture resets it afterwards.
 */
#include <gtest/gtest.h>
#include <set>
#include <thread>

#include "framework/core/pool/AllocWrap.h"
#include "framework/core/pool/ConcurrentObjectPool.h"
#include "framework/core/pool/SingleThreadObjectPool.h"

using namespace Varnis;

namespace {

struct Message {
    int number = 0;
};

// Restores the settings of the process after each test.
class ObjectPoolTest : public testing::Test {
protected:
    ~ObjectPoolTest() override {
        ObjectPools::ClearPool();
        ObjectPools::SetEnableObjectPool(false);
        ObjectPools::SetMaxObjectCount(0);
        ObjectPools::SetEnableStatistics(false);
    }

    int released_ = 0;
    // The third function runs on release, also for an object that the pool then drops. It is not
    // called for a release that is refused.
    ConcurrentObjectPool<Message> shared_{nullptr, nullptr, [this](auto&, auto&) { ++released_; }};
};
using ObjectPoolThreads = ObjectPoolTest;

}  // namespace

TEST_F(ObjectPoolTest, SharedPoolKeepsNothingByDefault) {
    const Ref<Message> first = shared_.Get();
    shared_.Release(first);
    EXPECT_EQ(0, shared_.StackCount());
    EXPECT_EQ(1, released_);
    EXPECT_NE(first, shared_.Get());
}

TEST_F(ObjectPoolTest, SharedPoolDropsWhatIsAboveTheLimit) {
    ObjectPools::SetEnableObjectPool(true);
    ObjectPools::SetEnableStatistics(true);
    ObjectPools::SetMaxObjectCount(2);
    const std::vector<Ref<Message>> objects{shared_.Get(), shared_.Get(), shared_.Get()};
    for (const Ref<Message>& object : objects) shared_.Release(object);
    EXPECT_EQ(2, shared_.StackCount());
    EXPECT_EQ(3, released_);
    // Objects 0 and 1 were kept and object 2 was dropped. The last one kept comes out first.
    EXPECT_EQ(objects[1], shared_.Get());

    const ObjectPools::Statistics counted = ObjectPools::CurrentStatistics();
    const ObjectPools::Tuple& messages = counted.Types[&PooledTypeOf<Message>()];
    for (const ObjectPools::Tuple& tuple : {messages, counted.Total}) {
        // Three objects were made. Two were kept and one of them was taken out again, which leaves
        // 1 in the pool, and 1 was dropped at the limit of 2.
        EXPECT_EQ(3, tuple.AllocCount);
        EXPECT_EQ(1, tuple.PoolCount);
        EXPECT_EQ(1, tuple.DropCount);
    }
    ObjectPools::ClearPool();
    EXPECT_EQ(0, ObjectPools::TotalAllocCount());
}

TEST_F(ObjectPoolTest, SecondReleaseInARowIsRefusedWithStatisticsOn) {
    ObjectPools::SetEnableObjectPool(true);
    ObjectPools::SetEnableStatistics(true);
    const Ref<Message> object = shared_.Get();
    shared_.Release(object);
    try {
        shared_.Release(object);
        FAIL();
    } catch (const InvalidOperationException& error) {
        EXPECT_EQ("Internal error. Trying to destroy object that is already released to pool.",
                  error.Message());
    }
    // The refused release changed nothing: the hook ran once, and the object is in the pool once.
    EXPECT_EQ(1, released_);
    EXPECT_EQ(1, shared_.StackCount());
}

TEST_F(ObjectPoolTest, ClearEndsWhenObjectsReturnThemselves) {
    struct Returning : IPoolingObject {
        // Puts the object back into the pool that is just being cleared. A Clear that went on
        // until the pool was empty would not end.
        void Dispose() override { pool->Release(self); }
        void Destory() override { destroyed = true; }
        ObjectPool<Returning>* pool = nullptr;
        Ref<Returning> self;
        bool destroyed = false;
    };
    ObjectPools::SetEnableObjectPool(true);
    ConcurrentObjectPool<Returning> pool;
    const Ref<Returning> object = pool.Get();
    object->pool = &pool;
    object->self = object;
    pool.Release(object);
    pool.Clear();
    EXPECT_TRUE(object->destroyed);
    EXPECT_EQ(1, pool.StackCount());
    // Ends the object's reference to itself, which would otherwise keep it alive after the test.
    object->self = nullptr;
}

TEST_F(ObjectPoolTest, SingleThreadPoolGivesBackTheLastReleased) {
    SingleThreadObjectPool<Message> pool([](auto&) { return MakeRef<Message>(Message{7}); },
                                         [](auto&, const Ref<Message>& object) { ++object->number; });
    const Ref<Message> a = pool.Get(), b = pool.Get();
    EXPECT_EQ(8, a->number);
    pool.Release(a);
    pool.Release(b);
    EXPECT_EQ(2, pool.StackCount());
    EXPECT_EQ(b, pool.Get());
    EXPECT_EQ(9, b->number);
    pool.Dispose();
    EXPECT_EQ(0, pool.StackCount());
}

TEST_F(ObjectPoolTest, PoolOfATypeKnownAtRunTimeMakesBoxedValues) {
    // Without a type argument the pool works with Value, and uses the given type to make a
    // default, here 0.
    SingleThreadObjectPool<> pool(TypeOf<std::int32_t>());
    const Value made = pool.Get();
    EXPECT_EQ(Value(0), made);
    pool.Release(5);
    EXPECT_EQ(Value(5), pool.Get());
}

TEST_F(ObjectPoolTest, WrapReleasesOnce) {
    const auto pool = MakeRef<SingleThreadObjectPool<Message>>();
    AllocWrap<Message> wrap(pool->Get(), pool);
    AllocWrap<Message> moved = std::move(wrap);
    // Moving left this wrapper without an object, so its Dispose returns nothing to the pool.
    wrap.Dispose();
    EXPECT_EQ(0, pool->StackCount());
    moved.Dispose();
    moved.Dispose();
    EXPECT_EQ(1, pool->StackCount());
    { const AllocWrap<Message> another(pool->Get(), pool); }
    // The block borrowed the one kept object and its destructor returned it, so the count is 1 as
    // before.
    EXPECT_EQ(1, pool->StackCount());

    // The destructor ignores errors, since nobody could catch them there. Dispose throws them.
    const auto failing = MakeRef<SingleThreadObjectPool<Message>>(
        nullptr, nullptr, [](auto&, const Ref<Message>&) { throw IOException("disk full"); });
    { const AllocWrap<Message> quiet(failing->Get(), failing); }
    AllocWrap<Message> loud(failing->Get(), failing);
    EXPECT_THROW(loud.Dispose(), IOException);
}

TEST_F(ObjectPoolThreads, NoObjectIsHandedOutTwice) {
    ObjectPools::SetEnableObjectPool(true);
    ObjectPools::SetEnableStatistics(true);
    ConcurrentObjectPool<Message> pool;
    const auto work = [&] {
        for (int i = 0; i < 2000; ++i) {
            const Ref<Message> a = pool.Get(), b = pool.Get();
            // Detects an object that is lent twice. Each thread changes its b and watches its a,
            // so if one object were both, number could change between the two readings.
            const int before = a->number;
            ++b->number;
            EXPECT_EQ(before, a->number);
            pool.Release(a);
            pool.Release(b);
        }
    };
    std::thread other(work);
    work();
    other.join();
    // The totals cover the whole process. They match this pool because it is the one in use while
    // statistics are on.
    EXPECT_EQ(pool.StackCount(), ObjectPools::TotalPoolCount());
    // Each of the two threads holds at most two objects at a time, so there is no need for more
    // than 4.
    EXPECT_GE(4, ObjectPools::TotalAllocCount());
}
