/*
 * Holds ReadSheet to the results of Lua itself. Code that only returns a table of constants must
 * give a table equal to the one Lua builds by running it, and other code must give null. The
 * comparisons therefore send the same text through both ways and compare the contents, first for
 * the sheets on disk and then for small samples of the syntax. One test also covers the order of
 * the keys, which a plain comparison of contents would not show.
 */
#include <filesystem>
#include <fstream>

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/SheetReader.h"

namespace Varnis {
namespace {

class SheetReaderTest : public testing::Test {
protected:
    // The adapter is a temporary that is gone once this member is initialized, so the Lua system
    // must work without it.
    const Ref<ILuaSystem> lua_ = LumoraLuaAdapter().CreateLuaSystem(nullptr, nullptr);
};

TEST_F(SheetReaderTest, GivesWhatLuaGivesForTheSheetsOfTheGame) {
    int count = 0;
    // The path is relative, so the tests must run from the folder that contains data; if the
    // folder is missing, the iterator throws.
    for (const auto& file : std::filesystem::recursive_directory_iterator("data/templates")) {
        if (file.path().extension() != ".lua") continue;
        std::ifstream stream(file.path());
        const std::string code{std::istreambuf_iterator<char>(stream), {}};
        const Ref<ILuaTable> table = ReadSheet(code, lua_);
        ++count;
        // The table is dereferenced next, so a null must end the test here.
        ASSERT_NE(table, nullptr) << file.path() << " is more than data";
        EXPECT_TRUE(lua_->InnerObjectToUnionValue(table->InnerTable())
                        .DeepEquals(lua_->InnerObjectToUnionValue(lua_->DoString(code))))
            << file.path();
    }
    // Without this check a folder with no sheets would pass, because nothing would have been
    // compared.
    EXPECT_GT(count, 0);
}

TEST_F(SheetReaderTest, GivesWhatLuaGivesForEveryKindOfConstant) {
    // The samples sit on edges of the syntax. A decimal escape takes at most three digits, so
    // \1680 is byte 168 followed by the character 0. 9007199254740993 is 2^53 + 1, which a double
    // cannot hold exactly, and 0x.8p1 is 0.5 * 2 = 1. A line break right after [[ is dropped, and
    // \r\n inside a text counts as one \n.
    for (const char* const code : {
             "return {1, nil, 3}",
             "return {nil, nil, 3, nil}",
             "return {1, 2, [4] = 4, [5] = 5}",
             "return {[1] = 1, [2] = 2, [4] = 4}",
             "return {1, [2] = 2, [3] = 3, [-0.0] = 0, [2.5] = 1}",
             "return {0.1, .5, 5., 1e3, -0.0, - 7, 9007199254740993, 9223372036854775808}",
             "return {'\\9\\226\\128\\1680\\n\\'\\\na', \"'\\0\"}",
             "return {[==[\na\n]]\\]==], [ [[key]] ] = 1, --[[ no ]] --[ comment\n true}",
             "local t = {a = {b = {}}; c = false;}; return t;",
             "return {a = nil, [1] = nil, [2] = 2, b = {nil, [7] = nil}, c = 1}",
             "return {0x10, - 0XfF, 0xffffffffffffffff, 0x.8p1, 0xA.8, 0x1P-2}",
             R"(return {'\x41\u{4e2d}\u{0}\z
                        \xE4\xb8\xAD'})",
             "return {'a\\\r\nb\\\n\rc\\\rd', [[\r\na\r\n\rb\n]]}",
         }) {
        const Ref<ILuaTable> table = ReadSheet(code, lua_);
        ASSERT_NE(table, nullptr) << code;
        const Value expected = lua_->DoString(code);
        // Lua may report different lengths for a table with holes: for {1, nil, 3} both 1 and 3
        // are valid. The reader has to settle on the same one as the Lua system in use.
        EXPECT_EQ(table->Length(), lua_->CastToLuaTable(expected)->Length()) << code;
        EXPECT_TRUE(lua_->InnerObjectToUnionValue(table->InnerTable())
                        .DeepEquals(lua_->InnerObjectToUnionValue(expected)))
            << code;
    }
}

TEST_F(SheetReaderTest, KeepsTheOrderUntilTheTableChanges) {
    const Ref<ILuaTable> table = ReadSheet("return {b = 1, [9] = 2, 3, a = {4}}", lua_);
    const auto keys = [&] {
        std::string text;
        for (const Value& key : table->Keys()) text += key.ToString() + " ";
        return text;
    };
    // The 3 has no key of its own and takes index 1, yet it keeps its written place after 9.
    EXPECT_EQ(keys(), "b 9 1 a ");
    EXPECT_EQ(table->Get(9), Value(2.0));
    EXPECT_TRUE(table->Get("c").IsNull());
    table->Set("c", 5);
    EXPECT_EQ(table->Get("c"), Value(5.0));
    // Adding c gives up the written order for the whole table, not just for the new key.
    EXPECT_EQ(keys(), "1 9 a b c ");
}

TEST_F(SheetReaderTest, LeavesEverythingElseToLua) {
    // Some samples are valid Lua that needs running, such as 1 + 1 or a table changed before its
    // return; others are broken syntax. Repeated keys are refused as well, even when spelled
    // differently: 1 and 1.0 are the same key, and a first element without a key already takes
    // index 1.
    for (const char* const code : {"",
                                   "return",
                                   "return 5",
                                   "return {1 + 1}",
                                   "return {f()}",
                                   "return {x}",
                                   "return {'a' .. 'b'}",
                                   "return {[[long}",
                                   "return {'\\x4'}",
                                   "return {'\\u{4e2d'}",
                                   "return {'\\u{}'}",
                                   "return {'\\u{110000}'}",
                                   "return {'\\256'}",
                                   "return {0x}",
                                   "return {0x1p}",
                                   "return {0x10g}",
                                   "return {[nil] = 1}",
                                   "return {1, [1] = 2}",
                                   "return {a = 1, a = 2}",
                                   "return {[1] = 1, [1.0] = 2}",
                                   "return {1e999}",
                                   "return {3..2}",
                                   "return {,}",
                                   "return {1} --[[",
                                   "return {1}, {2}",
                                   "local t = {1} t[2] = 5 return t",
                                   "local t = {1} return u",
                                   "local end = {1} return end",
                                   "return {'a\nb'}",
                                   "return {1 2}",
                                   "return {{1}",
                                   "return {-'1'}",
                                   "x = 1 return {1}"})
        EXPECT_EQ(ReadSheet(code, lua_), nullptr) << code;
    // A reader that calls itself for each brace without a limit could run out of stack here before
    // it returns null.
    EXPECT_EQ(ReadSheet("return " + std::string(100000, '{'), lua_), nullptr);
}

}  // namespace
}  // namespace Varnis
