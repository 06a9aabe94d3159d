/*
 * Checks pooled memory streams and string writers: how the forms of AllocAutoRelease prepare a
 * stream, and in what state an object is lent again. The single-threaded pool reuses streams
 * without the process-wide switch, while the static writer pool needs it.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/pool/StreamPools.h"

using namespace Varnis;

using Bytes = std::vector<std::uint8_t>;

TEST(StreamPools, FormsFillTheStream) {
    const Bytes bytes{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    const auto part = MemoryStreamObjectPool::AllocAutoRelease(bytes, 2, 3);
    EXPECT_EQ(part->ToArray(), (Bytes{2, 3, 4}));
    EXPECT_EQ(part->Position(), 0);
    EXPECT_GE(part->Capacity(), 10);
    part->SetPosition(3);
    part->Write(Bytes(100, 9));
    // Writing starts at position 3 and adds 100 bytes, so the stream grows beyond the ten bytes it
    // was made from.
    EXPECT_EQ(part->Length(), 103);

    EXPECT_EQ(MemoryStreamObjectPool::AllocAutoRelease(bytes)->ToArray(), bytes);
    EXPECT_EQ(MemoryStreamObjectPool::AllocAutoRelease(50)->Capacity(), 50);
    // Offset 8 and length 3 would end at 11, one beyond the ten bytes.
    EXPECT_THROW((void)MemoryStreamObjectPool::AllocAutoRelease(bytes, 8, 3), IndexOutOfRangeException);
}

TEST(StreamPools, ReturnedStreamIsEmptyOpenAndKeepsItsBuffer) {
    SingleThreadMemoryStreamObjectPool pool;
    const IO::MemoryStream* first = nullptr;
    {
        const auto stream = pool.AllocAutoRelease(1000);
        first = &*stream;
        stream->Write(Bytes{1, 2, 3});
        // Closes the stream itself, not the loan. It has to be open again when it is lent next.
        stream->Dispose();
    }
    const auto again = pool.AllocAutoRelease(10);
    EXPECT_EQ(&*again, first);
    EXPECT_EQ(again->Length(), 0);
    EXPECT_EQ(again->Position(), 0);
    EXPECT_EQ(again->Capacity(), 1000);
    again->SetLength(3);
    // The buffer still is the one that held 1, 2, 3. Growing the length has to clear those bytes,
    // or old content would show up.
    EXPECT_EQ(again->ToArray(), (Bytes{0, 0, 0}));
}

TEST(StreamPools, WritersReturnOnlyWithPoolingOn) {
    const auto use = [] {
        const auto writer = StringBuilderObjectPool::AllocAutoRelease();
        EXPECT_EQ(writer->ToString(), "");
        writer->Write("text");
        EXPECT_EQ(writer->ToString(), "text");
        // The reference outlives the loan, so comparing two results compares living objects.
        return writer.Value();
    };
    const auto unpooled = use();
    EXPECT_NE(use(), unpooled);

    ObjectPools::SetEnableObjectPool(true);
    const auto pooled = use();
    EXPECT_EQ(use(), pooled);
    ObjectPools::SetEnableObjectPool(false);
}
