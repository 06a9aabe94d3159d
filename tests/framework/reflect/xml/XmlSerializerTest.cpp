#include <gtest/gtest.h>

#include "framework/core/types/Assembly.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "framework/reflect/xml/XmlSerializer.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/reflect/xml/Shop.schema.h"

namespace Samples::Xml {
// Has a name that data can use, but must not be created by data.
struct Service : Counted {
    const Varnis::TypeInfo& GetType() const override;
};
}  // namespace Samples::Xml
DESCRIBE_TYPE(Samples::Xml::Service);

using namespace Varnis;
using namespace Samples::Xml;
using XmlUtil::FromString;
using XmlUtil::ObjectToXmlString;
using XmlUtil::XmlTextToObject;

const TypeInfo& TypeEntry<Service>::Get() {
    static const auto& type = *new TypeInfo(
        {.FullName = "Samples.Xml.Service", .Create = [] { return Value::OfNew(new Service()); }});
    return type;
}
const TypeInfo& Service::GetType() const {
    return TypeOf<Service>();
}

namespace {

class XmlSerializerTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        static const auto& assembly = *new Assembly("test", {ShopTypes(), Types<Service>});
        ReflectionUtil::RegistAssembly(assembly);
    }
    void SetUp() override { RecordedLog::Take(); }
    // Each test has to take the warnings that it expects.
    void TearDown() override { EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>()); }
};

std::vector<std::string> Warnings(std::initializer_list<std::string> messages) {
    std::vector<std::string> warnings;
    for (const std::string& message : messages) warnings.push_back("WARNNING XmlUtil - " + message);
    return warnings;
}

Ref<Shop> FullShop() {
    const auto sword = MakeRef<Sword>();
    sword->name = "sword";
    sword->price = -5;
    sword->sharpness = 0.1;
    sword->kind = Kind::Weapon;
    sword->position = {1.5F, -2};
    sword->tags = MakeRef<ArrayList<Text>>(std::initializer_list<Text>{"a", "", " "});
    const auto shop = MakeRef<Shop>();
    shop->owner = sword;
    shop->items =
        MakeRef<ArrayList<Ref<Item>>>(std::initializer_list<Ref<Item>>{MakeRef<Item>(), sword, nullptr});
    shop->byName = MakeRef<HashMap<Text, Ref<Thing>>>();
    shop->byName->Add("b", sword);
    shop->byName->Add("a", MakeRef<Item>());
    return shop;
}

}  // namespace

TEST_F(XmlSerializerTest, WritesMembersByName) {
    const auto sample = MakeRef<Sample>();
    sample->count = 3;
    sample->extra = std::int64_t{7};
    sample->grid = MakeRef<Array2D<std::int32_t>>(1, 2);
    sample->lookup = MakeRef<HashMap<Text, std::int32_t>>();
    for (const char* key : {"2", "10", "1"}) sample->lookup->Add(key, sample->lookup->Count());
    sample->tags = MakeRef<ArrayList<Text>>(std::initializer_list<Text>{"a"});
    sample->scale = 1.5;
    EXPECT_EQ(XmlUtil::ToXmlString(XmlUtil::ObjectToXml(sample, "root"), {.Declaration = false}),
              R"(<root type="Samples.Xml.Sample">
  <count>3</count>
  <extra type="long">7</extra>
  <grid element_type="int" rank="2" ranges="1,2">
    <element>0</element>
    <element>0</element>
  </grid>
  <lookup key_type="string" value_type="int">
    <element>
      <key>1</key>
      <value>2</value>
    </element>
    <element>
      <key>10</key>
      <value>1</value>
    </element>
    <element>
      <key>2</key>
      <value>0</value>
    </element>
  </lookup>
  <tags element_type="string">
    <element>a</element>
  </tags>
  <property.scale>1.5</property.scale>
</root>)");
}

TEST_F(XmlSerializerTest, ReadsWhatItWrote) {
    const auto values = MakeRef<Values>();
    values->bytes = MakeRef<Array<std::uint8_t>>(2);
    (*values->bytes)[1] = 0xAB;
    values->character = u'é';
    values->created = DateTime(2024, 1, 31, 23, 59, 58, 7);
    values->exact = Decimal::Parse("0.10");
    values->huge = BigInteger::Parse("-123456789012345678901234567890");
    values->lasts = TimeSpan(-1);
    values->precise = 0.1;
    values->rights = Rights::Write;
    values->small = -128;
    values->text = " \r\n<é>";
    values->unsigned_ = ~std::uint64_t{0};
    const auto read = XmlTextToObject<Ref<Values>>(ObjectToXmlString(values));
    for (const FieldInfo* field : TypeOf<Values>().Fields()) {
        if (field->Name != "bytes")
            EXPECT_EQ(field->Get(read.Get()), field->Get(values.Get())) << field->Name;
    }
    EXPECT_TRUE(std::ranges::equal(*read->bytes, *values->bytes));

    const Value shop = FullShop();
    const std::string text = ObjectToXmlString(shop);
    EXPECT_EQ(ObjectToXmlString(XmlTextToObject(text)), text);
    EXPECT_EQ(ObjectToXmlString(XmlUtil::CloneObject(shop)), text);

    const std::string grid = ObjectToXmlString(MakeRef<Array2D<std::int32_t>>(2, 3));
    EXPECT_EQ(ObjectToXmlString(XmlTextToObject(grid)), grid);
}

TEST_F(XmlSerializerTest, AMissingCollectionInsideAnotherStaysMissing) {
    using List = ArrayList<std::int32_t>;
    const auto lists =
        MakeRef<ArrayList<Ref<List>>>(std::initializer_list<Ref<List>>{nullptr, MakeRef<List>()});
    const auto arrays = MakeRef<Array<Ref<Array<std::int32_t>>>>(2);
    (*arrays)[1] = MakeRef<Array<std::int32_t>>(0);
    const auto maps = MakeRef<HashMap<std::int32_t, Ref<HashMap<Text, Text>>>>();
    maps->Add(0, nullptr);
    maps->Add(1, MakeRef<HashMap<Text, Text>>());
    for (const Value& value : {Value(lists), Value(arrays), Value(maps)}) {
        const Value read = XmlTextToObject(ObjectToXmlString(value));
        std::string present;
        PropertyUtil::WalkObjects(read, [&](const Value&, const MemberKey& key, const Value& inner) {
            present += key.Key.ToString() + (inner.IsNull() ? " null " : " there ");
            return PropertyUtil::WalkStep::Into;
        });
        EXPECT_EQ(present, "0 null 1 there ");
    }
    // The same element as a member of an object is an empty list.
    EXPECT_EQ(XmlTextToObject<Ref<Sample>>("<a><tags/></a>")->tags->Count(), 0);
}

TEST_F(XmlSerializerTest, GoesOnWithoutWhatFails) {
    struct Case {
        std::string text;
        std::string read;  // the result, written again without its root element
        std::vector<std::string> warnings = {};
    };
    const std::string NotSet = "Object reference not set to an instance of an object.";
    for (const auto& [text, read, warnings] : std::initializer_list<Case>{
             // Numbers are read by Parser, so its rules count.
             {"<count>0x10</count><unknown>1</unknown>", "<count>16</count>"},
             {"<count>5</count><count>five</count>", "<count>0</count>"},
             {"<count type=\"long\">5</count>", "<count>0</count>", Warnings({"A long is no int"})},
             {"<!--a--><count>1<!--b-->2<![CDATA[3]]></count>", "<count>123</count>"},
             // Every child node is an element of the list.
             {"<tags><element>a</element><!--b--><c type=\"unknown\"/></tags>",
              "<count>0</count><tags element_type=\"string\"><element>a</element><element /><element "
              "/></tags>",
              Warnings({NotSet})},
             {"<tags element_type=\"int\"><element>1</element></tags>", "<count>0</count>",
              Warnings({"A Varnis.ArrayList`1[[int]] is no Varnis.ArrayList`1[[string]]"})},
             // One error makes the whole map fail.
             {"<lookup><a><k>x</k><v>1</v></a><b><k>y</k><v>z</v></b></lookup>",
              "<count>0</count><lookup key_type=\"string\" "
              "value_type=\"int\"><element><key>x</key><value>1</value>"
              "</element><element><key>y</key><value>0</value></element></lookup>"},
             {"<lookup><a><k>x</k><v>1</v></a><a><k>x</k><v>1</v></a></lookup>", "<count>0</count>",
              Warnings({"An item with the same key has already been added."})},
             {"<lookup><a><k>x</k><v>1</v></a><!--b--></lookup>", "<count>0</count>",
              Warnings({NotSet, "Value cannot be null."})},
             // The attributes of an array decide its shape.
             {"<grid rank=\"2\" ranges=\"1,2\"><a>1</a></grid>",
              "<count>0</count><grid element_type=\"int\" rank=\"2\" ranges=\"1,2\"><element>1</element>"
              "<element>0</element></grid>"},
             {"<grid rank=\"2\" ranges=\"1,2\"><a>one</a><a>2</a></grid>",
              "<count>0</count><grid element_type=\"int\" rank=\"2\" ranges=\"1,2\"><element>0</element>"
              "<element>2</element></grid>"},
             {"<grid ranges=\"1,1\"/>", "<count>0</count>", Warnings({"Input was not in a correct format."})},
             {"<grid rank=\"2\" ranges=\"1,1\"><a/><b>1</b></grid>", "<count>0</count>",
              Warnings({"Index was outside the bounds of the collection."})},
             {"<grid rank=\"2\" ranges=\"-1,-1\"/>", "<count>0</count>",
              Warnings({"The length of an array is below 0."})},
             {"<grid rank=\"2\" ranges=\"65536,65536\"/>", "<count>0</count>",
              Warnings({"Arithmetic operation resulted in an overflow."})},
             {"<grid rank=\"2\" ranges=\"1,65537\"><a/></grid>", "<count>0</count>",
              Warnings({"Too many empty slots."})},
             {"<extra type=\"string[]\" rank=\"1\"/>",
              "<count>0</count><extra type=\"string[]\" element_type=\"string\" rank=\"1\" length=\"0\" />"},
         }) {
        SCOPED_TRACE(text);
        const auto sample = XmlTextToObject<Ref<Sample>>("<a b=\"c\">" + text + "</a>");
        std::string written =
            XmlUtil::ToXmlString(XmlUtil::ObjectToXml(sample, "a"), {.Indent = false, .Declaration = false});
        written = written.substr(written.find('>') + 1);
        EXPECT_EQ(written, read + "<property.scale>0</property.scale></a>");
        EXPECT_EQ(RecordedLog::Take(), warnings);
    }
}

TEST_F(XmlSerializerTest, EmptySlotsAreLimitedInAllArraysTogether) {
    const auto sample = XmlTextToObject<Ref<Sample>>(
        "<a><extra type=\"int[]\" rank=\"1\" length=\"65535\"/><grid rank=\"2\" ranges=\"1,1\"/></a>");
    EXPECT_EQ(sample->extra.As<Ref<Array<int>>>()->Count(), 65535);
    EXPECT_EQ(sample->grid, nullptr);
    EXPECT_EQ(RecordedLog::Take(), Warnings({"Too many empty slots."}));
}

TEST_F(XmlSerializerTest, MarksDecideWhichMembersTakePart) {
    const auto marked = MakeRef<Marked>();
    marked->kept = marked->never = marked->hidden = marked->shown = marked->price = 2;
    const auto namesOf = [&](XmlSerializer serializer) {
        std::string names;
        const auto doc = serializer.ObjectToXml(marked);
        for (const pugi::xml_node& child : doc->first_child()) names.append(child.name()).append(" ");
        return names;
    };
    EXPECT_EQ(namesOf(XmlSerializer()), "HasPrice kept shown thing ");
    // Writing has created the missing object, which stays.
    EXPECT_NE(marked->thing, nullptr);
    marked->HasPrice = true;
    EXPECT_EQ(namesOf(XmlSerializer(true)), "HasPrice price shown thing ");

    const auto copy = XmlUtil::CloneObject(marked);
    EXPECT_EQ(std::vector({copy->kept, copy->never, copy->hidden, copy->shown, copy->price}),
              std::vector({1, 1, 1, 2, 2}));
    const auto read = XmlTextToObject<Ref<Marked>>("<a><never>3</never><hidden>3</hidden><kept>3</kept></a>");
    EXPECT_EQ(std::vector({read->never, read->hidden, read->kept}), std::vector({1, 1, 3}));
}

TEST_F(XmlSerializerTest, DataMakesOnlyWhatFits) {
    const std::string notFitting = "A Samples.Xml.Counted is no Samples.Xml.Thing";
    const std::string text = "<a><owner type=\"Samples.Xml.Counted\"/></a>";
    const int before = Counted::Made;
    EXPECT_EQ(XmlTextToObject<Ref<Shop>>(text)->owner, nullptr);
    EXPECT_EQ(RecordedLog::Take(), Warnings({notFitting}));
    EXPECT_THROW(XmlTextToObject<Ref<Thing>>("<a type=\"Samples.Xml.Counted\"/>"), InvalidCastException);
    // The name of a class that is not data is unknown here.
    const auto shop = XmlTextToObject<Ref<Shop>>("<a><extra type=\"Samples.Xml.Service\"/></a>");
    EXPECT_EQ(shop->extra.Type(), TypeOf<Value>());
    EXPECT_EQ(Counted::Made, before);
    EXPECT_THROW(XmlTextToObject("<a type=\"Samples.Xml.Service\"/>"), Exception);
}

TEST_F(XmlSerializerTest, GraphsThatLeadBackToThemselvesEndInAnError) {
    const auto chain = MakeRef<Chain>();
    chain->next = chain;
    chain->items = MakeRef<ArrayList<Ref<Chain>>>(std::initializer_list<Ref<Chain>>{chain, chain});
    EXPECT_THROW(XmlUtil::ObjectToXml(chain), Exception);
    EXPECT_TRUE(XmlUtil::DataToXmlText(chain).starts_with("Nesting overflow : more than 256 elements"));
    chain->items = nullptr;
    chain->next = nullptr;  // ends the circle, which would never be freed
}

TEST_F(XmlSerializerTest, ConvertersComeFirst) {
    // Converters stay registered for the whole process. So these only accept elements with a special
    // attribute.
    static std::string places;
    XmlSerializer::AddTypeConverter(
        [](XmlSerializer&, const pugi::xml_node& e, const TypeInfo& type, Value& data) {
            const bool isOurs = !e.attribute("double").empty();
            if (isOurs) data = 2 * e.text().as_int();
            return isOurs && type == TypeOf<std::int32_t>();
        });
    XmlSerializer::AddFieldConverter([](XmlSerializer& ser, const pugi::xml_node& e, const Value& owner,
                                        const MemberKey& field, Value& data) {
        if (e.attribute("add").empty()) return false;
        data = ser.DecodeFromXml<std::int32_t>(e) + e.attribute("add").as_int();
        places += owner.Type().Name();
        places +=
            ' ' + (field.Member != nullptr ? std::string(field.Member->Name) : field.Key.ToString()) + "; ";
        return true;
    });
    const auto sample = XmlTextToObject<Ref<Sample>>(R"(<a>
        <count add="1" double="">5</count>
        <grid rank="2" ranges="1,2"><a/><a add="2">1</a></grid>
        <lookup><a><k>x</k><v add="3">1</v></a></lookup>
        <extra type="Varnis.ArrayList`1[[int]]"><a double="">4</a><a add="4">1</a></extra>
    </a>)");
    EXPECT_EQ(sample->count, 11);
    EXPECT_EQ((*sample->grid)(0, 1), 3);
    EXPECT_EQ(sample->lookup->Get("x"), 4);
    const auto list = sample->extra.As<Ref<ArrayList<std::int32_t>>>();
    EXPECT_EQ(std::vector(list->begin(), list->end()), std::vector({8, 5}));
    EXPECT_EQ(places, "Sample count; int[,] 1; HashMap`2[[string],[int]] x; ArrayList`1[[int]] 1; ");
}

TEST_F(XmlSerializerTest, HandlersTakeChildNodes) {
    XmlSerializer serializer;
    std::vector<std::string> errors;
    serializer.OnError.Add([&](const std::exception& error) { errors.push_back(error.what()); });
    serializer.OnTrySetField.Add(
        [](XmlSerializer&, const Value&, const pugi::xml_node&, bool& isHandled) { isHandled = true; });
    serializer.OnTrySetField.Add(
        [](XmlSerializer& ser, const Value& data, const pugi::xml_node& e, bool& isHandled) {
            if (e.name() == std::string_view("bad")) throw Exception("bad");
            isHandled = e.name() == std::string_view("amount");
            if (isHandled) data.As<Ref<Sample>>()->count = ser.DecodeFromXml<std::int32_t>(e);
        });
    const auto sample = serializer.XmlToObject<Ref<Sample>>(
        FromString("<a><!--a--><amount>5</amount><bad/><tags><a>b</a></tags></a>"));
    EXPECT_EQ(sample->count, 5);
    EXPECT_EQ(sample->tags->Count(), 1);
    EXPECT_EQ(errors, std::vector<std::string>({"bad"}));
    EXPECT_EQ(RecordedLog::Take(), Warnings({"bad"}));
}

TEST_F(XmlSerializerTest, TypesHaveOldNamesAndAliases) {
    const auto typeOf = [](const char* name) {
        pugi::xml_document doc;
        doc.append_child("a").append_attribute("type") = name;
        const TypeInfo* const type = XmlSerializer::GetTypeFromAttribute(doc.first_child(), "type", nullptr);
        return type != nullptr ? type->FullName() : "none";
    };
    XmlSerializer::LoadAlias(
        FromString("<a><SetTypeAlias><Key>Blade</Key><Value>Samples.Xml.Sword</Value></SetTypeAlias>"
                   "<SetTypeAliasPrefix><Key>Old.</Key><Value>Samples.Xml.</Value></SetTypeAliasPrefix>"
                   "<other/></a>"));
    XmlSerializer::SetTypeAlias("Samples.Xml.Item", "Samples.Xml.Sword");
    EXPECT_EQ(typeOf("Blade"), "Samples.Xml.Sword");
    EXPECT_EQ(typeOf("Old.Item"), "Samples.Xml.Item");
    EXPECT_EQ(typeOf("Samples.Xml.Item"), "Samples.Xml.Item");
    XmlSerializer::ClearTypeAlias();
    EXPECT_EQ(typeOf("Blade"), "none");
    EXPECT_THROW(XmlTextToObject("<a type=\"Blade\"/>"), Exception);

    XmlSerializer::AddTypeEncodeAlias(
        [](const TypeInfo& type, std::string& name) {
            name = "#chain";
            return type == TypeOf<Chain>();
        },
        [](std::string_view name, const TypeInfo*& type) {
            type = &TypeOf<Chain>();
            return name == "#chain";
        });
    const auto chain = MakeRef<Chain>();
    chain->next = MakeRef<Chain>();
    const std::string text = ObjectToXmlString(chain);
    EXPECT_NE(text.find("<Chain type=\"#chain\">"), std::string::npos);
    EXPECT_TRUE(XmlTextToObject(text).Is<Ref<Chain>>());
}

using XmlSerializerThreads = XmlSerializerTest;

TEST_F(XmlSerializerThreads, ReadAndWriteAtOnce) {
    const std::string text = ObjectToXmlString(FullShop());
    std::vector<std::thread> threads;
    std::vector<std::string> written(4);
    for (std::string& result : written)
        threads.emplace_back([&] { result = ObjectToXmlString(XmlTextToObject(text)); });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(written, std::vector(4, text));
}
