/*
 * Checks that pools of collections lend used objects again, emptied and with their room kept, and
 * that a borrowed object finds its way back. The Alloc functions for collections return a wrapper
 * that gives the object back on Dispose or at the end of its scope, while plain Alloc needs a
 * Release. Tests recognise reuse by comparing addresses or references. Pooling in the static and
 * the shared pools depends on a process-wide switch, which tests turn off again when they are
 * done.
 */
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/pool/CollectionObjectPool.h"
#include "framework/core/pool/CollectionPool.h"

using namespace Varnis;

TEST(SingleThreadCollectionPool, LendsTheSameListAgainAndEmpty) {
    SingleThreadCollectionPool pool;
    const ArrayList<int>* first = nullptr;
    {
        const auto list = pool.AllocList<int>(std::vector{1, 2, 3});
        EXPECT_EQ(3, list->Count());
        first = &*list;
        const auto other = pool.AllocList<int>();
        EXPECT_NE(first, &*other);
    }
    const auto again = pool.AllocList<int>();
    // The wrappers were destroyed in reverse order, first other, then list. The pool hands out the
    // last one returned, so this is the first list again.
    EXPECT_EQ(first, &*again);
    EXPECT_EQ(0, again->Count());
    EXPECT_NE(static_cast<void*>(&*pool.AllocList<unsigned>()), first);
}

TEST(SingleThreadCollectionPool, StringWriterComesBackWithoutText) {
    SingleThreadCollectionPool pool;
    // The wrapper is a temporary, so the writer is back in the pool at the end of this line.
    pool.AllocStringWriter()->Write("text");
    const auto writer = pool.AllocStringWriter();
    writer->Write("next");
    EXPECT_EQ("next", writer->ToString());
}

TEST(SingleThreadCollectionPool, ListsCanBePrepared) {
    SingleThreadCollectionPool pool;
    EXPECT_EQ(0, pool.AllocList<int>(Ref<ArrayList<int>>())->Count());
    EXPECT_EQ(2, pool.AllocList<int>(MakeRef<ArrayList<int>>(std::vector{1, 2}))->Count());
    EXPECT_EQ(1, pool.AllocList<int>([](ArrayList<int>& list) { list.Add(7); })->Count());
    EXPECT_LE(100, pool.AllocList<int>(100)->Capacity());
    // Gets the list that the line above returned. Its room for 100 elements was kept, although 0
    // is asked for here.
    EXPECT_LE(100, pool.AllocList<int>(0)->Capacity());
    EXPECT_EQ("text", pool.AllocList<>(std::vector<Value>{1, "text"})->operator[](1).As<std::string>());
}

TEST(SingleThreadCollectionPool, ReusedArraysHaveTheAskedLength) {
    SingleThreadCollectionPool pool;
    const std::vector<int> five{1, 2, 3, 4, 5};
    EXPECT_EQ((std::vector{1, 2, 3}), *pool.AllocArray<int>(3, five));
    // Copying ends at the shorter of the two: length 3 takes 1, 2, 3 of the five numbers, and
    // length 6 takes all five and fills the last place with 0.
    EXPECT_EQ((std::vector{1, 2, 3, 4, 5, 0}), *pool.AllocArray<int>(6, five));
}

TEST(SingleThreadCollectionPool, BorrowedListOutlivesTheRegistry) {
    auto pool = std::make_unique<SingleThreadCollectionPool>();
    auto map = pool->AllocMap<Text, int>();
    const TypeInfo& type = PooledTypeOf<AutoReleaseMap<Text, int>>();
    // Keeps the old pool reachable, so that the test can look into it after the registry has
    // dropped it.
    const Ref<AbstractObjectPool> before = pool->GetPool(type);
    pool->Dispose();
    EXPECT_EQ(nullptr, pool->GetPool(type));
    // Asking again makes a new pool for the same type. The map borrowed earlier still belongs to
    // the old one.
    pool->AllocMap<Text, int>().Dispose();
    EXPECT_NE(before, pool->GetPool(type));
    pool = nullptr;
    map->Put("key", 1);
    map.Dispose();
    // The map went back to the pool it came from, although the registry no longer exists.
    EXPECT_EQ(1, before->StackCount());
}

TEST(SingleThreadCollectionPool, ObjectsOfAnyClassComeBackAsTheyWere) {
    SingleThreadCollectionPool pool;
    const Ref<std::string> text = pool.Alloc<std::string>([](auto&) { return MakeRef<std::string>("new"); });
    EXPECT_EQ("new", *text);
    *text = "used";
    pool.Release(text);
    // The function that makes an object is called just when the pool is empty. "used" also shows
    // that plain objects are not reset.
    EXPECT_EQ("used",
              *pool.AllocAutoRelease<std::string>([](auto&) { return MakeRef<std::string>("ignored"); }));
    EXPECT_THROW(pool.Alloc(TypeOf<std::string>()), InvalidCastException);

    EXPECT_EQ(Value(0), pool.Alloc(TypeOf<std::int32_t>()));
    // The pool accepts a value that it did not make.
    pool.Release(Value(5));
    EXPECT_EQ(Value(5), pool.Alloc(TypeOf<std::int32_t>()));
}

TEST(CollectionObjectPool, ReusesListsOnlyWithPoolingOn) {
    // Returns a reference to the list after giving it back. Both results stay alive during the
    // comparison, so a new list cannot get the address of an old one by chance.
    const auto lend = [] {
        auto list = CollectionObjectPool<int>::AllocList(std::vector{1, 2});
        const Ref<AutoReleaseList<int>> object = list.Value();
        list.Dispose();
        EXPECT_EQ(0, object->Count());
        return object;
    };
    EXPECT_NE(lend(), lend());
    ObjectPools::SetEnableObjectPool(true);
    EXPECT_EQ(lend(), lend());
    ObjectPools::SetEnableObjectPool(false);

    const auto stack = CollectionObjectPool<>::AllocStack();
    stack->push("boxed");
    EXPECT_EQ(Value("boxed"), stack->top());
}

TEST(CollectionPoolThreads, OneThreadGivesBackWhatAnotherBorrowed) {
    ObjectPools::SetEnableObjectPool(true);
    CollectionPool pool;
    const auto work = [&](auto element) {
        for (int i = 0; i < 100; ++i) {
            auto list = pool.AllocList<decltype(element)>();
            ASSERT_EQ(0, list->Count());
            list->Add(element);
            // The list is given back on another thread. Joining at once makes sure that this has
            // happened before the next round borrows.
            std::thread([moved = std::move(list)]() mutable { moved.Dispose(); }).join();
            // Clears at i = 0, 20, 40, 60 and 80, possibly while the other thread has a list of
            // its own on loan.
            if (i % 20 == 0) pool.Clear();
        }
    };
    std::thread other([&] { work('a'); });
    work(1);
    other.join();
    ObjectPools::SetEnableObjectPool(false);
}
