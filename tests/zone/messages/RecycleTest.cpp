/*
 * Checks that recycled messages are used again by later reads and carry nothing over from their
 * former use. The first test compares addresses before and after and looks for leftover values;
 * the second lets two threads read and recycle at the same time.
 */
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/collections/ArrayList.h"
#include "tests/zone/messages/TestCodec.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/Recycle.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

using namespace Varnis;
using namespace Orbel::Data;
using namespace Orbel::Data::Message;

namespace {

// The message comes out of the codec and not directly from MakeRef, because the test is about the
// objects that reading hands out.
template <class T>
Ref<T> ReadNew(TestCodec& codec) {
    return codec.Clone(MakeRef<T>());
}

}  // namespace

TEST(Recycle, TheNextMessageIsAsNew) {
    TestCodec codec;
    auto pack = ReadNew<PackNotify>(codec);
    auto moves = ReadNew<SyncPosEvent>(codec);
    auto chat = ReadNew<ChatNotify>(codec);
    auto held = ReadNew<ChatNotify>(codec);
    // Plain addresses, because a Ref would count as a user of the object and keep it from being
    // recycled.
    const void* const places[] = {pack.Get(), moves.Get(), chat.Get()};
    const void* const list = moves->readed_units_pos.Get();
    pack->sequenceNo = 5;
    pack->SetMessageID(6);
    moves->readed_units_pos->Add(UnitSyncPos());
    moves->Init(0, 7);
    moves->sender = held;
    chat->Message = "hello";
    pack->events->Add(moves);
    pack->events->Add(held);
    pack->events->Add(chat);
    // Now the pack is the last owner of these two, while `held` still has a reference here.
    // Recycling the pack may therefore reuse them, but not `held`.
    moves = nullptr;
    chat = nullptr;
    Recycle(std::move(pack));

    pack = ReadNew<PackNotify>(codec);
    moves = ReadNew<SyncPosEvent>(codec);
    chat = ReadNew<ChatNotify>(codec);
    EXPECT_EQ(pack.Get(), places[0]);
    EXPECT_EQ(moves.Get(), places[1]);
    EXPECT_EQ(chat.Get(), places[2]);
    // The list inside the message is kept as well, only emptied.
    EXPECT_EQ(moves->readed_units_pos.Get(), list);
    EXPECT_TRUE(pack->sequenceNo == 0 && pack->MessageID() == 0 && pack->events->Count() == 0);
    EXPECT_TRUE(moves->readed_units_pos->Count() == 0 && !moves->IsEmpty() && moves->sender == nullptr);
    EXPECT_EQ(chat->Message, nullptr);
    // A message that is still referred to is not used again.
    EXPECT_NE(ReadNew<ChatNotify>(codec), held);
}

// One thread reads messages and another one handles them, like a network and a zone.
TEST(RecycleThreads, MessagesGoRound) {
    TestCodec codec;
    std::vector<std::uint8_t> bytes;
    codec.doEncode(MakeRef<UnitFieldChangedEvent>(), bytes);
    const auto play = [&] {
        // Each thread has its own codec, and only the encoded bytes are shared, which nobody
        // changes any more.
        TestCodec own;
        for (int i = 0; i < 2000; ++i) {
            Ref<Object> message;
            own.doDecode(bytes, message);
            auto& event = *message.Cast<UnitFieldChangedEvent>();
            EXPECT_EQ(event.level, 0);
            // Leaves a mark that is never 0. If a recycled message came back without being reset,
            // the check above would fail in a later round.
            event.level = i + 1;
            Recycle(std::move(message));
        }
    };
    std::thread other(play);
    play();
    other.join();
}
