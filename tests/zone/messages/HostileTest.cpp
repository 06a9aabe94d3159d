/*
 * Feeds damaged and oversized messages to the codec and checks that each ends in an error instead
 * of a crash or a large allocation. Each row of a table of hex texts is decoded by one shared
 * codec, while allocator hooks add up the bytes that the call requests. The second test goes the
 * other way: messages beyond the limits of the reader must already fail when they are written.
 */
#include <gtest/gtest.h>
#include <sanitizer/allocator_interface.h>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/util/GZipCompress.h"
#include "framework/core/util/Hex.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/zone/messages/SpacedHex.h"
#include "tests/zone/messages/TestCodec.h"
#include "zone/messages/ClientNotifies.schema.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

using namespace Varnis;
using namespace Orbel::Data;
using namespace Orbel::Data::Message;

namespace {

// A running sum that only grows, because the hook for freed memory does nothing. Callers compare
// two readings of it.
std::size_t taken = 0;

// All memory that the call allocates, including what it frees again.
std::size_t MemoryOf(auto call) {
    // The hooks stay installed for the rest of the process, so the static keeps a repeated call
    // from adding them again and counting each byte twice. As `auto` makes this a template, there
    // is one static for each type of call; a second place that calls it would install a second
    // pair.
    static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, std::size_t size) { taken += size; }, [](const volatile void*) {});
    EXPECT_NE(installed, 0);
    const std::size_t before = taken;
    call();
    return taken - before;
}

std::string Repeated(int count, const std::string& part) {
    std::string text;
    for (int i = 0; i < count; ++i) text += part;
    return text;
}

}  // namespace

TEST(ZoneMessages, HostileBytesEndInAnErrorWithLittleMemory) {
    // The codec of the test has a limit of 1 MiB.
    const std::vector<std::uint8_t> bomb = GZipCompress::Compress(std::vector<std::uint8_t>(100 << 20));
    IO::MemoryStream length;
    // The compressed data is preceded by its length, as in a real byte array. Both parts become
    // hex digits so that they can be joined to the texts of the table.
    IO::VLQEdian::PutVS32(length, static_cast<std::int32_t>(bomb.size()));
    const std::string packed = CUtils::BinToHex(length.ToArray()) + CUtils::BinToHex(bomb);
    // The first four bytes are the type id with the lowest byte first: 01020304 is reported as
    // 0x4030201. Lengths take seven bits from each byte, so ffffffff0f is 4294967295. The member
    // error needs to be only a part of the real text.
    const struct {
        const char* what;
        std::string bytes;
        const char* error;
    } cases[] = {
        {"an unknown id", "01020304", "Can Not Resolve Message : 0x4030201"},
        {"PackNotify with too many events", "07860000 00 ffffffff0f", "Collection overflow : 4294967295"},
        {"PackNotify that ends early", "07860000 00 ffff03", "EOF of stream"},
        {"PackNotify in a PackNotify", "07860000 0001 07860000 0000", "A pack holds another one"},
        {"PackNotify deep in others", Repeated(10000, "07860000 0001"), "Nesting overflow"},
        {"a record in a PackNotify", "07860000 0001 10900000", "Specified cast is not valid."},
        {"PackAction with too many", "06860000 feffffff0f", "Collection overflow"},
        {"PackAction in a PackAction", "06860000 02 06860000 00", "A pack holds another one"},
        {"SyncPosEvent with too many", "06800000 0000 80800c", "Collection overflow"},
        {"SyncPosEvent that ends early", "06800000 0000 feff07", "EOF of stream"},
        {"SyncPosEvent without a list", "06800000 0000 03", "Collection underflow"},
        {"SyncObjectsEvent without a list", "01900000 03", "Collection underflow"},
        {"skills without a list", "07840000 0103", "Collection underflow"},
        {"too many statistics", "11820000 0100 80800c", "Collection overflow"},
        {"another record than expected", "01800000 11900000", "Specified cast is not valid."},
        {"Ping with a lying length", "00860000 00 ffff feffffff0f", "Bytes overflow : 2147483647"},
        {"Ping that ends early", "00860000 00 ffff" + packed.substr(0, 100), "EOF of stream"},
        {"Ping with damaged data", "00860000 00 ffff 06 010203", ""},
        {"Pong that explodes", "01860000 00" + packed, "Bytes overflow"},
    };
    // Made before anything is measured, since the first codec of the process loads all templates.
    // It is shared by the cases, so state left behind by a failure would show in a later one.
    TestCodec codec;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        std::string error;
        Ref<Object> message;
        const std::vector<std::uint8_t> bytes = BytesOf(one.bytes);
        // The limit is 8 MiB in total, temporary memory included. Unpacking the 100 MiB of the
        // bomb before checking the size would go far beyond it.
        EXPECT_LT(MemoryOf([&] { error = ErrorOf([&] { codec.doDecode(bytes, message); }); }), 8u << 20);
        EXPECT_NE(error, "no error");
        EXPECT_NE(error.find(one.error), std::string::npos) << error;
        // A failed read must not hand out a half-filled message.
        EXPECT_EQ(message, nullptr);
    }
    // Nothing of the bad messages is left in later ones.
    EXPECT_EQ(codec.Clone(MakeRef<Ping>())->provider, nullptr);
}

TEST(ZoneMessages, WhatNobodyCouldReadIsNotWritten) {
    const auto queue = MakeRef<ClientEventQueue>();
    // 255 events are the most that the queue can carry. They pass below, and the one added after
    // that makes 256, which has to fail.
    for (int i = 0; i < 255; ++i) queue->EventQueue->Add(MakeRef<GameResumeEvent>());
    const auto loop = MakeRef<PackNotify>();
    // The pack contains itself, so writing it would never end without a check.
    loop->events->Add(loop);
    const auto nested = MakeRef<PackAction>();
    nested->actions->Add(MakeRef<PackAction>());
    const auto ping = MakeRef<Ping>();
    // One byte more than the 1 MiB that the codec of the test accepts.
    ping->input = MakeRef<IO::ByteArray>((1 << 20) + 1);

    TestCodec codec;
    EXPECT_EQ(codec.Clone(queue)->EventQueue->Count(), 255);
    queue->EventQueue->Add(MakeRef<GameResumeEvent>());
    std::vector<std::uint8_t> bytes;
    for (const Ref<Object>& message : std::vector<Ref<Object>>{queue, loop, nested, ping})
        EXPECT_NE(ErrorOf([&] { codec.doEncode(message, bytes); }), "no error")
            << message->GetType().FullName();
    // Breaks the cycle. Otherwise the pack would hold a reference to itself and never be freed.
    loop->events->Clear();
}
