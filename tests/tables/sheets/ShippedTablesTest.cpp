/*
 * Loads the design tables of data/ once for the suite and checks rules that their rows must keep:
 * matches that bots can play, story places in order, texts that fit, icons that differ, prices,
 * unkind words and ranks. The suite sets a language manager first and then builds the tables; each
 * test reads them through a const reference, so the order of the tests does not matter. Paths are
 * relative, so the tests must run in the folder that holds data/. Failures inside the loops print
 * the row, key or text concerned.
 */
#include <algorithm>
#include <charconv>
#include <map>
#include <set>
#include <sstream>
#include <tuple>

#include "framework/core/util/Utf16.h"
#include "framework/io/LanguageManager.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/StoryNeeds.h"
#include "tables/sheets/UnkindWordList.h"

using namespace Varnis;

namespace Kavra::Data {
namespace {

// The design tables of data/, tested by the functions that servers and windows call.
class ShippedTables : public testing::Test {
protected:
    static void SetUpTestSuite() {
        const auto languages =
            LanguageManager::LoadLanguages("data/templates/templates_lua/lang", "lang.properties");
        GameDataManager::SetLangManager(languages["zh_cn"]);
        tables_ = std::make_unique<GameDataManager>(nullptr, "data", true);
    }
    static void TearDownTestSuite() {
        GameDataManager::SetLangManager(nullptr);
        tables_ = nullptr;
    }

    // GoogleTest makes a new fixture object for each test, after SetUpTestSuite has run, so
    // tables_ is already filled when this reference is bound.
    const GameDataManager& tables = *tables_;

private:
    inline static std::unique_ptr<GameDataManager> tables_;
};

// The maps that a room with only bots may draw from "id|weight;id|weight".
std::set<std::int32_t> MapsForBots(const GameDataManager& tables, std::int32_t matchMap) {
    std::set<std::int32_t> maps;
    // The added semicolon ends the last entry too, so the loop needs no special case for it.
    const std::string text = tables.GetRandomMaps(matchMap).Str() + ";";
    for (std::size_t from = 0, to; (to = text.find(';', from)) != std::string::npos; from = to + 1) {
        std::int32_t map = 0;
        // Reading stops at the first character that is no digit, so the weight is ignored:
        // "12|5;13|1" gives 12 and then 13. If a piece has no number, map stays 0.
        std::from_chars(text.data() + from, text.data() + to, map);
        if (tables.IsForAI(map)) maps.insert(map);
    }
    return maps;
}

TEST_F(ShippedTables, WhoeverPlaysWithBotsFindsThreeRounds) {
    for (const int level : {1, 2, 3, 30, 999}) {
        // The ratings include neighbours such as 849 and 850 or 1949 and 1950, a negative one and
        // a very high one, so that no rating falls between two rows.
        for (const int rating : {-50, 0, 849, 850, 1949, 1950, 99999}) {
            const auto match = tables.GetMatchRandomByRoleLevelAndELO(level, rating);
            ASSERT_NE(match, nullptr) << level << ' ' << rating;
            ASSERT_EQ(match->MatchMapId->Count(), 3);
            // A map is played only once in a match, so one must be left after any earlier choice.
            std::vector<std::set<std::int32_t>> rounds;
            for (const std::int32_t row : *match->MatchMapId) {
                const std::set<std::int32_t> maps = MapsForBots(tables, row);
                // Counts the earlier rounds that share a map with this one. Each of them can use
                // up at most one map of this round, so more maps than that must be here. If both
                // earlier rounds overlap with the third, it needs three maps; a round without any
                // maps fails even as the first, as 0 is not greater than 0.
                const auto drawn = std::ranges::count_if(rounds, [&](const auto& before) {
                    return std::ranges::any_of(before, [&](std::int32_t map) { return maps.contains(map); });
                });
                EXPECT_GT(std::ssize(maps), drawn) << level << ' ' << rating << ", row " << row;
                rounds.push_back(maps);
            }
        }
    }
}

// The server counts a player's rounds by course, so a course must be unique in a match.
TEST_F(ShippedTables, NoMatchHasACourseTwice) {
    // A set drops duplicates, so courses 3, 5, 3 give a size of 2 against a count of 3. Teams
    // without fixed maps are passed over.
    for (const auto& team : tables.TeamTemplate.Values())
        if (team->FixedMap)
            EXPECT_EQ(std::set<std::int32_t>(team->FixedMap->begin(), team->FixedMap->end()).size(),
                      static_cast<std::size_t>(team->FixedMap->Count()))
                << team->Id;
}

TEST_F(ShippedTables, EachPlaceOfTheStoryNeedsTheOneBeforeAndSaysWhatElse) {
    // The first place must name 0 as the one before it; places 11, 12, 13 must therefore name 0,
    // 11, 12.
    std::int32_t before = 0;
    for (const std::int32_t id : *tables.GetStoryLevel(1)->LevelPoints) {
        SCOPED_TRACE(id);
        const auto place = tables.GetStoryLevelPoint(id);
        EXPECT_EQ((*place->OpenCond)[0], before);
        // Asks for the needs of a beginner at level 1 without points who has cleared just the one
        // given place; 0 stands for none.
        const auto needs = [&](std::int32_t cleared) {
            return NeedsOf(tables, *place,
                           {.IsClear = [=](std::int32_t other) { return other == cleared; },
                            .Level = 1,
                            .MostPoints = 0});
        };
        // A need must have a text exactly while it is not met, so a window can show whatever is
        // not empty.
        for (const StoryNeed& need : needs(0)) {
            const std::string text = need.Text(tables);
            EXPECT_EQ(text.empty(), need.IsMet);
            EXPECT_EQ(text.find("s%"), std::string::npos) << text;
        }
        // Here the place itself is the only one cleared, not the one before it. An earlier win
        // must be enough to enter again, whatever else the place asks for.
        EXPECT_TRUE(std::ranges::all_of(needs(id), &StoryNeed::IsMet)) << "he has won here before";
        before = id;
    }
}

TEST_F(ShippedTables, ANewFigureIsDressed) {
    for (const int sex : {0, 1})
        EXPECT_EQ(tables.GetDefaultAvatar(sex).Count(), 4) << "hair, face, top, trousers";
}

// Shop and wardrobe hold twelve Chinese characters in a line, and the full stop takes one along to the next.
TEST_F(ShippedTables, NoDescriptionLeavesACharacterAlone) {
    // Lengths of 13 and 14 fail. With twelve characters and a full stop, the stop pulls the
    // twelfth down with it; with thirteen and a stop, the thirteenth stands there alone with it.
    // From 15 on, at least two characters go to the next line.
    constexpr std::size_t kLine = 12;
    for (const auto& [id, item] : tables.ItemTemplates) {
        std::istringstream lines(GameDataManager::Lang(item->Des));
        for (std::string line; std::getline(lines, line);) {
            // A Chinese character takes three bytes in UTF-8, so the size of the string would not
            // tell how wide the line is.
            const std::size_t length = LengthUtf16(line);
            EXPECT_TRUE(length <= kLine || length > kLine + 2) << id << ": " << line;
        }
    }
}

// Players choose clothes by their icons.
TEST_F(ShippedTables, NoTwoClothesForOnePlaceShareAnIcon) {
    std::map<std::tuple<int, int, std::string>, std::uint32_t> first;
    for (const auto& [id, row] : tables.AvatarTemplates) {
        // The key includes part and sex, so one icon may serve a hat and a shoe, or both sexes. An
        // existing entry is kept, so the message can name the row that had the icon first.
        const auto [same, isNew] = first.try_emplace({row->Part, row->Sex, row->Icon.Str()}, id);
        EXPECT_TRUE(isNew) << id << " looks like " << same->second;
    }
}

TEST_F(ShippedTables, NoSkillLooksLikeAnythingElse) {
    std::set<std::string> pictures;
    // The results of these inserts are ignored, so items may share icons with each other.
    // Afterwards each skill must add a new one, which makes it differ from all items and from the
    // skills before it.
    for (const auto& [id, item] : tables.ItemTemplates) pictures.insert(item->Icon.Str());
    for (const auto& [id, skill] : tables.SkillTemplates)
        EXPECT_TRUE(pictures.insert(skill->Icon.Str()).second) << id;
}

TEST_F(ShippedTables, ThePiggyBankCostsWhatItsButtonSays) {
    // Without rows the loop below would check nothing and pass.
    ASSERT_GT(tables.PiggyBankTemplate.Count(), 0);
    // The recharge row is found by the id of the piggy bank written as text. The discount counts
    // tenths: a target of 100 with a discount of 8 must cost 80.
    for (const auto& [id, pig] : tables.PiggyBankTemplate)
        EXPECT_EQ(tables.GetRecharge(std::to_string(id))->Value, pig->Target * pig->Discount / 10) << id;
}

TEST_F(ShippedTables, UnkindWordsAreKnownAndHarmlessOnesPass) {
    const UnkindWords words = LoadUnkindWords("data/templates/templates_lua/lang");
    // These vary the spelling: capitals, a plural, spaces between letters, words joined together,
    // full-width letters and Latin mixed with Chinese.
    for (const char* const typed : {"Idiot", "you IDIOTS!", "b i t c h", "FuckYou", "What an asshole",
                                    "你这个白痴", "懂个鸡巴", "ｍｏｒｏｎ", "傻B"})
        EXPECT_TRUE(words.Contains(typed)) << typed;
    // These hold the letters of an unkind word inside a longer word or across the border of two,
    // as in "grass holes", and must not be found.
    for (const char* const typed :
         {"Scunthorpe",   "first-class", "assassin",    "Dickens",  "cocktail",     "He sniggers",
          "Jack assists", "title",       "Sussex",      "spice",    "raccoon",      "grass holes",
          "我妈妈的生日", "体操",        "我操作",      "服装逼真", "第二逼近终点", "摔了个狗吃屎",
          "小鸡巴士",     "狗屎运",      "我妈逼我练琴"})
        EXPECT_FALSE(words.Contains(typed)) << typed;
}

// Players can draw and pick what the game writes, and say it again.
TEST_F(ShippedTables, TheGameItselfIsKind) {
    const UnkindWords words = LoadUnkindWords("data/templates/templates_lua/lang");
    for (const std::string language : {"en", "zh_cn"}) {
        const auto texts = Properties::LoadFromResource("data/templates/templates_lua/lang/" + language +
                                                        "/lang.properties");
        // Mask gives back a text without unkind words unchanged, so any difference means that a
        // text of the game would be starred out in chat.
        for (const auto& [key, text] : *texts) EXPECT_EQ(words.Mask(text), text.View()) << key.View();
    }
}

TEST_F(ShippedTables, RanksFollowWithoutAGap) {
    // Each rank must begin with the score at which the one before ends, and the first with 0: 0 to
    // 100 must be followed by 100, not 101. The table must therefore list its ranks in ascending
    // order.
    std::int32_t score = 0;
    for (const auto& [id, rank] : tables.SegmentTemplate) {
        EXPECT_EQ(rank->MinScore, score) << id;
        score = rank->MaxScore;
    }
}

}  // namespace
}  // namespace Kavra::Data
