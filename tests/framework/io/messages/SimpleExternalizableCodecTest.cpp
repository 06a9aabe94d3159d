/*
 * Checks a codec that writes a message as a four-byte type id followed by its body, and that looks
 * the id up in a message factory. One test goes there and back with a known type. The other shows
 * which input is refused with false and a log entry, and which with an exception.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Hex.h"
#include "framework/io/messages/SimpleExternalizableCodec.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/io/messages/Room.h"

using namespace Varnis;
using namespace Varnis::Protocol;
using namespace Samples;

TEST(SimpleExternalizableCodec, WritesTheIdAndTheBody) {
    SimpleExternalizableCodec codec(MakeRef<RoomCodec>());
    const auto move = MakeRef<Move>();
    move->SetMessageID(5);
    move->x = 7;
    IO::MemoryStream stream;
    EXPECT_TRUE(codec.doEncode(stream, move));
    // 0x121 goes low byte first as 21010000, followed by x as 07000000. The message id 5 is not
    // written, which is why the decoded message has 0.
    EXPECT_EQ(CUtils::BinToHex(stream.Data()), "2101000007000000");
    stream.SetPosition(0);
    Ref<Object> message;
    EXPECT_TRUE(codec.doDecode(stream, message));
    EXPECT_EQ(message.Cast<Move>()->x, 7);
    EXPECT_EQ(message.Cast<Move>()->MessageID(), 0);
}

TEST(SimpleExternalizableCodec, RefusesWhatItDoesNotKnow) {
    // This factory has no types registered, so even Move is unknown to it.
    SimpleExternalizableCodec codec(MakeRef<IO::MessageFactoryGenerator>());
    IO::MemoryStream stream;
    RecordedLog::Take();
    EXPECT_FALSE(codec.doEncode(stream, MakeRef<Move>()));
    EXPECT_THROW(codec.doEncode(stream, nullptr), NullReferenceException);
    EXPECT_THROW(codec.doEncode(stream, MakeRef<ChatNotify>()), InvalidCastException);
    // Neither the refusal nor the two exceptions left a partial message behind.
    EXPECT_EQ(stream.Length(), 0);

    // The id is 0x800000AB. Its top bit is set, so the log shows whether it is printed without a
    // sign. The other four bytes must stay unread.
    const std::uint8_t bytes[] = {0xAB, 0, 0, 0x80, 1, 2, 3, 4};
    stream.Write(bytes);
    stream.SetPosition(0);
    // Starts with an object, to prove that a refused message sets it to null.
    Ref<Object> message = MakeRef<Move>();
    EXPECT_FALSE(codec.doDecode(stream, message));
    EXPECT_EQ(message, nullptr);
    EXPECT_EQ(stream.Position(), 4);
    EXPECT_EQ(RecordedLog::Take(),
              (std::vector<std::string>{
                  "ERROR SimpleExternalizableCodec - Unknow Protocol : >>>0x0<<< - Samples.Move",
                  "ERROR SimpleExternalizableCodec - Unknow Protocol : >>>0x800000AB<<<",
              }));

    // The codec knows this type, but it is not an IMessage.
    stream.SetPosition(0);
    // Replaces the unknown id with 0x111.
    stream.Write(std::vector<std::uint8_t>{0x11, 1, 0, 0});
    stream.SetPosition(0);
    EXPECT_THROW(SimpleExternalizableCodec(MakeRef<RoomCodec>()).doDecode(stream, message),
                 InvalidCastException);
}
