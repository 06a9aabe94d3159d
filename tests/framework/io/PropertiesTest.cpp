/*
 * Checks that entries are read from text, lines, files, XML and streams, converted into typed
 * values, fields and variables, and written back. Most tests compare everything at once through
 * Show, which also fixes the order: a replaced value keeps the place of its key. Files are written
 * into a temporary folder, except for one that has to be beside the code and is removed by its
 * test.
 */
#include <fstream>
#include <gtest/gtest.h>
#include <pugixml.hpp>

#include "framework/core/base/Symbols.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/io/Properties.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/io/Account.schema.h"

using namespace Varnis;
using Samples::Accounts::Account;
using Samples::Accounts::Rank;

namespace {

// Returns the entries as "key:value|key:value|".
std::string Show(const Properties& properties) {
    std::string text;
    // A null value looks like an empty one here, so a test that cares has to ask IsNull.
    for (const auto& [key, value] : properties) text += key.Str() + ":" + value.Str() + "|";
    return text;
}

}  // namespace

TEST(Properties, ParsesText) {
    struct Case {
        std::string_view text, entries;
        // Counts each time an entry is stored, so a key that comes twice counts twice.
        int stored;
    };
    // The first separator splits a line, so the value of "a = b = c" is "b = c". A note has to
    // begin its line, and behind a value it is part of the value. A backslash before "\n" joins
    // the next line with its leading spaces, but before "\r\n" it is an ordinary letter.
    for (const auto& [text, entries, stored] : std::initializer_list<Case>{
             {"", "", 0},
             {"a = b = c\n=x\nnoseparator\n", "a:b = c|:x|", 2},
             {"  # note=1\n\na=1 # note", "a:1 # note|", 1},
             {"a=1\nb=0\na=2", "a:2|b:0|", 3},
             {"a=hello \\\n   world\nb=1", "a:hello    world|b:1|", 2},
             {"a=1\\\n2\\\n3", "a:123|", 1},
             {"a=1\\", "a:1|", 1},
             {"a=1\\\n", "a:1|", 1},
             {"a=1\\\r\nb=2\r\n", "a:1\\|b:2|", 2},
         }) {
        Properties properties;
        EXPECT_EQ(properties.TryParseText(text), stored) << text;
        EXPECT_EQ(Show(properties), entries) << text;
    }
}

TEST(Properties, FormatDecidesWhichMarksThereAre) {
    Properties properties;
    // An empty mark switches its rule off, so "#" and the backslash are ordinary letters here.
    EXPECT_EQ(properties.TryParseText("#a: 1;b:2\\;c:3", {":", "", ";", ""}), 3);
    EXPECT_EQ(Show(properties), "#a:1|b:2\\|c:3|");
    // Without a mark for the end of a line, everything behind the first "=" is one value.
    EXPECT_EQ(Show(Properties::ParseText("a=1\nb=2", {"=", "", "", ""})), "a:1\nb=2|");
}

TEST(Properties, ParsesLines) {
    const std::string lines[] = {"a=1\\", "2", "#b=3", "c=4\\"};
    // The backslash joins "2" to the first line. The last line has no successor and keeps its own.
    EXPECT_EQ(Show(Properties::ParseLines(lines)), "a:12|c:4\\|");
    // Arguments stand alone: nothing is joined, "#" begins no note, and "2" is skipped because it
    // has no separator.
    EXPECT_EQ(Show(Properties::ParseArgs(lines, "=")), "a:1\\|#b:3|c:4\\|");
    EXPECT_EQ(Show(Properties::ParseText("Host: a:80\r\n#x: 1", PropertiesFormat::HTTP())),
              "Host:a:80|#x:1|");
}

TEST(Properties, LoadsFiles) {
    const TempFolder folder;
    // The mark at the start must not become part of the key. The literal is in two pieces because
    // "\xBFa" would be read as one escape.
    folder.Write("a.properties",
                 "\xEF\xBB\xBF"
                 "a=1");
    EXPECT_EQ(Show(*Properties::LoadFromResource((folder / "a.properties").string())), "a:1|");
    EXPECT_FALSE(Properties::LoadFromResource((folder / "none").string()));

    std::filesystem::path beside =
        PlaceOfCode(reinterpret_cast<const void*>(&Properties::LoadFromCodeBase)).File;
    beside.replace_extension(".temporary");
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before it is read.
    std::ofstream(beside) << "a=1\\\r\n2\r\n\r\nb=3";
    // Here the lines lose their "\r" first, so the backslash joins them, unlike in ParseText.
    EXPECT_EQ(Show(Properties::LoadFromCodeBase(".temporary")), "a:12|b:3|");
    std::filesystem::remove(beside);
    EXPECT_THROW(Properties::LoadFromCodeBase(".temporary"), IOException);
}

TEST(Properties, LoadsXML) {
    pugi::xml_document document;
    document.load_string(
        "<user id='7' name='x'><name>a<b>b</b><![CDATA[c]]></name>text<addr a='1'><host>h</host></addr>"
        "<none a='1'/></user>");
    const pugi::xml_node user = document.document_element();
    // The text of an element includes that of its children: "a", "b" and "c" make "abc". It
    // replaces the attribute "name" of the root, whose key is the same. The attribute of the empty
    // element gives no entry.
    EXPECT_EQ(Show(*Properties::LoadFromXML(user, true, ".")),
              "id:7|name:abc|name.b:b|addr:h|addr.a:1|addr.host:h|none:|");
    // Without the flag, attributes are left out.
    EXPECT_EQ(Show(*Properties::LoadFromXML(user, "/")), "name:abc|name/b:b|addr:h|addr/host:h|none:|");
    EXPECT_FALSE(Properties::LoadFromXML(user.child("missing"), "."));
}

// The key of each small element contains the long name of the element around it.
TEST(Properties, ASmallDocumentDoesNotFillTheMemory) {
    const std::string name(100'000, 'a');
    std::string text = "<x><" + name + ">";
    for (int i = 0; i < 1000; ++i) text += "<b" + std::to_string(i) + "/>";
    pugi::xml_document document;
    document.load_string((text + "</" + name + "></x>").c_str());
    // The text has little more than 200,000 letters, but 1000 keys of over 100,000 letters each
    // would take 100 million.
    EXPECT_THROW(Properties::LoadFromXML(document.document_element(), "."), FormatException);
}

TEST(Properties, Parts) {
    Properties all = Properties::ParseText("x.a=1\nx.b.c=2\ny.c=3\nz=4\nxa=5");
    // The prefix is cut off the keys. "xa" begins with "x" but not with "x.", so it is left out.
    EXPECT_EQ(Show(all.SubProperties("x.")), "a:1|b.c:2|");
    EXPECT_EQ(Show(all.SubProperties("x", ".b.")), "c:2|");
    // Groups by what comes before the first separator and keeps the separator in the name of the
    // group. "z" and "xa" have none and are in no group.
    const auto groups = all.SplitSubProperties(".");
    EXPECT_EQ(groups.Count(), 2);
    EXPECT_EQ(Show(groups["x."]), "a:1|b.c:2|");
    EXPECT_EQ(Show(groups["y."]), "c:3|");

    const Properties part{{"n", "1"}, {"a", "2"}};
    EXPECT_EQ(Show(Properties().PutAll(part, "x.")), "x.n:1|x.a:2|");
    // The first entry has a new key. It is added before the second one fails.
    EXPECT_THROW(all.AddSub("x.", part), DuplicateKeyException);
    EXPECT_EQ(all["x.n"], "1");
    EXPECT_EQ(all["x.a"], "1");
    // Unlike AddSub, this replaces the values of keys that exist.
    all.PutSub("x.", part);
    EXPECT_EQ(all["x.a"], "2");
}

TEST(Properties, GivesValues) {
    const Properties properties =
        Properties::ParseText("hex=0x10\ntext=abc\nmany=1,000\nrank=guest\nlist={a},{b}");
    EXPECT_EQ(properties.GetAsInt("hex"), 16);
    // 1000 does not fit into a byte, which gives 0 and no exception.
    EXPECT_EQ(properties.GetAsByte("many"), 0);
    EXPECT_EQ(properties.GetAsDouble("many"), 1000);
    EXPECT_EQ(properties.GetAsEnum<Rank>("rank"), Rank::Guest);
    EXPECT_EQ((*properties.GetAs<Ref<ArrayList<Text>>>("list"))[1], "b");
    std::int32_t number = 5;
    EXPECT_FALSE(properties.TryGetAsInt("text", number));
    // A value that cannot be converted sets the variable to 0 instead of leaving the 5.
    EXPECT_EQ(number, 0);
    EXPECT_FALSE(properties.TryGetAsInt("missing", number));

    const auto store = [&](std::int32_t value) { number = value; };
    number = 5;
    // A missing key does not call the action. A value that cannot be converted calls it with 0,
    // yet the result is false as well.
    EXPECT_FALSE(properties.TryGetAction<std::int32_t>("missing", store));
    EXPECT_EQ(number, 5);
    EXPECT_FALSE(properties.TryGetAction<std::int32_t>("text", store));
    EXPECT_EQ(number, 0);
    EXPECT_TRUE(properties.TryGetAction<std::int32_t>("many", store));
    EXPECT_EQ(number, 1000);
}

TEST(Properties, SetsAndStoresFields) {
    const Properties properties =
        Properties::ParseText("name=Ann\nrank=unknown\nfriends={a},{b}\npassword=x\nCount=1");
    Account account;
    std::string missing;
    properties.LoadFields(account, [&](const FieldInfo& field) { missing += field.Name; });
    // Names are compared with their case, so "Count" does not fill "count", which keeps its
    // default of 7. The password is not reported, although it was not loaded.
    EXPECT_EQ(missing, "count");
    EXPECT_EQ(account.count, 7);
    // An unknown name sets the first value of zero and does not count as missing.
    EXPECT_EQ(account.rank, Rank{});
    EXPECT_TRUE(account.password.IsNull());

    account.rank = Rank::Guest;
    Properties stored;
    stored.SaveFields(account);
    // The entries follow the fields of the type, not the text they were loaded from, and the
    // password is left out.
    EXPECT_EQ(Show(stored), "count:7|rank:Guest|friends:{a},{b}|name:Ann|");
    EXPECT_EQ(stored.CreateInstance<Account>()->name, "Ann");
}

TEST(Properties, SetsAndStoresVariables) {
    static std::int32_t volume = 3;
    static Text language = "en";
    // The settings refer to the variables, so loading writes straight into them.
    const StaticField settings[] = {{"volume", volume}, {"language", language}};
    EXPECT_EQ(Show(Properties::GetDefaultStaticFields(settings, "my.")), "my.volume:3|my.language:en|");

    const TempFolder folder;
    const auto file = folder / "settings";
    EXPECT_FALSE(Properties::LoadStaticFieldsFromFile(file, settings));
    // The old file is longer than the new text, so any rest of it would show that the file was not
    // emptied first.
    folder.Write("settings", "a much longer text than the new one");
    EXPECT_EQ(Show(Properties::SaveStaticFieldsToFile(file, settings)), "volume:3|language:en|");
    // Clears both variables, so that the values checked below can only come from the file.
    volume = 0;
    language = nullptr;
    EXPECT_EQ(Show(*Properties::LoadStaticFieldsFromFile(file, settings)), "volume:3|language:en|");
    EXPECT_EQ(volume, 3);
    EXPECT_EQ(language, "en");

    std::string missing;
    Properties{{"volume", "loud"}}.LoadStaticFields(settings,
                                                    [&](const StaticField& field) { missing += field.Name; });
    // "loud" is no number and sets 0. Only a variable without an entry is passed to the callback.
    EXPECT_EQ(volume, 0);
    EXPECT_EQ(missing, "language");
}

TEST(Properties, Writes) {
    const Properties properties{{"a", "1"}, {"b", nullptr}};
    EXPECT_EQ(properties.ToString(), "a=1\nb=\n");
    EXPECT_EQ(properties.ToString({":", "", ";", ""}, "x."), "x.a:1;x.b:;");

    const auto memory = MakeRef<IO::MemoryStream>();
    IO::OutputStream output(memory);
    PropertiesExt::WriteExternal(properties, output);
    memory->SetPosition(0);
    IO::InputStream input(memory);
    Properties read{{"a", "0"}, {"c", "3"}};
    PropertiesExt::ReadExternal(read, input);
    // Reading merges: "a" is replaced in its place, "c" stays, and "b" is added at the end.
    EXPECT_EQ(Show(read), "a:1|c:3|b:|");
    EXPECT_TRUE(read["b"].IsNull());
}

TEST(Properties, KeepsObjectsAsJson) {
    const auto names = MakeRef<ArrayList<Text>>();
    names->Add("a \"quoted\" = name");
    names->Add(nullptr);
    Properties written;
    written.PutWithJson("names", names);
    // The JSON contains "=" itself and survives because only the first one in a line separates.
    const Properties read = Properties::ParseText(written.ToString());
    const auto back = read.GetWithJson<Ref<ArrayList<Text>>>("names");
    ASSERT_EQ(back->Count(), 2);
    EXPECT_EQ((*back)[0], "a \"quoted\" = name");
    EXPECT_EQ((*back)[1], nullptr);
    EXPECT_EQ(read.GetWithJson<Ref<ArrayList<Text>>>("missing"), nullptr);
}

TEST(Properties, DerivedClassesConvertInTheirOwnWay) {
    // Reading a value, saving fields and creating an instance all convert through these two
    // methods, so overriding them changes each of these ways.
    class Quoted : public Properties {
        bool TryStringToObject(const Text& text, const TypeInfo& type, Value& value) const override {
            // Takes off the first and the last letter, so "'5'" becomes "5". The text has to have
            // both quotes.
            return Properties::TryStringToObject(text.Str().substr(1, text.Str().size() - 2), type, value);
        }
        Text ObjectToString(const Value& value) const override {
            return "'" + Properties::ObjectToString(value).Str() + "'";
        }
    };
    Account account;
    account.count = 5;
    Quoted quoted;
    quoted.SaveFields(account);
    EXPECT_EQ(quoted["count"], "'5'");
    EXPECT_EQ(quoted.GetAsInt("count"), 5);
    EXPECT_EQ(quoted.CreateInstance<Account>()->count, 5);
}
