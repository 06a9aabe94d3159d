/*
 * Checks how NotifyInvokers passes pushes on to handlers. A handler is registered for a type, for
 * a route or for every push, and takes the message either as an object or in binary form. A push
 * may arrive in either form too and is converted where a handler needs the other one. The
 * fixture's callbacks append to one shared string, so a single comparison shows who was called, in
 * which order and with what. The last test leaves the fixture aside and uses atomic counters,
 * because its callbacks run on several threads.
 */
#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "framework/io/messages/NotifyInvokers.h"
#include "tests/framework/io/messages/Room.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples;
using Varnis::IO::Utils::NotifyInvokers;

namespace {

// Writes down each call with its handler's name and the message.
class PushTest : public testing::Test {
protected:
    using Handler = Ref<NotifyInvokers::NotifyHandler>;

    // The callback reads the text through the common base RoomNotify, so it serves the different
    // push classes. It also keeps the object, so that two deliveries can be compared later without
    // one reusing the other's address. It refers to the fixture and must not be called after the
    // test.
    NotifyInvokers::Callback Typed(std::string name) {
        return [this, name](const Ref<Object>& message) {
            calls_ += name + ":" + message.Cast<RoomNotify>()->text.Str() + " ";
            objects_.push_back(message);
        };
    }
    NotifyInvokers::BinaryCallback Binary(std::string name) {
        return [this, name](const BinaryMessage& message) {
            calls_ += name + ":" + std::to_string(message.DataSegment().size()) + " ";
        };
    }
    // Registers by type, with 0 in place of a route. With recursion the handler also gets pushes
    // of classes derived from T.
    template <class T>
    Handler Listen(std::string name, bool recursion = false) {
        return invokers_.ListenPush(&TypeOf<T>(), 0, Typed(std::move(name)), nullptr, recursion);
    }
    template <class T>
    static Ref<T> Make(Text text) {
        auto message = MakeRef<T>();
        message->text = std::move(text);
        return message;
    }
    template <class Message>
    std::string CallsOf(const Message& message) {
        invokers_.Notify(message);
        // Taking the record also empties it, so each expectation sees the calls of its own push
        // alone.
        return std::exchange(calls_, {});
    }

    // Must stay ahead of invokers_, which is initialised from it.
    Ref<IOStreamPool> pool_ = MakeRef<IOStreamPool>(MakeRef<RoomCodec>(), false);
    NotifyInvokers invokers_{pool_};
    std::string calls_;
    std::vector<Ref<Object>> objects_;
};

}  // namespace

TEST_F(PushTest, ReachesHandlersOfEveryPushFirst) {
    Listen<ChatNotify>("chat");
    invokers_.ListenPush(nullptr, 0x111, nullptr, Binary("bytes"), false);
    const Handler all = invokers_.ListenPush(nullptr, 0, Typed("all"), nullptr, false);
    // "all" was registered last and still comes first. The binary handler sees the object encoded:
    // "hi" takes 6 bytes, 2 for the count and 2 for each letter.
    EXPECT_EQ(CallsOf(Make<ChatNotify>("hi")), "all:hi chat:hi bytes:6 ");
    EXPECT_EQ(CallsOf(Make<JoinNotify>("hi")), "all:hi ");
    all->Dispose();
    EXPECT_EQ(CallsOf(Make<JoinNotify>("hi")), "");
    // A null message reaches nobody, and raises no error.
    EXPECT_EQ(CallsOf(Ref<Object>()), "");
}

TEST_F(PushTest, GivesEachHandlerAnObjectOfItsOwn) {
    Listen<ChatNotify>("a");
    Listen<ChatNotify>("b");
    invokers_.ListenPush(&TypeOf<ChatNotify>(), 0, nullptr, Binary("bytes"), false);
    // The push arrives in binary form and is decoded separately for "a" and "b", so one handler
    // cannot change the object that the other one gets.
    EXPECT_EQ(CallsOf(pool_->ToBinary(*Make<ChatNotify>("hi"))), "a:hi b:hi bytes:6 ");
    EXPECT_NE(objects_[0], objects_[1]);
    // A route without handlers and a message without content are both ignored quietly.
    EXPECT_EQ(CallsOf(BinaryMessage::FromRoute(0x999)), "");
    EXPECT_EQ(CallsOf(BinaryMessage()), "");
}

TEST_F(PushTest, ReachesHandlersOfBaseClassesThatWantIt) {
    Listen<ChatNotify>("plain");
    const Handler base = Listen<ChatNotify>("base", true);
    // WhisperNotify derives from ChatNotify, but "plain" did not ask for derived classes.
    EXPECT_EQ(CallsOf(Make<WhisperNotify>("x")), "base:x ");
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "plain:x base:x ");
    base->Dispose();
    // Disposing has to remove the handler from the derived class as well as from ChatNotify
    // itself.
    EXPECT_EQ(CallsOf(Make<WhisperNotify>("x")), "");
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "plain:x ");
}

// First a handler for a class without an id. Then a class without an id that derives from the handler's
// class: no other push may be taken for it.
TEST_F(PushTest, ReachesNoHandlerTwiceOrByMistake) {
    Listen<RoomNotify>("abstract", true);
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "abstract:x ");

    class NamedOnly : public RoomCodec {
    public:
        // Quiet gets 0 where an id would stand, and ListenPush also takes 0 for "no route given".
        // If the two were mixed up, the recursive "chat" handler would be called for the
        // JoinNotify below and add "chat:y".
        NamedOnly() { TryAddType(MakeRef<TypeCodec>(TypeOf<Quiet>(), 0, nullptr, nullptr)); }
    };
    NotifyInvokers named(MakeRef<IOStreamPool>(MakeRef<NamedOnly>(), false));
    named.ListenPush(nullptr, 0, Typed("all"), nullptr, false);
    named.ListenPush(&TypeOf<ChatNotify>(), 0, Typed("chat"), nullptr, true);
    named.Notify(Make<JoinNotify>("y"));
    // CallsOf works on the fixture's own invokers_, so the record is read directly here.
    EXPECT_EQ(calls_, "all:y ");
}

TEST_F(PushTest, HandlersMayGoAndComeMeanwhile) {
    Handler other;
    Handler self;
    // Both handles are declared beforehand and captured by reference. The callback runs at the
    // first push, when both have been assigned.
    self = invokers_.ListenPush(
        &TypeOf<ChatNotify>(), 0,
        [&](const Ref<Object>&) {
            calls_ += "first ";
            self->Dispose();
            other->Dispose();
            Listen<ChatNotify>("late");
        },
        nullptr, false);
    other = Listen<ChatNotify>("other");
    Listen<ChatNotify>("last");
    // "other" is skipped although it was registered when the push began, and "late" has to wait
    // for the next push. "last" is still reached after the two removals around it.
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "first last:x ");
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "last:x late:x ");
}

TEST_F(PushTest, AnErrorEndsTheCallAndLeavesTheHandlers) {
    const Handler bad = invokers_.ListenPush(
        nullptr, 0, [](const Ref<Object>&) { throw IOException("bad"); }, nullptr, false);
    Listen<ChatNotify>("chat");
    // The handler for every push runs first, so "chat" is not reached. Had it been, the record
    // below would hold "chat:x" twice.
    EXPECT_THROW(invokers_.Notify(Make<ChatNotify>("x")), IOException);
    bad->Dispose();
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "chat:x ");
}

TEST_F(PushTest, ClearingDisposesAllHandlers) {
    const Handler handlers[] = {Listen<ChatNotify>("a", true), Listen<JoinNotify>("b"),
                                Listen<RoomNotify>("c")};
    invokers_.ClearPush();
    for (const Handler& handler : handlers) EXPECT_TRUE(handler->IsDisposed());
    EXPECT_EQ(CallsOf(Make<ChatNotify>("x")), "");

    // A handler may outlive the object that registered it.
    Handler orphan;
    {
        NotifyInvokers other(pool_);
        orphan = other.ListenPush(nullptr, 0, Typed("x"), nullptr, false);
    }
    EXPECT_TRUE(orphan->IsDisposed());
    // The registering object is gone by now, so a second Dispose must do nothing that needs it.
    orphan->Dispose();
}

// Other threads decode pushes and register handlers while this thread encodes.
TEST(NotifyInvokersThreads, HandlersComeAndGoWhilePushesArrive) {
    const auto pool = MakeRef<IOStreamPool>(MakeRef<RoomCodec>(), false);
    NotifyInvokers invokers(pool);
    const auto message = MakeRef<WhisperNotify>();
    message->text = "hello";
    const BinaryMessage push = pool->ToBinary(*message);
    std::atomic<int> objects = 0;
    std::atomic<int> bytes = 0;
    const auto listen = [&](const TypeInfo* type) {
        // Counts a push only if its text arrived whole, so a damaged object shows up as a missing
        // count.
        return invokers.ListenPush(
            type, 0, [&](const Ref<Object>& one) { objects += one.Cast<RoomNotify>()->text == "hello"; },
            nullptr, true);
    };
    // The pushes are WhisperNotify, so this handler gets them through recursion.
    listen(&TypeOf<ChatNotify>());
    invokers.ListenPush(
        nullptr, 0, nullptr,
        [&](const BinaryMessage& one) { bytes += std::ranges::equal(one.DataSegment(), push.DataSegment()); },
        false);
    constexpr int kPushes = 200;
    {
        // The threads are joined at the end of this block, which makes the counts final before
        // they are compared.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 2; ++i) {
            threads.emplace_back([&] {
                for (int n = 0; n < kPushes; ++n) invokers.Notify(push);
            });
        }
        threads.emplace_back([&] {
            // These handlers listen for another class, so they disturb the registry but add
            // nothing to the counts.
            for (int n = 0; n < kPushes; ++n) listen(&TypeOf<JoinNotify>())->Dispose();
        });
        for (int n = 0; n < kPushes; ++n) invokers.Notify(message);
    }
    // Two threads and this one send 200 pushes each, so both handlers must count 600.
    EXPECT_EQ(objects, 3 * kPushes);
    EXPECT_EQ(bytes, 3 * kPushes);
}
