/*
 * Checks what the readers and writers have in common, apart from the format of values: limits
 * taken from a factory, disposal of the byte stream below, the depth of nested values and direct
 * access to the buffer.
 */
#include <gtest/gtest.h>

#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "tests/framework/io/stream/SlowStream.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

// A factory without types, which only has settings.
class Settings : public IExternalizableFactory {
public:
    std::int32_t ArrayLimit() const override { return 10; }
    std::int32_t BytesLimit() const override { return 20; }
    bool UseVLQ() const override { return true; }

    std::vector<Ref<const TypeCodec>> AllTypes() const override { return {}; }
    const TypeCodec* GetCodec(std::int32_t) const override { return nullptr; }
    const TypeCodec* GetCodec(const TypeInfo&) const override { return nullptr; }
    const TypeCodec* GetCodecByName(const Text&) const override { return nullptr; }
    std::int32_t GetTypeID(const TypeInfo&) const override { return 0; }
    const TypeInfo* GetType(std::int32_t) const override { return nullptr; }
    const TypeInfo* GetTypeByName(const Text&) const override { return nullptr; }
};

// Holds one guard for each level until the deepest call returns, so `levels` guards exist at once.
void Nest(IOStream& stream, int levels) {
    const IOStream::Nesting<IOException> nesting(stream);
    if (levels > 1) Nest(stream, levels - 1);
}

}  // namespace

TEST(IOStream, TakesItsSettingsFromTheFactory) {
    MemoryOutputStream stream(MakeRef<Settings>());
    EXPECT_EQ(stream.ARRAY_LIMIT, 10);
    EXPECT_EQ(stream.BYTES_LIMIT, 20);
    EXPECT_TRUE(stream.USE_VLQ());

    // Without a factory, the two limits go back to their defaults.
    stream.SetFactory(nullptr);
    EXPECT_EQ(stream.ARRAY_LIMIT, 65535);
    EXPECT_EQ(stream.BYTES_LIMIT, 10485760);
    EXPECT_TRUE(stream.USE_VLQ());
}

TEST(IOStream, DisposesTheByteStreamThatItOwns) {
    SlowStream slow;
    OutputStream output(Borrow(slow));
    output.Dispose();
    output.Dispose();
    // The second Dispose must not reach the byte stream again.
    EXPECT_EQ(slow.DisposeCalls, 1);

    MemoryInputStream own;
    own.Dispose();
    EXPECT_THROW(own.GetU8(), ObjectDisposedException);

    const auto given = MakeRef<MemoryStream>();
    MemoryOutputStream(given).Dispose();
    // A memory stream that was passed in stays open: this write would throw if it had been
    // disposed.
    given->WriteByte(1);
}

TEST(IOStream, NestedValuesHaveALimit) {
    MemoryInputStream stream;
    Nest(stream, 256);
    EXPECT_THROW(Nest(stream, 257), IOException);
    // The refused guard never runs its destructor, so this call proves that the failed attempt
    // left no level counted.
    Nest(stream, 256);
}

TEST(IOStream, ShowsPartsOfItsBuffer) {
    std::vector<std::uint8_t> bytes{1, 2, 3, 4};
    const MemoryInputStream input(MakeRef<MemoryStream>(bytes, 1, 2));
    // Offsets count from the start of the whole vector, not from the window of two bytes, and
    // nothing is copied. So 1 + 3 = 4 fits, while 2 + 3 = 5 does not.
    EXPECT_EQ(input.GetBufferSegment(1, 3).data(), &bytes[1]);
    EXPECT_THROW(input.GetBufferSegment(2, 3), ArgumentException);
    EXPECT_THROW(input.GetBufferSegment(-1, 1), ArgumentException);
    EXPECT_THROW(InputStream().GetBufferSegment(0, 0), NotSupportedException);
}
