/*
 * Checks raw data, in which a value carries its own description: a byte for the kind, type names
 * where the kind needs them, then the content. Elements and fields are raw data again, so values
 * can lie inside each other. RawBytesOf writes and ReadBack reads, insisting that no byte is left
 * over, while RecordBytes builds records by hand. Because the reader turns names from the data
 * into types, several checks concern the names it refuses and that no object has been created by
 * then.
 */
#include <gtest/gtest.h>

#include "framework/core/components/BitSetFields.h"
#include "framework/core/types/ContainerTypes.h"
#include "tests/framework/io/codec/Race.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples::Race;

namespace {

// Has a name that data can use, but must not be created by data.
struct Secret : Object {
    // Lets a test prove that refused data never got as far as a constructor.
    Secret() { ++Made; }
    const TypeInfo& GetType() const override;
    inline static int Made = 0;
};

std::string HexOf(const Value& value) {
    return CUtils::BinToHex(BytesOf([&](auto& o) { o.PutRawData(value); }));
}
std::vector<std::uint8_t> RawBytesOf(const Value& value) {
    return BytesOf([&](auto& o) { o.PutRawData(value); });
}

// Reads a value, which has to use up all bytes.
Value ReadBack(const std::vector<std::uint8_t>& bytes) {
    Input input(bytes);
    Value value = input.GetRawData();
    EXPECT_TRUE(input.IsAtEnd());
    return value;
}

// A record as another program may write it, with any names and values.
template <class WriteFields>
std::vector<std::uint8_t> RecordBytes(const char* type, WriteFields write) {
    return BytesOf([&](auto& o) {
        o.PutU8(static_cast<std::uint8_t>(DataType::OBJ));
        o.PutUTF(type);
        write(o);
        // A record has no field count. This text, in the place of a field name, ends it.
        o.PutUTF(".");
    });
}

}  // namespace

DESCRIBE_TYPE(Secret);
const TypeInfo& TypeEntry<Secret>::Get() {
    static const auto& type =
        *new TypeInfo({.FullName = "Secret", .Create = [] { return Value::OfNew(new Secret()); }});
    return type;
}
const TypeInfo& Secret::GetType() const {
    return TypeOf<Secret>();
}

TEST(RawData, PlainValuesBringTheirKind) {
    // Numbers follow their kind byte with the lowest byte first. Text has a 16-bit length and two
    // bytes for each unit. A time span is stored in milliseconds: 2 seconds are 2000 = 0x7d0. A
    // BigInteger brings its byte count, and 200 takes two bytes because c8 alone would read as
    // -56. The Decimal starts with a word holding its sign and scale 1, followed by the digits 5,
    // hence -0.5.
    const std::pair<Value, const char*> cases[] = {
        {nullptr, "00"},
        {std::uint8_t{200}, "01c8"},
        {std::int8_t{-1}, "02ff"},
        {std::uint16_t{1}, "030100"},
        {std::int16_t{-2}, "04feff"},
        {5u, "0505000000"},
        {5, "0605000000"},
        {std::uint64_t{1}, "070100000000000000"},
        {std::int64_t{-1}, "08ffffffffffffffff"},
        {1.0f, "090000803f"},
        {1.0, "0a000000000000f03f"},
        {"hi", "0b020068006900"},
        {u'A', "0d4100"},
        {true, "0f01"},
        {DateTime(2000, 1, 1, 0, 0, 0, 0, DateTimeKind::Utc), "110040e4470222c148"},
        {TimeSpan::FromSeconds(2), "12d007000000000000"},
        {BigInteger(200), "1302000000c800"},
        {BigInteger(), "130100000000"},
        {Decimal::Parse("-0.5"), "d200000180000000000500000000000000"},
    };
    for (const auto& [value, hex] : cases) {
        SCOPED_TRACE(hex);
        EXPECT_EQ(HexOf(value), hex);
        EXPECT_EQ(ReadBack(RawBytesOf(value)), value);
        Input input(RawBytesOf(value));
        DataType kind;
        input.GetRawData(kind);
        EXPECT_EQ(static_cast<DataType>(RawBytesOf(value)[0]), kind);
    }
    // There is no kind with this number.
    Input input({20, 1});
    // Starts as U8 so that the change to NA is visible. For an unknown kind the reader returns
    // null and consumes the kind byte only, since it cannot know how much content follows.
    DataType kind = DataType::U8;
    EXPECT_EQ(input.GetRawData(kind), nullptr);
    EXPECT_EQ(kind, DataType::NA);
    EXPECT_EQ(input.Position(), 1);

    // A span of minus one second ends in an exception instead of coming back as a wrong value.
    EXPECT_THROW(ReadBack(RawBytesOf(TimeSpan(-TimeSpan::TicksPerSecond))), OverflowException);
}

TEST(RawData, CollectionsNameTheirTypes) {
    const auto lanes = MakeRef<Array<std::int32_t>>(2);
    (*lanes)[0] = 1;
    (*lanes)[1] = 2;
    EXPECT_EQ(RawBytesOf(lanes), BytesOf([](auto& o) {
                  o.PutU8(101);
                  o.PutUTF("int[]");
                  o.PutUTF("int");
                  // The total count, the number of dimensions and the length of each: 2 elements
                  // in 1 dimension of length 2. Each element then repeats its kind, although its
                  // type is already named.
                  for (const int number : {2, 1, 2}) o.PutS32(number);
                  o.PutRawData(1);
                  o.PutRawData(2);
              }));
    EXPECT_EQ((*ReadBack(RawBytesOf(lanes)).As<Ref<Array<std::int32_t>>>())[1], 2);

    const auto grid = MakeRef<Array2D<bool>>(2, 2);
    (*grid)(0, 1) = true;
    EXPECT_EQ(RawBytesOf(grid), BytesOf([](auto& o) {
                  o.PutU8(101);
                  o.PutUTF("bool[,]");
                  o.PutUTF("bool");
                  // 4 cells in 2 dimensions of 2 and 2. Cell (0, 1) is written second, so the
                  // cells go row by row.
                  for (const int number : {4, 2, 2, 2}) o.PutS32(number);
                  for (const bool cell : {false, true, false, false}) o.PutRawData(cell);
              }));

    const auto medals = MakeRef<HashMap<Text, Ref<ArrayList<Medal>>>>();
    medals->Put("may", MakeRef<ArrayList<Medal>>(std::vector{Medal::Gold}));
    const auto bytes = BytesOf([](auto& o) {
        // A map names itself, its key type and its value type before the count, then alternates
        // keys and values. The list inside repeats the pattern with a single element type, and an
        // enum is written as its type name and member name.
        o.PutU8(103);
        o.PutUTF("Varnis.HashMap`2[[string],[Varnis.ArrayList`1[[Samples.Race.Medal]]]]");
        o.PutUTF("string");
        o.PutUTF("Varnis.ArrayList`1[[Samples.Race.Medal]]");
        o.PutS32(1);
        o.PutRawData("may");
        o.PutU8(102);
        o.PutUTF("Varnis.ArrayList`1[[Samples.Race.Medal]]");
        o.PutUTF("Samples.Race.Medal");
        o.PutS32(1);
        o.PutU8(14);
        o.PutUTF("Samples.Race.Medal");
        o.PutUTF("Gold");
    });
    EXPECT_EQ(RawBytesOf(medals), bytes);
    EXPECT_EQ((*(*ReadBack(bytes).As<Ref<HashMap<Text, Ref<ArrayList<Medal>>>>>())["may"])[0], Medal::Gold);

    // A list type that only the writer knows, and the name of a member in another letter case.
    const Value list = ReadBack(BytesOf([](auto& o) {
        // The element type is enough to choose an ArrayList here. If it is unknown as well, the
        // list is refused, as a later test shows with "Lost" and "Gone".
        o.PutU8(102);
        o.PutUTF("Other.List`1[[Samples.Race.Medal]]");
        o.PutUTF("Samples.Race.Medal");
        o.PutS32(1);
        o.PutU8(14);
        o.PutUTF("ignored for a known place");
        o.PutUTF("GOLD");
    }));
    EXPECT_EQ((*list.As<Ref<ArrayList<Medal>>>())[0], Medal::Gold);

    // Null in a list of any values comes back as an empty object.
    const auto any = MakeRef<ArrayList<Value>>(std::vector<Value>{nullptr, 3});
    const auto back = ReadBack(RawBytesOf(any)).As<Ref<ArrayList<Value>>>();
    EXPECT_EQ((*back)[0].Type(), TypeOf<Value>());
    EXPECT_EQ((*back)[1], Value(3));
}

TEST(RawData, RecordsNameTheirFields) {
    const auto ann = MakeRef<Member>();
    ann->Name = "Ann";
    // These fields get values so that their absence from the bytes proves they are skipped by
    // rule, not because they are null. Age, in contrast, is written although it is 0.
    ann->secret = ann->cache = 5;
    ann->Home.x = 1;
    ann->Rests = MakeRef<ArrayList<Spot>>(std::vector<Spot>(1));
    const auto bytes = RecordBytes("Samples.Race.Member", [](auto& o) {
        // Fields of the class come before those of its base. Null, structures, lists of structures, and
        // private or local fields are left out.
        o.PutUTF("Medal");
        o.PutRawData(Medal::Bronze);
        o.PutUTF("Name");
        o.PutRawData("Ann");
        o.PutUTF("Age");
        o.PutRawData(0);
    });
    EXPECT_EQ(RawBytesOf(ann), bytes);
    EXPECT_EQ(ReadBack(bytes).As<Ref<Member>>()->Name, "Ann");

    // Records, objects and values of any type inside each other. A record of a derived class keeps its class.
    ann->Friends = MakeRef<ArrayList<Ref<Person>>>(std::vector<Ref<Person>>{MakeRef<Member>()});
    ann->Extra = MakeRef<Person>();
    ann->Scores = MakeRef<HashMap<Text, Value>>();
    ann->Scores->Put("medal", Medal::Gold);
    ann->Scores->Put("answer", MakeRef<LeaveAnswer>());
    ann->Note = MakeRef<Note>();
    ann->Note->text = "x";
    ann->Data = MakeRef<ByteArray>(3);
    const auto back = ReadBack(RawBytesOf(ann)).As<Ref<Member>>();
    EXPECT_EQ((*back->Friends)[0]->GetType(), TypeOf<Member>());
    EXPECT_EQ(back->Extra.Type(), TypeOf<Person>());
    EXPECT_EQ((*back->Scores)["medal"], Value(Medal::Gold));
    EXPECT_EQ((*back->Scores)["answer"].Type(), TypeOf<LeaveAnswer>());
    EXPECT_EQ(back->Note->text, "x");
    EXPECT_EQ(back->Data->Count(), 3);
    // The second writing also catches fields that came back changed and have no check of their
    // own.
    EXPECT_EQ(RawBytesOf(back), RawBytesOf(ann));

    // Objects that are written by field names, too, after a head.
    const auto sum = MakeRef<Sum>();
    sum->Left = MakeRef<Number>();
    sum->Left.Cast<Number>()->Value = 4;
    sum->Right = MakeRef<Sum>();
    sum->Right->order = 6;
    Input input(BytesOf([&](auto& o) { o.PutObj(sum); }));
    const auto copy = input.GetObjAny().Cast<Sum>();
    EXPECT_EQ(copy->Left.Cast<Number>()->Value, 4);
    EXPECT_EQ(copy->Right.Cast<Sum>()->Left, nullptr);
    EXPECT_EQ(copy->Right->order, 6);
}

TEST(RawData, RefusesWhatItCannotBe) {
    // Writes a kind, then names, then numbers, which for an array are total, dimensions and
    // lengths. Among those refused below, {4, 1, 3} has a product of 3 instead of 4, {4, 2, -2,
    // -2} reaches 4 only through negative lengths, and {0, 2, 65536, 65536} would match 0 if the
    // product 4294967296 wrapped in 32 bits.
    const auto raw = [](DataType kind, std::initializer_list<const char*> names,
                        std::vector<int> numbers = {}) {
        return BytesOf([&](auto& o) {
            o.PutU8(static_cast<std::uint8_t>(kind));
            for (const char* name : names) o.PutUTF(name);
            for (const int number : numbers) o.PutS32(number);
        });
    };
    const std::pair<std::vector<std::uint8_t>, const char*> cases[] = {
        {raw(DataType::ENUM, {"Lost", "Gold"}), "Can not resolve type : Lost"},
        {raw(DataType::OBJ, {"Lost"}), "Can not resolve type : Lost"},
        {raw(DataType::OBJ, {"Secret"}), "Can not resolve type : Secret"},
        {BytesOf([](auto& o) {
             o.PutU8(102);
             o.PutUTF("Varnis.ArrayList`1[[Secret]]");
             o.PutUTF("Secret");
             o.PutS32(1);
             o.PutRawBytes(RecordBytes("Secret", [](auto&) {}));
         }),
         "Can not resolve type : Secret"},
        {raw(DataType::ARRAY, {"Lost[]", "int"}), "Can not resolve type : Lost[]"},
        {raw(DataType::LIST, {"Lost", "Gone"}), "Can not resolve type : Lost"},
        {raw(DataType::MAP, {"Lost", "int", "int"}), "Can not resolve type : Lost"},
        {raw(DataType::OBJ, {"int"}), "OBJ type is IsPrimitive : int"},
        {raw(DataType::OBJ, {"Samples.Race.Person", "secret"}),
         "Can not read field 'secret' in 'Samples.Race.Person'"},
        {raw(DataType::OBJ, {"Samples.Race.Person", "cache"}),
         "Can not read field 'cache' in 'Samples.Race.Person'"},
        {RecordBytes("Samples.Race.Person",
                     [](auto& o) {
                         o.PutUTF("Name");
                         o.PutRawData(nullptr);
                     }),
         "Can not read field 'Name' in 'Samples.Race.Person'"},
    };
    // Registered before the cases are read, so that Secret is refused for lacking IsData and not
    // for being an unknown name.
    static const auto& secrets = *new Assembly("secrets", {Types<Secret>});
    ReflectionUtil::RegistAssembly(secrets);
    for (const auto& [bytes, message] : cases)
        EXPECT_EQ(MessageOf<Exception>([&, &data = bytes] { Input(data).GetRawData(); }), message);
    // Holds for the record inside a list as well, where the type is named as the element type
    // first.
    EXPECT_EQ(Secret::Made, 0);
    EXPECT_THROW(Input(raw(DataType::ENUM, {"Samples.Race.Medal", nullptr})).GetRawData(), ArgumentException);
    // A value without a name can be written, but not read.
    EXPECT_THROW(ReadBack(RawBytesOf(static_cast<Medal>(77))), ArgumentException);

    // Lengths whose product is not the number of elements.
    for (const std::vector<int>& numbers : std::vector<std::vector<int>>{
             {4, 1, 3}, {4, 1, -4}, {4, 2, -2, -2}, {0, 2, 65536, 65536}, {4, -1}, {1, 0}})
        EXPECT_THROW(Input(raw(DataType::ARRAY, {"int[]", "int"}, numbers)).GetRawData(), Exception);
    // Large counts must not allocate memory before the elements arrive.
    for (const DataType kind : {DataType::ARRAY, DataType::LIST}) {
        // For an array the three numbers agree, so comparing the product with the total cannot
        // refuse them. For a list only the first is a count, and the other two lie where its
        // elements should begin. In both cases far fewer bytes follow than the count promises.
        EXPECT_THROW(Input(raw(kind, {"decimal[]", "decimal"}, {2147483647, 1, 2147483647})).GetRawData(),
                     Exception);
    }

    // Null, written for a place with a known type.
    EXPECT_EQ(CUtils::BinToHex(BytesOf([](auto& o) {
                  // The type of the place decides the form of null: a text of length ffff, an
                  // object head of -1 under one of two kinds, or the bare null kind.
                  o.PutRawData(TypeOf<Text>(), nullptr);
                  o.PutRawData(TypeOf<Note>(), nullptr);
                  o.PutRawData(TypeOf<IExternalizable>(), nullptr);
                  o.PutRawData(TypeOf<ISerializable>(), nullptr);
              })),
              "0bffff"
              "0cffffffff"
              "68ffffffff"
              "00");
    // Numbers and enums cannot be null, and for records and collections there is no form of null
    // that keeps their type.
    for (const TypeInfo* type :
         {&TypeOf<int>(), &TypeOf<Medal>(), &TypeOf<Person>(), &TypeOf<ArrayList<int>>()})
        EXPECT_THROW(BytesOf([&](auto& o) { o.PutRawData(*type, nullptr); }), Exception);
}

TEST(RawData, LiesInsideEachOtherUpToTheLimit) {
    const auto nested = [](int depth) {
        Value value = 1;
        for (; depth > 0; --depth) value = MakeRef<ArrayList<Value>>(std::vector{value});
        return value;
    };
    EXPECT_FALSE(ReadBack(RawBytesOf(nested(256))).IsNull());
    // 257 lists are one too many. The expected text means that the error is not an IOException,
    // unlike in PutObj, and that its own message begins with "Nesting".
    EXPECT_EQ(MessageOf<IOException>([&] { RawBytesOf(nested(257)); }).find("another error: Nesting"), 0u);
    const auto bytes = BytesOf([&](auto& o) {
        o.PutU8(102);
        o.PutUTF("Varnis.ArrayList`1[[object]]");
        o.PutUTF("object");
        o.PutS32(1);
        // Adds one list by hand around 256 valid ones, because the writer would refuse to produce
        // that depth.
        o.PutRawBytes(RawBytesOf(nested(256)));
    });
    EXPECT_THROW(Input(bytes).GetRawData(), Exception);
}

TEST(RawData, CarriesSetsOfFields) {
    BitSetFields fields;
    fields.SetField(0, 7);
    fields.SetField(3, "x");
    fields.SetField(9, nullptr);
    const auto bytes = BytesOf([&](auto& o) { OutputArchive(o).Body(fields); });
    // The set of present fields comes first: 2 bytes, where 09 marks fields 0 and 3, and bit 1 of
    // the second byte marks 8 + 1 = 9. The values follow in the order of their numbers. Field 9 is
    // present although its value is null, which the reader keeps apart from the missing field 1.
    EXPECT_EQ(CUtils::BinToHex(bytes),
              "02000000"
              "0902"
              "0607000000"
              "0b01007800"
              "00");
    BitSetFields back;
    Input input(bytes);
    InputArchive(input).Body(back);
    EXPECT_EQ(back.GetField<Text>(3), "x");
    EXPECT_TRUE(back.ExistsField(9));
    EXPECT_FALSE(back.ExistsField(1));
}
