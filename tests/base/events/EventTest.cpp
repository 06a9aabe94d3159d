/*
 * Checks which listeners an event reaches while others are added, removed or destroyed, where
 * their exceptions go, and that calls allocate nothing. Listeners append characters to one shared
 * string, whose content shows who ran and in what order, so each test that reads it clears it
 * first.
 */
#include <gtest/gtest.h>
#include <memory>
#include <sanitizer/allocator_interface.h>
#include <string>

#include "base/events/Event.h"
#include "tests/base/events/CountedNew.h"

namespace Varnis {

namespace {

std::string heard;

struct Ear : ListenerOwner {
    void Hear(char sound) { heard += sound; }
};
struct Body {
    virtual ~Body() = default;
};
// Body comes first, so with the usual ABIs the Ear lies at another address than the Animal.
// Removing through an Animal pointer must still find what was added through an Ear pointer.
struct Animal : Body, Ear {};

TEST(Event, CallsTheListenersOfItsBeginningInOrder) {
    heard.clear();
    Event<char> event;
    const Listener<char> last([](char) { heard += '2'; });
    event.Add([&](char) {
        heard += '1';
        event.Remove(last);
        event.Add([](char) { heard += '3'; });
    });
    event.Add(last);
    event('x');
    // The second listener was removed during this call but still has its turn, and the one added
    // meanwhile waits for the next call.
    EXPECT_EQ(heard, "12");
    event('x');
    EXPECT_EQ(heard, "1213");
}

TEST(Event, KnowsAMethodOfAnObjectAgainAndIsSilentAfterItsEnd) {
    heard.clear();
    Event<char> event;
    auto animal = std::make_unique<Animal>();
    Ear* const ear = animal.get();
    event.Add<&Ear::Hear>(ear);
    event.Add<&Ear::Hear>(ear);
    // Two were added and one is removed, so the sound is heard once.
    event.Remove<&Ear::Hear>(animal.get());
    event('a');
    EXPECT_EQ(heard, "a");
    animal.reset();
    event('b');
    EXPECT_EQ(heard, "a");
    EXPECT_TRUE(event.IsEmpty());
}

TEST(Event, ASubscriptionThatEndsIsSilentAtOnce) {
    heard.clear();
    Event<char> event;
    Subscription self, other;
    const auto captured = std::make_shared<char>('1');
    self = event.Subscribe([&, captured](char sound) {
        self = nullptr;
        other = nullptr;
        event(sound);
        // A callback that is destroyed while it runs keeps its captured values until it returns.
        heard += *captured;
    });
    other = event.Subscribe([](char) { heard += '2'; });
    event.Add([](char) { heard += '3'; });
    event('x');
    // The nested call reaches only the last listener (3), then the captured 1 follows, and the
    // outer call skips the ended subscription and reaches the last listener again (3).
    EXPECT_EQ(heard, "313");
    EXPECT_EQ(captured.use_count(), 1);
}

TEST(Event, WhatAListenerThrowsReachesTheCallerOrItsHandler) {
    heard.clear();
    Event<char> event;
    event.Add([](char) { throw std::string("lost voice"); });
    event.Add([](char sound) { heard += sound; });
    EXPECT_THROW(event('a'), std::string);
    int errors = 0;
    event.CallEach(
        [&](const std::exception_ptr& error) {
            ++errors;
            EXPECT_THROW(std::rethrow_exception(error), std::string);
        },
        'b');
    EXPECT_EQ(errors, 1);
    EXPECT_EQ(heard, "b");
}

TEST(Event, TakesNoMemoryForCallsAndForWhoHasGone) {
    ASSERT_GT(CountedNew(), 0);
    Event<int&> event;
    std::vector<Subscription> kept;
    for (int i = 0; i < 100; ++i) kept.push_back(event.Subscribe([](int& calls) { ++calls; }));
    const std::size_t size = __sanitizer_get_current_allocated_bytes();
    for (int i = 0; i < 10'000; ++i) {
        const Subscription brief = event.Subscribe([](int&) { FAIL(); });
    }
    // Fewer than 10 bytes may remain for each of the 10,000 ended subscriptions.
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), size + 100'000);
    int calls = 0;
    const std::int64_t before = CountedNew();
    for (int frame = 0; frame < 10; ++frame) event(calls);
    EXPECT_EQ(CountedNew(), before);
    EXPECT_EQ(calls, 1000);
}

}  // namespace

}  // namespace Varnis
