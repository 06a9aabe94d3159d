#include <gtest/gtest.h>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/codec/BinaryDecoder.h"
#include "framework/io/codec/BinaryEncoder.h"
#include "framework/io/codec/IOStreamPool.h"
#include "tests/framework/io/codec/Race.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples::Race;

namespace {

Ref<ByteArray> Letters(std::string_view letters) {
    return ArrayOf(BytesOf(letters));
}

Ref<EnterAnswer> MakeAnswer(const char* name) {
    const auto answer = MakeRef<EnterAnswer>();
    answer->name = name;
    return answer;
}

}  // namespace

TEST(BinaryMessage, KnowsNoDataFromEmptyData) {
    const std::pair<BinaryMessage, const char*> cases[] = {
        {BinaryMessage(), "00000000ffffffff"},
        {BinaryMessage::FromRoute(5), "05000000ffffffff"},
        {BinaryMessage::CopyFrom(5, {}), "0500000000000000"},
        {BinaryMessage::FromSegment(1, Letters("abcde"), 2, 3), "0100000003000000636465"},
    };
    for (const auto& [message, hex] : cases) {
        const auto bytes = BytesOf([&, &one = message](auto& o) { one.WriteExternal(o); });
        EXPECT_EQ(CUtils::BinToHex(bytes), hex);
        BinaryMessage back;
        Input input(bytes);
        back.ReadExternal(input);
        EXPECT_EQ(back.Route(), message.Route());
        EXPECT_EQ(back.HasData(), message.HasData());
    }
    const Ref<ByteArray> whole = Letters("abc");
    EXPECT_EQ(BinaryMessage::FromSegment(0, whole).ToArray(), whole);
    EXPECT_EQ(BinaryMessage::FromSegment(0, whole, 1, 2).ToArray()->Count(), 2);
    EXPECT_THROW(BinaryMessage::FromSegment(0, whole, 2, 2), ArgumentException);
}

TEST(BinaryMessage, IsTakenFromInsideAStream) {
    MemoryOutputStream output;
    output.PutRawBytes(Letters("secret")->AsSpan());
    output.Reset();
    output.EncodeBinaryMessage(BinaryMessage::FromSegment(1, Letters("abc")));
    MemoryInputStream input(output.Buffer());
    const BinaryMessage part = input.DecodeBinaryMessage(7, 1, 2);
    EXPECT_EQ(part.Route(), 7);
    EXPECT_EQ(part.DataSegment()[1], 'c');
    EXPECT_EQ(input.Position(), 3);
    // The buffer still has bytes of an earlier message after the end. They must not be returned.
    EXPECT_THROW(input.DecodeBinaryMessage(7, 1, 3), ArgumentException);
    EXPECT_THROW(input.DecodeBinaryMessage(7, -1, 1), ArgumentException);
    // The same for bytes of the array outside the stream's part.
    std::vector<std::uint8_t> array{9, 1, 2, 9};
    MemoryInputStream inner(MakeRef<MemoryStream>(array, 1, 2));
    EXPECT_EQ(inner.DecodeBinaryMessage(7, 0, 2).DataSegment()[0], 1);
}

TEST(IOStreamPool, EncodesBodiesUnderTheirRoute) {
    for (const bool singleThread : {true, false}) {
        IOStreamPool pool(Codec(), singleThread);
        const BinaryMessage binary = pool.ToBinary(*MakeAnswer("Ann"));
        EXPECT_EQ(binary.Route(), 0x1234);
        EXPECT_EQ(std::vector(binary.DataSegment().begin(), binary.DataSegment().end()), BytesOf([](auto& o) {
                      o.EncodeSerializable(*Codec()->GetCodec(0x1234), *MakeAnswer("Ann"));
                  }));
        EXPECT_EQ(pool.DecodeBinary<EnterAnswer>(binary)->name, "Ann");
        EXPECT_THROW(pool.DecodeBinary<Wheel>(binary), InvalidCastException);

        BinaryMessage none = binary;
        EXPECT_FALSE(pool.TryEncodeBinary(*MakeRef<Person>(), none));
        EXPECT_TRUE(none.IsNull() && none.IsNoRoute());
        Ref<EnterAnswer> message = MakeAnswer("Bo");
        EXPECT_FALSE(pool.TryDecodeBinary(BinaryMessage::FromRoute(3), message));
        EXPECT_EQ(message, nullptr);

        EXPECT_EQ(pool.FromBinaryNoHead(pool.ToBinaryNoHead(nullptr)), nullptr);
        const Ref<Object> object = pool.FromBinaryNoHead(pool.ToBinaryNoHead(MakeAnswer("Cy").Get()));
        EXPECT_EQ(object.Cast<EnterAnswer>()->name, "Cy");
        pool.Dispose();
    }
}

TEST(IOStreamPool, StreamsComeBackCleanAlsoAfterErrors) {
    IOStreamPool pool(Codec(), true);
    const void* first = nullptr;
    for (int i = 0; i < 3; ++i) {
        const auto stream = pool.AllocStream();
        auto output = pool.AllocOutputAutoRelease(stream.Value(), false);
        if (first == nullptr) first = output.Value().Get();
        EXPECT_EQ(output.Value().Get(), first);
        EXPECT_EQ(stream->Length(), 0);
        output->PutS32(i);
        // A second Dispose must not put the stream into the pool twice.
        output.Dispose();
        output.Dispose();
    }
    const auto one = pool.AllocOutputAutoRelease(nullptr, false);
    const auto other = pool.AllocOutputAutoRelease(nullptr, false);
    EXPECT_NE(one.Value(), other.Value());

    const auto endless = MakeRef<EnterAnswer>();
    endless->inner = endless;
    EXPECT_THROW(pool.ToBinary(*endless), IOException);
    endless->inner = nullptr;
    EXPECT_EQ(pool.DecodeBinary<EnterAnswer>(pool.ToBinary(*MakeAnswer("Ann")))->name, "Ann");
}

TEST(IOStreamPoolThreads, SharedPoolsServeSeveralThreads) {
    ObjectPools::SetEnableObjectPool(true);
    IOStreamPool pool(Codec(), false);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&pool, i] {
            const std::string name = std::to_string(i);
            for (int round = 0; round < 300; ++round) {
                const BinaryMessage binary = pool.ToBinary(*MakeAnswer(name.c_str()));
                ASSERT_EQ(pool.DecodeBinary<EnterAnswer>(binary)->name, name);
                ASSERT_EQ(pool.CloneSerializable(MakeAnswer(name.c_str()))->name, name);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    ObjectPools::SetEnableObjectPool(false);
}

TEST(BinaryEncoder, WritesRowsOfObjects) {
    BinaryEncoder encoder(Codec());
    BinaryDecoder decoder(Codec());
    const auto bytes = encoder.Encode(std::vector{MakeAnswer("a"), MakeAnswer("b")});
    EXPECT_EQ(encoder.Encode(std::vector{MakeAnswer("a")}).size() * 2, bytes.size());
    EXPECT_EQ(decoder.DecodeOne<EnterAnswer>(bytes)->name, "a");
    EXPECT_EQ(decoder.DecodeNextOne<EnterAnswer>()->name, "b");
    EXPECT_EQ(decoder.DecodeAll<EnterAnswer>(bytes).size(), 2U);
    EXPECT_TRUE(decoder.DecodeAll<EnterAnswer>({}).empty());
}
