/*
 * Checks the object pools and the least-recently-used cache, with no resource loading involved.
 * Pool tests take a handle from a static pool, dispose of it and look at what the next request
 * gives, which shows order, reuse and stale handles. These pools are shared by the tests, so the
 * fixture empties them after each one. Cache tests watch a callback that records the values pushed
 * out.
 */
#include <gtest/gtest.h>

#include "framework/engine/resource/pool/LRUCache.h"
#include "framework/engine/resource/pool/ListPool.h"
#include "framework/engine/resource/pool/ObjectPool.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/framework/engine/resource/Game.h"

namespace Code::System::Pool {
namespace {

class Effect final : public IPoolable {
public:
    std::function<void()> OnClear;

    void Clear() override {
        // The listener is taken out before it runs, so a nested Clear finds none, and the next use
        // of the object inherits none.
        if (const auto listener = std::exchange(OnClear, nullptr)) listener();
    }
    void Dispose() override {
        Clear();
        ObjectPool<Effect>::Release(*this);
    }
};

class PoolTest : public testing::Test {
protected:
    // This body runs before game_ and window_ are destroyed, so the pools are emptied while the
    // application still exists.
    ~PoolTest() override { PoolSystem::Clear(); }

    const std::shared_ptr<Window::ScriptedWindow> window_ = std::make_shared<Window::ScriptedWindow>();
    Game game_{{.window = window_}};
};

TEST_F(PoolTest, HandsOutTheOldestObject) {
    const Pooled<Effect> a = ObjectPool<Effect>::Get(), b = ObjectPool<Effect>::Get();
    Effect& first = *a;
    Effect& second = *b;
    EXPECT_NE(&first, &second);
    a.Dispose();
    EXPECT_TRUE(ObjectPool<Effect>::Contains(first));
    EXPECT_FALSE(ObjectPool<Effect>::Contains(second));
    b.Dispose();
    // The first object released comes out first; a stack would give the second one. Dropping the
    // temporary handle does not put the object back.
    EXPECT_EQ(ObjectPool<Effect>::Get().Get(), &first);
    EXPECT_EQ(ObjectPool<Effect>::Get().Get(), &second);
}

TEST_F(PoolTest, WhoHeldAnObjectTooLongReachesNoOtherUse) {
    const Pooled<Effect> old = ObjectPool<Effect>::Get();
    const Pooled<Effect> copy = old;
    Effect& effect = *old;
    old.Dispose();
    const Pooled<Effect> present = ObjectPool<Effect>::Get();
    ASSERT_EQ(present.Get(), &effect);
    // The address is in use again, yet the copy belongs to the ended use and therefore equals
    // null.
    EXPECT_EQ(copy, nullptr);
    EXPECT_THROW(copy->Clear(), Varnis::NullReferenceException);
    copy.Dispose();
    EXPECT_TRUE(present);
    EXPECT_NE(present, old);
    EXPECT_FALSE(ObjectPool<Effect>::Contains(effect));
    EXPECT_TRUE(game_.Complaints().empty());
}

TEST_F(PoolTest, ObjectsThatHearOfTheirEndAreReleasedOnce) {
    const Pooled<Effect> effect = ObjectPool<Effect>::Get();
    int heard = 0;
    effect->OnClear = [&] {
        ++heard;
        // The handle is already empty while Clear runs inside Dispose, so the nested Dispose does
        // nothing.
        EXPECT_FALSE(effect);
        effect.Dispose();
    };
    effect.Dispose();
    EXPECT_EQ(heard, 1);
    EXPECT_TRUE(game_.Complaints().empty());
}

TEST_F(PoolTest, NoticesASecondRelease) {
    const Pooled<Effect> used = ObjectPool<Effect>::Get();
    Effect& effect = *used;
    ObjectPool<Effect>::Release(effect);
    // This bypasses the handle. A second entry in the pool would give one object to two owners,
    // which the last check rules out.
    ObjectPool<Effect>::Release(effect);
    EXPECT_EQ(game_.Complaints(), std::vector<std::string>{"The object has been released!"});
    EXPECT_EQ(ObjectPool<Effect>::Get().Get(), &effect);
    EXPECT_NE(ObjectPool<Effect>::Get().Get(), &effect);
}

TEST_F(PoolTest, ForgetsWhatIsIdleWhenMemoryRunsLow) {
    const Pooled<Effect> used = ObjectPool<Effect>::Get();
    std::weak_ptr<IPoolable> idle;
    {
        // The handle ends with this scope, so only the pool can keep the idle object alive.
        const Pooled<Effect> released = ObjectPool<Effect>::Get();
        idle = released->weak_from_this();
        released.Dispose();
    }
    EXPECT_FALSE(idle.expired());
    window_->Arrive(Window::MemoryShortage());
    game_.Step();
    EXPECT_TRUE(idle.expired());
    Effect& effect = *used;
    used.Dispose();
    EXPECT_EQ(ObjectPool<Effect>::Get().Get(), &effect);
}

TEST_F(PoolTest, ListsComeBackEmpty) {
    const Pooled<ListPool<int>> list = ListPool<int>::Get();
    list->assign({1, 2, 3});
    const int* const memory = list->data();
    list.Dispose();
    const Pooled<ListPool<int>> next = ListPool<int>::Get();
    EXPECT_TRUE(next->empty());
    next->push_back(4);
    // One number fits into the memory that held three, so an equal address proves that the
    // capacity was kept.
    EXPECT_EQ(next->data(), memory);
}

class LRUCacheTest : public testing::Test {
protected:
    std::vector<int> Removed() { return std::exchange(removed_, {}); }

    std::vector<int> removed_;
    // Declared after removed_, so the list still exists if the callback runs while the cache is
    // destroyed.
    Utility::LRUCache<std::string, int> cache_{[this](int value) { removed_.push_back(value); }};
};

TEST_F(LRUCacheTest, GivesTheYoungestOfAKey) {
    cache_.Release("a", 1);
    cache_.Release("b", 2);
    cache_.Release("a", 3);
    cache_.Release("b", 3);  // stays under "a", since it is in the cache already
    EXPECT_EQ(cache_.Count(), 3);
    EXPECT_EQ(cache_.Get("a"), 3);
    EXPECT_FALSE(cache_.Contain(3));
    EXPECT_EQ(cache_.Get("a"), 1);
    EXPECT_EQ(cache_.Get("a"), std::nullopt);
    EXPECT_EQ(cache_.Get("b"), 2);
    EXPECT_EQ(cache_.Get("b"), std::nullopt);
    EXPECT_EQ(Removed(), std::vector<int>());
}

TEST_F(LRUCacheTest, LetsGoOfTheOldest) {
    // One value more than the capacity of 20 goes in, so 0 drops out and 1 to 20 stay. Capacity 18
    // then removes 1 and 2.
    for (int i = 0; i <= cache_.DefaultCapacity; ++i) cache_.Release(i % 2 ? "odd" : "even", i);
    EXPECT_EQ(Removed(), std::vector<int>{0});
    cache_.SetCapacity(18);
    EXPECT_EQ(Removed(), (std::vector<int>{1, 2}));
    // This takes 20, the youngest even value, without reporting it. Of the remaining 3 to 19,
    // capacity 3 removes the 14 values from 3 to 16.
    cache_.Get("even");
    cache_.SetCapacity(3);
    EXPECT_EQ(Removed().size(), 14u);
    cache_.Clear();
    EXPECT_EQ(Removed(), (std::vector<int>{17, 18, 19}));
    EXPECT_EQ(cache_.Count(), 0);
    EXPECT_EQ(cache_.Get("odd"), std::nullopt);
}

}  // namespace
}  // namespace Code::System::Pool
