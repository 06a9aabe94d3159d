/*
 * Checks the JSON dialect of JsonParser, in which texts carry their length and objects their type
 * where the declaration does not settle it. Most tests encode values, decode the text and compare
 * the second encoding with the first. Others feed it damaged, outdated or hostile text and compare
 * the error or the log entries. The log is shared, so the fixture empties it before each test and
 * fails a test that leaves entries behind.
 */
#include <gtest/gtest.h>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/types/Assembly.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/json/JsonUtil.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/reflect/json/Farm.schema.h"

namespace Samples::Farm {
// Has a name that data can use, but must not be created by data.
struct Service : Counted {
    const Varnis::TypeInfo& GetType() const override;
};
}  // namespace Samples::Farm
DESCRIBE_TYPE(Samples::Farm::Service);

using namespace Varnis;
using namespace Samples::Farm;
using JsonUtil::DecodeObject;
using JsonUtil::EncodeObject;

const TypeInfo& TypeEntry<Service>::Get() {
    // The type has a creator, so when the decoder refuses it, that is not for want of a way to
    // make the object.
    static const auto& type = *new TypeInfo(
        {.FullName = "Samples.Farm.Service", .Create = [] { return Value::OfNew(new Service()); }});
    return type;
}
const TypeInfo& Service::GetType() const {
    return TypeOf<Service>();
}

namespace {

class JsonParserTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // Registered once for the whole suite. The assembly is not deleted, so the registry can go
        // on using it.
        static const auto& assembly = *new Assembly("test", {FarmTypes(), Types<Service>});
        ReflectionUtil::RegistAssembly(assembly);
    }
    void SetUp() override { RecordedLog::Take(); }
    // Each test has to take the log entries that it expects.
    void TearDown() override { EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>()); }
};

template <class T>
Ref<ArrayList<T>> ListOf(std::initializer_list<T> elements) {
    return MakeRef<ArrayList<T>>(elements);
}

// The speed of 0.5 is exact in binary, so it is written as 0.5 and can be compared without a
// tolerance.
Ref<Horse> MakeHorse() {
    const auto horse = MakeRef<Horse>();
    horse->name = "abc";
    horse->hp = 100;
    horse->speed = 0.5;
    horse->tags = ListOf<Text>({"x", "yz"});
    horse->ids = ArrayOf<std::int32_t>({1, 2});
    return horse;
}

// Returns "none" when decoding succeeds, so that success and failure can be compared in the same
// way.
std::string ErrorOf(std::string_view text, const TypeInfo* type) {
    try {
        JsonParser().DecodeObject(text, type);
        return "none";
    } catch (const std::exception& error) {
        return error.what();
    }
}

// A chain of fences, each of which refers to the next.
Ref<Fence> Fences(int count) {
    Ref<Fence> first;
    // Builds the chain from its end: the fence made first has no next, and the one made last is
    // returned. A count of 0 gives null.
    for (int i = 0; i < count; ++i) {
        const auto fence = MakeRef<Fence>();
        fence->next = first;
        first = fence;
    }
    return first;
}

}  // namespace

TEST_F(JsonParserTest, EveryKindOfValueHasItsForm) {
    // The opening brace is left out, so that a case can put either the brace alone or the brace
    // and a type name in front.
    const std::string horse = R"("@C":{"speed":"0.5","name":"3+abc","hp":"100","tags":{"@L":["1+x","2+yz"]},)"
                              R"("ids":{"@c":"2","@A":["1","2"]}}})";
    const auto prices = MakeRef<HashMap<std::int32_t, Place>>();
    prices->Add(-1, {1, 2.5});
    const auto names = MakeRef<HashMap<Text, Crop>>();
    names->Add("a\":,}", Crop::Rye);
    const TypeInfo* const any = &TypeOf<Value>();
    // The type name is written only if the declared type is missing or differs from that of the
    // value. The number before the plus sign counts UTF-16 units: in the text with the emoji, "say
    // " has 4, the two quotes 2, é 1 and the emoji 2, which makes 9. Because of this length,
    // quotes inside a text need no escape. A lone surrogate counts as 1 and keeps its bytes.
    for (const auto& [value, declared, text] :
         std::initializer_list<std::tuple<Value, const TypeInfo*, std::string>>{
             {nullptr, any, R"("")"},
             {MakeHorse(), &TypeOf<Horse>(), "{" + horse},
             {MakeHorse(), nullptr, R"({"@t":"Samples.Farm.Horse",)" + horse},
             {MakeHorse(), &TypeOf<Animal>(), R"({"@t":"Samples.Farm.Horse",)" + horse},
             {"", &TypeOf<Text>(), R"("0+")"},
             {"say \"é😀\"", &TypeOf<Text>(), R"("9+say "é😀"")"},
             {"\xED\xA0\xBD", &TypeOf<Text>(), "\"1+\xED\xA0\xBD\""},
             {5, any, R"({"@t":"int","@V":"5"})"},
             {"5", any, R"({"@t":"string","@V":"1+5"})"},
             {Crop::Rye, any, R"({"@t":"Samples.Farm.Crop","@V":"Rye"})"},
             {Place{1, 2}, &TypeOf<Place>(), R"({"@C":{"x":"1","y":"2"}})"},
             {MakeRef<Nothing>(), &TypeOf<Nothing>(), R"({"@c":"0"})"},
             {MakeRef<ArrayList<int>>(), any, R"({"@t":"Varnis.ArrayList`1[[int]]","@c":"0"})"},
             {MakeRef<Array<int>>(), &TypeOf<Array<int>>(), R"({"@c":"0"})"},
             {ListOf<Value>({"a", nullptr, 1.5}), &TypeOf<ArrayList<Value>>(),
              R"({"@L":[{"@t":"string","@V":"1+a"},"",{"@t":"double","@V":"1.5"}]})"},
             {prices, &TypeOf<HashMap<std::int32_t, Place>>(), R"({"@M":{"-1":{"@C":{"x":"1","y":"2.5"}}}})"},
             {names, &TypeOf<HashMap<Text, Crop>>(), R"({"@M":{"5+a":,}":"Rye"}})"},
         }) {
        EXPECT_EQ(JsonParser().EncodeObject(value, declared), text);
        // Reading the text and writing it again must give the same text, which also covers values
        // that cannot be compared directly.
        EXPECT_EQ(JsonParser().EncodeObject(JsonParser().DecodeObject(text, declared), declared), text);
    }
    EXPECT_EQ(JsonParser().ToString(MakeHorse()), "{" + horse);
    EXPECT_EQ(EncodeObject(MakeHorse()), R"({"@t":"Samples.Farm.Horse",)" + horse);
    // The map is empty, so it is the type of its keys that is refused, not an entry.
    EXPECT_THROW(EncodeObject(MakeRef<HashMap<Ref<Animal>, int>>()), Exception);
}

TEST_F(JsonParserTest, ReadsWhatItWrote) {
    const auto field = MakeRef<Field>();
    field->crop = Crop::Rye;
    field->corner = {3, 4};
    field->sown = DateTime(2024, 1, 31, 23, 59, 58, 7);
    field->rests = TimeSpan(-5);
    field->owner = MakeHorse();
    // Null and the empty text must stay different, as must the quote, which is also the character
    // that ends a text.
    field->extra = ArrayOf<Text>({"\"", nullptr, ""});
    field->soil = ArrayOf<std::uint8_t>({0, 255});
    field->stock = MakeRef<HashMap<Text, Ref<Animal>>>();
    field->stock->Add("\"}", MakeHorse());
    field->stock->Add("", nullptr);
    // The map is reached twice, through stock and through anything, and the second time its type
    // has to be written because the list takes any value.
    field->anything = ListOf<Value>({Value(field->crop), field->stock, nullptr});
    const std::string text = EncodeObject(field);
    const auto read = DecodeObject<Ref<Field>>(text);
    EXPECT_EQ(EncodeObject(read), text);
    EXPECT_EQ(read->sown, field->sown);
    // The cast works only if the type name was written with the owner and used again when reading.
    EXPECT_EQ(read->owner.Cast<Horse>()->speed, 0.5);
    EXPECT_EQ((*read->extra.As<Ref<Array<Text>>>())[0], "\"");
    EXPECT_TRUE((*read->extra.As<Ref<Array<Text>>>())[1].IsNull());
    EXPECT_EQ(read->stock->Get("\"}")->hp, 100);
}

TEST_F(JsonParserTest, GoesOnWithoutWhatItCannotUse) {
    struct Case {
        std::string text;
        std::string read;
        std::vector<std::string> log = {};
    };
    const std::string removed = "WARNNING JsonParser - 已删除无用的字段:\n";
    const auto cannot = [](const char* why) { return std::string("ERROR JsonParser - ") + why; };
    const std::string horse = R"({"@C":{"speed":"0","name":"","hp":"7","tags":"","ids":""}})";
    // Text around the object, unknown members and a part after a comma in the type name do no
    // harm, and an unknown type gives way to the declared one. A field that does not exist is
    // logged with its raw text; its quotes and brackets lie inside counted texts and must not end
    // the skipping early. A number that cannot be read becomes 0 and not the default, so hp turns
    // from 7 to 0. An array with a count of 3 and one element is filled up with zeros.
    for (const auto& [text, read, log] : std::initializer_list<Case>{
             // Missing fields keep the values of the constructor.
             {"text before { \"@C\" : {\n \"speed\" : \"0\" } } text behind", horse},
             {R"({"@x":"1","@C":{"name":"abc"}})", horse},
             {R"({"@t":"Samples.Farm.Gone","@C":{"speed":"0"}})", horse},
             {R"({"@t":"Samples.Farm.Horse, Farm","@C":{"speed":"0"}})", horse},
             {R"({"@C":{"old":{"@M":{"2+"}":{"@L":["4+"]},",""]}}},"secret":"1","speed":"0"}})",
              horse,
              {removed + R"({"@M":{"2+"}":{"@L":["4+"]},",""]}}})", removed + "\"1\""}},
             // Fields that were texts in an older version of the class.
             {R"({"@C":{"tags":"3+","a","hp":"1+"","speed":"fast"}})",
              R"({"@C":{"speed":"0","name":"","hp":"0","tags":"","ids":""}})",
              {cannot("Input was not in a correct format."), cannot("Input was not in a correct format.")}},
             {R"({"@C":{"ids":{"@c":"3","@A":["1"]}}})",
              R"({"@C":{"speed":"0","name":"","hp":"7","tags":"","ids":{"@c":"3","@A":["1","0","0"]}}})"},
         }) {
        SCOPED_TRACE(text);
        EXPECT_EQ(JsonParser().ToString(JsonParser().DecodeObject(text, &TypeOf<Horse>())), read);
        // Taken in each round, so that the entries of one case cannot pass for those of the next.
        EXPECT_EQ(RecordedLog::Take(), log);
    }

    // Here no declared type can step in for the unknown one, so the result is null and the content
    // goes to the log.
    EXPECT_TRUE(DecodeObject(R"({"@t":"Samples.Farm.Gone","@C":{"speed":"0"}})").IsNull());
    EXPECT_EQ(RecordedLog::Take(),
              std::vector<std::string>({"WARNNING JsonParser - 已删除无用的类型:\n{\"speed\":\"0\"}"}));
}

TEST_F(JsonParserTest, ArraysOfHigherRankLoseTheirShape) {
    const auto field = MakeRef<Field>();
    // Both fields hold the same array of 1 by 2. One comes back as a flat array of 2 elements, the
    // other, which needs two dimensions, as null.
    field->extra = field->grid = MakeRef<Array2D<std::int32_t>>(1, 2);
    const auto read = DecodeObject<Ref<Field>>(EncodeObject(field));
    EXPECT_EQ(read->extra.As<Ref<Array<std::int32_t>>>()->Count(), 2);
    EXPECT_EQ(read->grid, nullptr);
    EXPECT_EQ(RecordedLog::Take(),
              std::vector<std::string>({"ERROR JsonParser - The shape of the array is lost : int[,]"}));
}

TEST_F(JsonParserTest, RefusesWhatIsNoSuchText) {
    const std::string end = "EOF";
    const std::string format = "Input was not in a correct format.";
    const std::string place = "Decode error at : position=";
    // The 囧 marks how far the parser had read, and the position is the number of units before it.
    // In the first such case the bracket that does not fit is unit 15, so the mark stands right
    // behind it. A length that is too large swallows the closing quote and runs into the end of
    // the text.
    for (const auto& [text, error] : std::initializer_list<std::pair<std::string, std::string>>{
             {"", end},
             {R"({"@C":{"name":"3+ab"}})", end},
             {R"({"@C":{"name":"99+ab"}})", end},
             {R"({"@C":{"name":"x+ab"}})", format},
             {R"({"@C":{"name":"-1+ab"}})", "Arithmetic operation resulted in an overflow."},
             {R"({"@C":{"tags":["1+a"]}})", place + "15...\n{\"@C\":{\"tags\":[囧\"1+a\"]}}..."},
             {R"({"@C":{"tags":{"@M":{"1":"2"}}}})",
              place + "20...\n{\"@C\":{\"tags\":{\"@M\":囧{\"1\":\"2\"}}}}..."},
             {R"({"@C":{"ids":{"@c":"1","@A":["1","2"]}}})",
              place + "37...\n{\"@C\":{\"ids\":{\"@c\":\"1\",\"@A\":[\"1\",\"2\"]囧}}}..."},
             {R"({"@C":{"ids":{"@c":"65537","@A":["1"]}}})",
              place + "37...\n{\"@C\":{\"ids\":{\"@c\":\"65537\",\"@A\":[\"1\"]囧}}}..."},
         })
        EXPECT_EQ(ErrorOf(text, &TypeOf<Horse>()), error) << text;
    EXPECT_EQ(ErrorOf(R"({"@M":{"1":"2","1":"2"}})", &TypeOf<HashMap<int, int>>()),
              "An item with the same key has already been added.");
    // Neither the text nor the caller names a type, so the parser stops before the list, after 6
    // units.
    EXPECT_EQ(ErrorOf(R"({"@L":["2"]})", nullptr), place + "6...\n{\"@L\":囧[\"2\"]}...");

    // The position counts UTF-16 units, and so do the 128 units that are shown on both sides.
    std::string around;
    for (int i = 0; i < 130; ++i) around += "é";
    // The bracket is unit 131. Before the mark, 127 letters and the bracket make 128 units; behind
    // it 128 of the 130 letters are shown. Each é takes 2 bytes, so substr(6) drops 3 letters and
    // substr(4) drops 2.
    EXPECT_EQ(ErrorOf(around + "[" + around, nullptr),
              place + "131...\n" + around.substr(6) + "[囧" + around.substr(4) + "...");
}

TEST_F(JsonParserTest, DataMakesOnlyDataThatFits) {
    Counted::Made = 0;
    for (const char* text : {
             R"({"@t":"Samples.Farm.Counted","@c":"0"})",
             R"({"@C":{"owner":{"@t":"Samples.Farm.Counted","@C":{}}}})",
             R"({"@C":{"owner":{"@t":"int","@V":"5"}}})",
         }) {
        EXPECT_THROW(DecodeObject<Ref<Field>>(text), InvalidCastException) << text;
        // Starts with an object, to show that a failed attempt sets the reference to null and does
        // not leave the old value.
        Ref<Field> field = MakeRef<Field>();
        EXPECT_FALSE(JsonUtil::TryDecodeObject(text, field));
        EXPECT_EQ(field, nullptr);
    }
    // The forbidden type is also hidden as the element of a list and of an array, so checking only
    // the outermost name would not be enough.
    for (const char* text : {
             R"({"@t":"Samples.Farm.Service","@c":"0"})",
             R"({"@t":"Varnis.ArrayList`1[[Samples.Farm.Service]]","@L":[{"@c":"0"}]})",
             R"({"@t":"Varnis.ArrayList`1[[Samples.Farm.Service[]]]","@L":[{"@c":"1","@A":[{"@c":"0"}]}]})",
         })
        EXPECT_THROW(DecodeObject(text), Exception) << text;
    // Has to stand before the last line, which does create a Counted where nothing speaks against
    // it.
    EXPECT_EQ(Counted::Made, 0);
    EXPECT_TRUE(DecodeObject(R"({"@t":"Samples.Farm.Counted","@c":"0"})").Is<Ref<Counted>>());
}

TEST_F(JsonParserTest, NestingHasALimit) {
    const std::string deepest = EncodeObject(Fences(256));
    EXPECT_EQ(EncodeObject(DecodeObject(deepest)), deepest);
    // One level more than the 256 that pass above. A circle has no end, so it runs into the same
    // limit.
    EXPECT_THROW(EncodeObject(Fences(257)), Exception);
    const auto circle = MakeRef<Fence>();
    circle->next = circle;
    EXPECT_THROW(EncodeObject(circle), Exception);
    // Opens the circle, as a fence that holds a reference to itself would not be released.
    circle->next = nullptr;

    // The chain already has 256 levels, and the fence around it adds one.
    EXPECT_THROW(DecodeObject<Ref<Fence>>(R"({"@C":{"next":)" + deepest + "}}"), FormatException);
    // The same depth in a field that does not exist is only skipped.
    EXPECT_NE(DecodeObject<Ref<Fence>>(R"({"@C":{"old":)" + deepest + "}}"), nullptr);
    // The skipped field leaves one warning, which must be taken here or the fixture reports it.
    EXPECT_EQ(RecordedLog::Take().size(), 1U);
    EXPECT_THROW(DecodeObject<Ref<Fence>>(R"({"@C":{"old":)" + std::string(1000, '[')), FormatException);
}

TEST_F(JsonParserTest, EmptySlotsAreLimitedInAllArraysTogether) {
    const auto read = [](int first, int second) {
        const auto array = [](int count) {
            return R"({"@c":")" + std::to_string(count) + R"(","@A":["1"]})";
        };
        return ErrorOf(R"({"@L":[)" + array(first) + "," + array(second) + "]}",
                       &TypeOf<ArrayList<Ref<Array<int>>>>());
    };
    // Only slots without an element count. The first array has 65536 - 1 = 65535 of them and the
    // second none, which passes. With a second count of 2 there is one more, and the sum of 65536
    // is refused.
    EXPECT_EQ(read(65536, 1), "none");
    EXPECT_NE(read(65536, 2), "none");
}

TEST_F(JsonParserTest, NodesShowATextWithoutItsTypes) {
    // The second "a" is merged into the first: its element 0 replaces the text there, while
    // element 1 keeps its "5". Elements of a list are found under their index as text. What
    // follows the closing brace is ignored.
    const JsonNode node = JsonParser::DecodeJsonNode(R"({"a":["1+"","5"],"b":{"c":""},"a":["6"]} more)");
    const auto& a = *node.Childs()["a"];
    EXPECT_EQ(node.Childs().Count(), 2);
    EXPECT_TRUE(a.Value().IsNull());
    EXPECT_EQ(a.Childs()["0"]->Value(), "6");
    EXPECT_EQ(a.Childs()["1"]->Value(), "5");
    EXPECT_EQ(node.Childs()["b"]->Childs()["c"]->Value(), "");
}
