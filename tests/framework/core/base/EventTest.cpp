/*
 * Checks which listeners an event calls when the list changes during a call, and that a listening
 * object is recognized and dropped at its end.
 */
#include <gtest/gtest.h>
#include <memory>
#include <string>

#include "framework/core/base/Event.h"

namespace Varnis {

namespace {

std::string heard;

struct Ear : ListenerOwner {
    void Hear(char sound) { heard += sound; }
};
struct Body {
    virtual ~Body() = default;
};
struct Animal : Body, Ear {};

TEST(Event, CallsTheListenersOfItsBeginningInOrder) {
    heard.clear();
    Event<char> event;
    const Listener<char> last([](char) { heard += '2'; });
    // The first call keeps to its list of 1 and 2 despite the changes, and the second finds 1 and
    // 3: "12", then "13".
    event.Add([&](char) {
        heard += '1';
        event.Remove(last);
        event.Add([](char) { heard += '3'; });
    });
    event.Add(last);
    event('x');
    EXPECT_EQ(heard, "12");
    event('x');
    EXPECT_EQ(heard, "1213");
}

TEST(Event, KnowsAMethodOfAnObjectAgainAndIsSilentAfterItsEnd) {
    heard.clear();
    Event<char> event;
    auto animal = std::make_unique<Animal>();
    Ear* const ear = animal.get();
    // Ear is the second base of Animal, so both pointers can differ in address, yet Remove must
    // match them. It takes away one of the two equal entries.
    event.Add<&Ear::Hear>(ear);
    event.Add<&Ear::Hear>(ear);
    event.Remove<&Ear::Hear>(animal.get());
    event('a');
    EXPECT_EQ(heard, "a");
    animal.reset();
    event('b');
    EXPECT_EQ(heard, "a");
    EXPECT_TRUE(event.IsEmpty());
}

}  // namespace

}  // namespace Varnis
