/*
 * Checks that a receive buffer keeps unread bytes when read ones are dropped, even if more arrive
 * in between.
 */
#include <gtest/gtest.h>

#include "framework/net/sockets/ReceiveBuffer.h"

using Varnis::Net::Utils::ReceiveBuffer;
using Bytes = std::vector<std::uint8_t>;

TEST(ReceiveBuffer, KeepsWhatIsNotRead) {
    ReceiveBuffer buffer(4);
    buffer.Put(Bytes{0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
    buffer.Begin();
    Bytes read(4);
    EXPECT_EQ(buffer.Stream().Read(read), 4);
    EXPECT_EQ(buffer.Remaining(), 6);
    // More bytes may arrive while a parser is reading.
    buffer.Put(Bytes{10});
    EXPECT_EQ(buffer.Stream().Position(), 4);

    // Over drops the 4 bytes read and moves the other 7 to the front.
    buffer.Over();
    EXPECT_EQ(buffer.Stream().Position(), 0);
    EXPECT_EQ(buffer.Remaining(), 7);
    read.resize(20);
    EXPECT_EQ(buffer.Stream().Read(read), 7);
    EXPECT_EQ(Bytes(read.begin(), read.begin() + 7), (Bytes{4, 5, 6, 7, 8, 9, 10}));
    buffer.Over();
    EXPECT_EQ(buffer.Remaining(), 0);
    EXPECT_EQ(buffer.Stream().ReadByte(), -1);

    // A position behind the single byte leaves nothing to move, so Over keeps it.
    buffer.Put(Bytes{1});
    buffer.Stream().SetPosition(5);
    buffer.Over();
    EXPECT_EQ(buffer.Stream().Position(), 5);
}
