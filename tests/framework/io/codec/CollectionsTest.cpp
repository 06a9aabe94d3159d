#include <gtest/gtest.h>

#include "framework/io/codec/SerializableCollections.h"
#include "tests/framework/io/codec/Race.h"
#include "tests/framework/io/codec/Race.schema.io.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples::Race;

namespace {

// Counts the elements that were created.
struct Slot {
    Slot() { ++Made; }
    std::array<std::int64_t, 8> Room{};
    inline static int Made = 0;
};

struct Scores : SerializableDictionary<Text, std::int32_t> {
    const TypeInfo& GetType() const override { return TypeOf<Value>(); }
    void WriteExternal(IOutputStream& output) override { output.PutRawDataMap(*this); }
    void ReadExternal(IInputStream& input) override { input.GetRawDataMap<Text, std::int32_t>(*this); }
};

}  // namespace

TEST(Collections, AreACountAndTheirElements) {
    const std::vector<std::int32_t> numbers{1, 2};
    const auto bytes = BytesOf([&](auto& o) {
        const auto put = [&o](std::int32_t number) { o.PutS32(number); };
        o.PutArray(numbers, put);
        o.PutList(MakeRef<ArrayList<std::int32_t>>(), put);
        o.PutList(Ref<ArrayList<std::int32_t>>(), put);
    });
    EXPECT_EQ(CUtils::BinToHex(bytes),
              "020000000100000002000000"
              "00000000"
              "ffffffff");
    Input input(bytes);
    const auto get = [&input] { return input.GetS32(); };
    EXPECT_EQ((*input.GetList<std::int32_t>(get))[1], 2);
    EXPECT_EQ(input.GetArray<std::int32_t>(get)->Count(), 0);
    EXPECT_EQ(input.GetArray<std::int32_t>(get), nullptr);

    // GetList can also append to a list, and returns how many elements came.
    input.Reset();
    std::vector<std::int32_t> src{9};
    EXPECT_EQ(input.GetList(get, src), 2);
    EXPECT_EQ(input.GetList(get, src), 0);
    EXPECT_EQ(input.GetList(get, src), -1);
    EXPECT_EQ(src, (std::vector{9, 1, 2}));
}

TEST(Collections, MapsKeepTheirOrderAndTheLastOfEqualKeys) {
    const HashMap<std::int32_t, Text> map{{2, "a"}, {1, "b"}};
    Input input(BytesOf([&](auto& o) {
        o.PutMap(
            map, [&o](std::int32_t key) { o.PutS32(key); }, [&o](const Text& text) { o.PutUTF(text); });
        o.PutS32(2);
        for (const char* text : {"x", "y"}) {
            o.PutS32(7);
            o.PutUTF(text);
        }
    }));
    const auto key = [&input] { return input.GetS32(); };
    const auto value = [&input] { return input.GetUTF(); };
    const auto back = input.GetMap<std::int32_t, Text>(key, value);
    EXPECT_EQ((*back->Keys().begin()), 2);
    EXPECT_EQ(back->Get(1), "b");
    EXPECT_EQ(input.GetMap(key, value, *back), 2);
    EXPECT_EQ(back->Count(), 3);
    EXPECT_EQ(back->Get(7), "y");
}

// Each value is written and read in one form after the other. Nothing may be left at the end.
TEST(Collections, ElementsTravelInSeveralForms) {
    const auto wheel = MakeRef<Wheel>();
    wheel->radius = 3;
    const auto note = MakeRef<Note>();
    note->text = "n";
    const Spot spot{1, 2};
    Input input(BytesOf([&](auto& o) {
        o.PutListAny(std::vector<Ref<Note>>{note, nullptr});
        o.PutExtListNoHead(std::vector{wheel});
        o.PutExtArrayNoHead(std::vector{spot, spot});
        o.PutStructList(std::vector{spot});
        o.PutUTFArray(std::vector<Text>{"a", nullptr});
        o.PutRawDataList(std::vector<Text>{"a", nullptr});
        o.PutRawDataMap(HashMap<Text, Value>{{"a", 1}});
        o.EncodeList(std::vector<Ref<Note>>{note, nullptr},
                     [](const Ref<Note>& one, IOutputStream& output) { output.PutUTF(one->text); });
        o.TryPutObj(note, [](IOutputStream& output, const Ref<Note>& one) { output.PutUTF(one->text); });
        o.Encode(Ref<Note>(), [](const Ref<Note>&, IOutputStream&) {});
    }));
    const auto any = input.GetListAny<Note>();
    EXPECT_EQ((*any)[0]->text, "n");
    EXPECT_EQ((*any)[1], nullptr);
    EXPECT_EQ((*input.GetExtArrayNoHead<Wheel>())[0]->radius, 3);
    EXPECT_EQ((*input.GetExtListNoHead<Spot>())[1].y, 2);
    EXPECT_EQ((*input.GetStructList<Spot>())[0].x, 1);
    EXPECT_EQ((*input.GetUTFList())[1], nullptr);
    EXPECT_EQ((*input.GetRawDataArray<Text>())[1], nullptr);
    EXPECT_EQ((input.GetRawDataMap<Text, Value>()->Get("a")), Value(1));
    int created = 0;
    const auto decode = [](Note& one, IInputStream& stream) { one.text = stream.GetUTF(); };
    const auto decoded = input.DecodeList<Note>([&] { return ++created, MakeRef<Note>(); }, decode);
    EXPECT_EQ((*decoded)[0]->text, "n");
    EXPECT_EQ((*decoded)[1], nullptr);
    EXPECT_EQ(created, 2);
    EXPECT_EQ(
        input.TryGetObj<Note>([](IInputStream& stream, Note& one) { one.text = stream.GetUTF(); })->text,
        "n");
    EXPECT_EQ(input.Decode(note, decode), nullptr);
    EXPECT_TRUE(input.IsAtEnd());

    EXPECT_THROW(BytesOf([](auto& o) { o.PutExtListNoHead(std::vector<Ref<Wheel>>(1)); }),
                 NullReferenceException);
    EXPECT_THROW(Input(BytesOf([](auto& o) { o.PutRawDataList(std::vector{1}); })).GetRawDataList<Text>(),
                 InvalidCastException);
}

TEST(Collections, CanBeObjectsThemselves) {
    Scores scores;
    scores.Put("Ann", 3);
    Scores back;
    Input(BytesOf([&](auto& o) { o.EncodeExternalizable(scores); })).DecodeExternalizable(back);
    EXPECT_EQ(back["Ann"], 3);
    EXPECT_TRUE(back.Remove({"Ann", 7}));
    EXPECT_EQ(back.Count(), 0);
}

TEST(Collections, HaveALimit) {
    constexpr const char* kTooMany = "Collection overflow : 65536 > 65535";
    const auto put = [](auto& output, std::size_t count) {
        output.PutList(std::vector<std::uint8_t>(count), [&](std::uint8_t one) { output.PutU8(one); });
    };
    MemoryOutputStream output;
    EXPECT_EQ(MessageOf<IOException>([&] { put(output, 65536); }), kTooMany);
    EXPECT_EQ(output.Length(), 0);
    put(output, 65535);
    MemoryInputStream input(output.Buffer());
    input.Reset();
    EXPECT_EQ(input.GetArray<std::uint8_t>([&] { return input.GetU8(); })->Count(), 65535);

    Input wrong(BytesOf([](auto& o) {
        o.PutS32(65536);
        o.PutS32(-2);
        o.PutS32(-2);
    }));
    EXPECT_EQ(MessageOf<IOException>([&] { wrong.GetUTFArray(); }), kTooMany);
    EXPECT_THROW(wrong.GetUTFList(), IOException);
    std::vector<Text> src;
    EXPECT_EQ(wrong.GetUTFList(src), -2);
}

TEST(Collections, AnnouncedCountsTakeNoMemory) {
    std::vector<std::uint8_t> bytes(4000);
    bytes[0] = bytes[1] = 0xFF;
    Input input(bytes);
    const auto fail = []() -> Slot { throw EOFException(); };
    for (const auto& read : std::initializer_list<std::function<void()>>{
             [&] { input.GetList<Slot>(fail); }, [&] { input.GetArray<Slot>(fail); },
             [&] { input.GetMap<std::int32_t, Slot>([] { return 1; }, fail); }}) {
        input.Reset();
        Slot::Made = 0;
        EXPECT_THROW(read(), EOFException);
        EXPECT_LE(Slot::Made, 4000 / static_cast<int>(sizeof(Slot)));
    }
    // The memory must not add up either if each list is the first element of the one before.
    Input inner(BytesOf([](auto& o) {
        for (int i = 0; i < 250000; ++i) o.PutS32(65535);
    }));
    Slot::Made = 0;
    const std::function<Slot()> next = [&]() -> Slot {
        if (inner.Position() == 400) throw EOFException();
        return inner.GetList<Slot>(next), Slot();
    };
    EXPECT_THROW(next(), EOFException);
    EXPECT_LT(Slot::Made * sizeof(Slot), 10'000'000U);
    // All elements arrive, even if the list has to grow.
    std::vector<std::uint8_t> small(2004);
    small[0] = 0xD0;
    small[1] = 0x07;
    Input many(small);
    std::int64_t last = 0;
    const auto numbers = many.GetArray<std::int64_t>([&] { return many.GetU8(), last++; });
    EXPECT_EQ(numbers->Count(), 2000);
    for (int i = 0; i < 2000; ++i) ASSERT_EQ((*numbers)[i], i);
}

TEST(Collections, EnumerationsTravelAsNumbers) {
    Input input(BytesOf([](auto& o) {
        o.PutEnum(Medal::Gold);
        o.PutEnum8(static_cast<Weather>(255));
        o.PutEnum32(Value(Weather::Rain));
        o.PutS32(256);
    }));
    EXPECT_EQ(input.GetEnum<Medal>(), Medal::Gold);
    EXPECT_EQ(input.GetEnum8<Weather>(), static_cast<Weather>(255));
    EXPECT_EQ(input.GetEnum32<Weather>(), Weather::Rain);
    EXPECT_THROW(input.GetEnum<Medal>(), OverflowException);
    EXPECT_THROW(BytesOf([](auto& o) { o.PutEnum8(Weather::Rain); }), OverflowException);
    EXPECT_THROW(BytesOf([](auto& o) { o.PutEnum32(Value(Medal::Gold)); }), InvalidCastException);
}
