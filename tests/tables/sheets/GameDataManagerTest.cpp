/*
 * Loads the game's tables from small sheets written into a temporary folder and checks the lookups
 * built from them: clothes, levels, tasks, prizes, guides, names and texts. A test writes its
 * sheets first and then calls Load, since the manager reads them while it is constructed. Other
 * tests cover broken sheets, the search for the data folder, and loading the real data both from
 * disk and from an archive. The language manager and the archive's file system are set through
 * static calls, so they outlast a single manager and have to be taken away again.
 */
#include <filesystem>
#include <map>
#include <set>

#include "framework/archive/MPQResourceLoader.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Random.h"
#include "tables/sheets/GameDataManager.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/tables/sheets/TableFolder.h"

using namespace Varnis;

namespace Kavra::Data {
namespace {

using Rows::AvatarPart;

class GameDataManagerTest : public testing::Test {
protected:
    // The language is static, so without this reset the texts of one test would still be there in
    // the next, which may expect that none are set.
    ~GameDataManagerTest() override { GameDataManager::SetLangManager(nullptr); }

    // The braces build the manager directly in the caller's variable, without a move. That is why
    // Instance can be compared with the address of that variable.
    GameDataManager Load() const { return {nullptr, folder_.Root(), true}; }

    static void SetTexts(std::string_view texts) {
        auto language = MakeRef<LanguageManager>();
        language->InitWithText(texts);
        GameDataManager::SetLangManager(language);
    }

    // The keys of all rows, sheet by sheet.
    static std::string KeysOf(const GameDataManager& tables) {
        // The text follows the order of the rows, so comparing two such texts finds a row in
        // another place as well as a missing one. Sheets without keys are walked as lists and give
        // the Id of each row.
        std::string text;
        ForEachSheet(tables, [&]<class Rows>(std::string_view, std::string_view sheet, const Rows& rows) {
            if constexpr (requires { rows.Keys(); })
                for (const auto& key : rows.Keys()) text += Format("{0} {1}\n", sheet, key);
            else
                for (const auto& row : rows) text += Format("{0} {1}\n", sheet, row->Id);
        });
        return text;
    }

    TableFolder folder_;
};

// The rows are deliberately out of order and partly contradictory, to show what is sorted, what
// keeps the order of the sheet and what is left out.
TEST_F(GameDataManagerTest, WorksOutWhatFollowsFromTheSheets) {
    folder_.Write("Avatar_new.xlsx/Avatar", "'Id', 'Part', 'Sex', 'Use'", R"(
        [110001] = {110001, 0, 1, 1}, [100001] = {100001, 0, 0, 1}, [102001] = {102001, 0, 2, 0})");
    folder_.Write("Club.xlsx/Club", "'Id', 'activepoint'", "{4, 70}, {2, 200}, {1, 100}, {3, 0}");
    folder_.Write("Activity.xlsx/ActivityTaskOpen", "'Id', 'ActivityId', 'Progess', 'OpenType', 'Tasks'", R"(
        {1, 101, 1, 2, {5, 8}}, {2, 101, 2, 2, {8, 5}}, {3, 101, 3, 2, {1, 2, 3}}, {4, 101, 4, 1, {1, 2, 3}},
        {5, 102, 1, 1})");
    folder_.Write("Task.xlsx/Task", "'Id', 'FrontTask', 'Type'",
                  "[3] = {3, 1, 1}, [1] = {1, 99, 1}, [2] = {2, 1, 1}");
    folder_.Write("Task.xlsx/ActivityTask", "'Id', 'FrontTask', 'Type'", "[2] = {2, 3, 5}, [4] = {4, 1, 5}");
    folder_.Write("PrixGame.xlsx/PrixGame", "'Id', 'Settle'", "[2002] = {2002, {2, 3}}");
    folder_.Write("Item.xlsx/Item", "'Id', 'Type'", "[9] = {9, 401}, [3] = {3, 101}, [5] = {5, 401}");
    const GameDataManager tables = Load();

    EXPECT_EQ(tables.AvatarGenderTemplates.first.Count(), 2) << "the girls' one, and what fits everybody";
    EXPECT_TRUE(tables.GetAvatarsByGender(Info::QuenRoleInfo_Gender::Male).ContainsKey(102001));
    // Only the two rows with Use 1 are offered for a new character. They are sorted by Id, so
    // 100001 comes first although the sheet has it second.
    EXPECT_EQ(tables.CreateCharacterTemplates.size(), 2u);
    EXPECT_EQ(tables.CreateCharacterTemplates.begin()->first, 100001u);

    EXPECT_EQ(tables.GetClubByLevel(2)->activepoint, 200);
    // Level 3 needs 0 points and so ends the ladder, which leaves out level 4 with its 70.
    EXPECT_EQ(tables.LevelToScoreDic.Count(), 3) << "a level that needs nothing is the last one";
    // The points of the levels add up: leaving level 1 takes 100, leaving level 2 takes 200 more.
    // So 299 is still level 2, 300 is level 3, and nothing leads beyond that.
    const std::pair<std::uint32_t, int> clubs[] = {{0, 1}, {99, 1}, {100, 2}, {299, 2}, {300, 3}, {9999, 3}};
    for (const auto& [score, level] : clubs) EXPECT_EQ(tables.GetLevelByScore(score), level) << score;

    const auto tasksOf = [&](int day) {
        const auto list = tables.GetActivityTaskOpen(101, day)->TaskList;
        return std::vector<int>(list->begin(), list->end());
    };
    // With OpenType 2 a pair gives the first and last task, so {5, 8} becomes 5, 6, 7, 8. A pair
    // that runs backwards, or a list that is no pair, gives an empty list. OpenType 1 takes the
    // tasks as they stand.
    EXPECT_EQ(tasksOf(1), (std::vector{5, 6, 7, 8}));
    EXPECT_EQ(tasksOf(2), std::vector<int>());
    EXPECT_EQ(tasksOf(3), std::vector<int>());
    EXPECT_EQ(tasksOf(4), (std::vector{1, 2, 3}));
    // A row without tasks has a null list, while a day without a row gives a null row; callers
    // have to tell the two apart.
    EXPECT_EQ(tables.GetActivityTaskOpen(102, 1)->TaskList, nullptr);
    EXPECT_EQ(tables.GetActivityTaskOpen(102, 2), nullptr);

    EXPECT_EQ(tables.TryGetQuenTask(2)->Type, 5) << "the activity's task takes its place";
    // AfterTask is the reverse of FrontTask and is built after the two sheets are merged. Task 2
    // of the first sheet named 1 as its front task, but its replacement names 3, so 2 appears
    // under 3 only. The front task 99 of row 1 does not exist and is passed over.
    EXPECT_EQ(tables.TryGetQuenTask(1)->AfterTask->ToArray(), (std::vector{3, 4}));
    EXPECT_EQ(tables.TryGetQuenTask(3)->AfterTask->ToArray(), std::vector{2});

    // The key is the Id times ten plus the kind of settlement, so 2002 with 3 gives 20023.
    // Settlement 2 adds no entry, which is why the count is 1.
    ASSERT_EQ(tables.PrixGameToRank.Count(), 1);
    EXPECT_EQ(tables.PrixGameToRank.Get(20023), Info::RankingType::PrixInKindGameWeek);
    // This list keeps the order of the sheet, 9 before 5. A type without items gives null instead
    // of an empty list.
    EXPECT_EQ(tables.GetItemDetailByType(ItemDetailTypeEnum::Item)->ToArray(), (std::vector{9, 5}));
    EXPECT_EQ(tables.GetItemDetailByType(ItemDetailTypeEnum::Head), nullptr);
}

TEST_F(GameDataManagerTest, BadDataEndsTheStartWithAReason) {
    // An untouched folder loads without an error, so in the cases below the one sheet that is
    // written over is the cause of the failure.
    const GameDataManager before = Load();
    struct Case {
        std::string sheet, columns, rows;
        std::vector<std::string> named;
    };
    // In turn: a FieldId used twice, a required field that is absent, a list entry that is no
    // number, a UIName used twice, text in a number column, and an Id used twice. Each message has
    // to lead to the file and, where there is one, to the row or value.
    const Case cases[] = {
        {"Common.xlsx/Common",
         "'Id', 'FieldId'",
         "[1] = {1, 'a'}, [7] = {7, 'a'}",
         {"Common.xlsx", "row 7", "a"}},
        {"Common.xlsx/Common", "'Id', 'FieldId'", "", {"Common.xlsx", "defaulthair"}},
        {"Common.xlsx/Common",
         "'Id', 'FieldId', 'Value2'",
         "[8] = {8, 'defaulthair', '1;x'}",
         {"Common.xlsx", "row 8", "\"x\""}},
        {"AudioConfig.xlsx/AudioConfig",
         "'Id', 'UIName'",
         "[1] = {1, 'HUD'}, [2] = {2, ''}, [3] = {3, 'HUD'}",
         {"AudioConfig.xlsx", "row 3", "HUD"}},
        {"Item.xlsx/Item",
         "'Id', 'Quality'",
         "[1001] = {1001, 'blue'}",
         {"Item.xlsx/Item.lua", "1001", "Quality"}},
        {"Item.xlsx/Item", "'Id'", "{5}, {5}", {"Item.xlsx", "Item", "5"}},
    };
    for (const Case& test : cases) {
        TableFolder folder;
        folder.Write(test.sheet, test.columns, test.rows);
        const std::string error = ErrorOf([&] { GameDataManager(nullptr, folder.Root(), true); });
        for (const std::string& name : test.named)
            EXPECT_NE(error.find(name), std::string::npos) << name << " in: " << error;
    }
    EXPECT_NE(ErrorOf([] { GameDataManager(nullptr, "/nowhere", true); }).find("Common.lua"),
              std::string::npos);
    // A manager whose constructor throws must not take the place of the one that is already in
    // use.
    EXPECT_EQ(&GameDataManager::Instance(), &before);
}

TEST_F(GameDataManagerTest, ArchivesGiveTheSameRowsInTheSameOrder) {
    std::vector<MPQ::File> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator("data/templates")) {
        if (!file.is_regular_file()) continue;
        const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(file.path().string());
        files.push_back({"/" + file.path().string(), {bytes.begin(), bytes.end()}});
    }
    const TempFolder archive;
    archive.Write("a.mpq", MPQ::Pack(files));
    const auto system = MakeRef<MPQ::MPQFileSystem>();
    system->LoadMPQ((archive / "a.mpq").string());
    IO::DefaultResourceLoader::SetMPQ(system);
    const std::string keys = KeysOf(GameDataManager(nullptr, "data", true));
    // Without this check two loads that both found nothing would count as equal.
    EXPECT_GT(keys.size(), 1000u);
    EXPECT_EQ(KeysOf(GameDataManager(nullptr, "mpq:///data", true)), keys);
    IO::DefaultResourceLoader::SetMPQ(nullptr);
}

// The sheets leave one usable piece for each part, so the random outfit is known beforehand. Hair
// 100002 and head 111001 are on the default lists but have Use 0, so they are not drawn.
TEST_F(GameDataManagerTest, DressesPeople) {
    folder_.Write("Common.xlsx/Common", "'Id', 'FieldId', 'Value2'", R"(
        [1] = {1, "defaulthair", "100002;100001"}, [2] = {2, "defaultface", "101001;111001"},
        [3] = {3, "DefaultBoySkin", "111001"}, [4] = {4, "DefaultGirlSkin", "100002;101001"})");
    folder_.Write("Avatar_new.xlsx/Avatar", "'Id', 'Part', 'Sex', 'Use', 'FukuPoint'", R"(
        [100000] = {100000, 6, 2, 0, 0}, [100123] = {100123, 6, 1, 0, 300},
        [100001] = {100001, 0, 0, 1, 10}, [100002] = {100002, 0, 0, 0, 5}, [101001] = {101001, 1, 0, 1, 20},
        [111001] = {111001, 1, 1, 0, 20}, [104001] = {104001, 4, 2, 1, 1}, [105001] = {105001, 5, 2, 1, 1})");
    folder_.Write("AvatarShow.xlsx/AvatarShow", "'Id', 'UITypeList'", "[100123] = {100123, 'HUD;Shop'}");
    const GameDataManager tables = Load();

    const Ref<IMatchTables::AvatarMap> drawn = tables.GetRandomAvatar();
    const IMatchTables::AvatarMap expected = {{AvatarPart::Skeleton, 100000u},
                                              {AvatarPart::Hair, 100001u},
                                              {AvatarPart::Head, 101001u},
                                              {AvatarPart::Body, 104001u},
                                              {AvatarPart::Lower, 105001u}};
    for (const auto& [part, id] : expected) EXPECT_EQ(drawn->Get(part), id);
    EXPECT_EQ(drawn->Count(), 5);

    // The pieces add up to 10 + 20 + 1 + 1, and the plain skeleton 100000 adds 0. A costume such
    // as 100123 counts alone with its 300 and the hair below it adds nothing. An unknown id adds
    // 0.
    EXPECT_EQ(tables.GetAvatarValue(*drawn), 32);
    EXPECT_EQ(tables.GetAvatarValue({{AvatarPart::Hair, 100001u}, {AvatarPart::Skeleton, 100123u}}), 300);
    EXPECT_EQ(tables.GetAvatarValue({{AvatarPart::Hair, 100001u}, {AvatarPart::Head, 7u}}), 10);
    // The plain skeleton fits both sexes, so the head decides; a costume decides by its own Sex.
    // Without a skeleton there is no answer and the call throws.
    EXPECT_EQ(tables.GetAvatarSex({{AvatarPart::Skeleton, 100000u}, {AvatarPart::Head, 111001u}}), 1);
    EXPECT_EQ(tables.GetAvatarSex({{AvatarPart::Skeleton, 100123u}}), 1);
    EXPECT_ANY_THROW(tables.GetAvatarSex({{AvatarPart::Head, 111001u}}));
    // The result follows the digit of the ten thousands: 0, 1 and 0 in these three ids. A larger
    // id alone does not mean 1.
    EXPECT_EQ(GameDataManager::GetGenderByID(100000), 0);
    EXPECT_EQ(GameDataManager::GetGenderByID(112345), 1);
    EXPECT_EQ(GameDataManager::GetGenderByID(205678), 0);

    // A gender of -1 means that both are wanted.
    EXPECT_EQ(tables.GetAvatarByPart(AvatarPart::Head, -1).Count(), 2);
    EXPECT_EQ(tables.GetAvatarByPart(AvatarPart::Head, 1).Count(), 1);
    EXPECT_EQ((*tables.GetCreateCharacterAvatarByPart(AvatarPart::Hair, 0).begin()).key, 100001u);
    EXPECT_EQ(tables.GetDefaultAvatar(0).Count(), 2) << "one piece for each part";
    // The default skin is taken from its list as it stands, so 100002 is given here although its
    // Use is 0. The boys' list names no hair, hence the null below.
    EXPECT_EQ(tables.GetDefaultAvatarByPart(AvatarPart::Hair, 0)->Id, 100002u);
    EXPECT_EQ(tables.GetDefaultAvatarByPart(AvatarPart::Hair, 1), nullptr);
    EXPECT_TRUE(tables.IsAvatarShow(100123, "Shop"));
    // The list is split at the semicolons and compared by whole names, so a part of a name does
    // not match.
    EXPECT_FALSE(tables.IsAvatarShow(100123, "Sho"));
    EXPECT_FALSE(tables.IsAvatarShow(100000, "Shop"));
}

// Costumes that have to be earned must never be drawn.
TEST_F(GameDataManagerTest, ChanceDressesSomeInWholeCostumes) {
    folder_.Write("Avatar_new.xlsx/Avatar", "'Id', 'Part', 'Sex', 'Use'", R"(
        [100000] = {100000, 6, 2, 0}, [106001] = {106001, 6, 0, 1}, [106010] = {106010, 6, 0, 0},
        [100001] = {100001, 0, 0, 1}, [101001] = {101001, 1, 0, 1}, [104001] = {104001, 4, 2, 1},
        [105001] = {105001, 5, 2, 1})");
    // The sheet is written anew for each percentage, and a new manager has to be loaded to see it.
    for (const int percent : {0, 30, 100}) {
        folder_.Write("Common.xlsx/Common", "'Id', 'FieldId', 'Value1', 'Value2'",
                      R"([1] = {1, "defaulthair", 0, "100001"}, [2] = {2, "defaultface", 0, "101001"},
            [3] = {3, "DefaultBoySkin", 0, "101001"}, [4] = {4, "DefaultGirlSkin", 0, "101001"},
            [5] = {5, "CostumePercent", )" +
                          std::to_string(percent) + "}");
        const GameDataManager tables = Load();
        std::map<std::uint32_t, int> worn;
        Random random(1);
        for (int i = 0; i < 1000; ++i) ++worn[(*tables.GetRandomAvatar(random))[AvatarPart::Skeleton]];
        // Of 1000 draws 10 times the percentage should be costumes. At 30 percent the usual spread
        // is about 15, so 50 leaves ample room.
        EXPECT_NEAR(worn[106001], 10 * percent, 50);
        // Costume 106010 has Use 0. If it were ever drawn, these two counts would no longer add up
        // to 1000.
        EXPECT_EQ(worn[106001] + worn[GameDataManager::DefaultSkeleton], 1000);
    }
}

TEST_F(GameDataManagerTest, FindsRanksAndLevels) {
    folder_.Write("Segment.xlsx/Segment", "'Id', 'MinScore', 'MaxScore', 'Lv', 'BigLv'",
                  "{1, 0, 100, 1, 1}, {2, 100, 300, 2, 1}, {3, 300, 1000, 2, 1}");
    folder_.Write("Level.xlsx/Level", "'Id', 'Exp'", "{1, 100}, {2, 200}, {3, 300}");
    const GameDataManager tables = Load();
    // MinScore belongs to a segment and MaxScore does not, so 100 is already segment 2. Scores
    // outside all segments, 1000 and -5, get the last one, and so does an unknown Lv.
    const std::pair<int, int> scores[] = {{0, 1}, {99, 1}, {100, 2}, {300, 3}, {1000, 3}, {-5, 3}};
    for (const auto& [score, segment] : scores) EXPECT_EQ(tables.GetSegment(score)->Id, segment) << score;
    EXPECT_EQ(tables.GetSegmentByLv(7)->Id, 3);
    EXPECT_EQ(tables.GetMaxInBigLevelSeg(1)->Id, 2) << "the first of two equal ones";
    EXPECT_EQ(tables.GetMinInBigLevelSeg(1)->Id, 1);
    EXPECT_EQ(tables.GetMinInBigLevelSeg(2), nullptr);

    struct {
        std::int64_t exp;
        GameDataManager::LevelProgress progress;
    } const levels[] = {{50, {1, 50, 100}},
                        {100, {2, 0, 200}},
                        {350, {3, 50, 300}},
                        {1000, {3, 700, 300}},
                        {-1, {1, -1, 100}}};
    for (const auto& [exp, progress] : levels) EXPECT_EQ(tables.GetLevelAndExpByExp(exp), progress) << exp;
    const std::pair<int, int> sums[] = {{-7, 1}, {50, 1}, {150, 2}, {300, 3}};
    for (const auto& [exp, level] : sums) EXPECT_EQ(tables.GetLevelByExp(exp), level) << exp;
}

TEST_F(GameDataManagerTest, FindsRewardsOfAGrandPrix) {
    folder_.Write("PrixGame.xlsx/PrixGame", "'Id', 'PrixStartTime'",
                  "[1] = {1, '0'}, [2] = {2, '99999999999'}, [3] = {3, 'soon'}, [4] = {4}");
    folder_.Write("PrixGame.xlsx/PrixReward", "'Id', 'GameId', 'Rank1', 'Rank2', 'KeyCode'",
                  "[1] = {1, 7, 1, 1, 'gold'}, [2] = {2, 7, 1, 3, 'toy'}, [3] = {3, 8, 1, 9, 'hat'}");
    GameDataManager tables = Load();
    // Both ends of a range of ranks count: rank 1 lies in 1 to 1 and in 1 to 3, rank 3 only in the
    // latter.
    EXPECT_EQ(tables.GetPrixRewards(7, 1).Count(), 2);
    EXPECT_EQ(tables.GetPrixRewards(7, 3)[0]->Id, 2);
    EXPECT_EQ(tables.GetPrixRewards(9, 1).Count(), 0);
    EXPECT_EQ(tables.GetPrixGameCodeByGameId(7), "gold");
    EXPECT_EQ(tables.GetPrixGameCodeByGameId(9), "");
    // Only game 1 has started. The others have a start in the far future, a text that is no
    // number, no start at all, or no row, and none of these may throw.
    for (int id = 1; id <= 5; ++id) EXPECT_EQ(tables.IsPrixGameStart(id), id == 1) << id;

    auto changed = MakeRef<Rows::PrixReward>();
    changed->Id = 1;
    changed->GameId = 9;
    changed->Rank1 = changed->Rank2 = 1;
    changed->KeyCode = "cup";
    // Row 1 moves from game 7 to game 9. The first reward of game 7 is then row 2, so the code has
    // to change from gold to toy.
    tables.RefreshReswardsTemplate({{1, changed}, {99, changed}});
    EXPECT_EQ(tables.GetPrixGameCodeByGameId(7), "toy");
    EXPECT_EQ(tables.GetPrixGameCodeByGameId(9), "cup");
}

TEST_F(GameDataManagerTest, LeadsThroughAGuide) {
    folder_.Write("Guide.xlsx/Guide", "'Id', 'Blocks'", "[1] = {1, {2, 3, 4, 5}}");
    folder_.Write("Guide.xlsx/GuideBlock", "'Id', 'Steps'",
                  "[3] = {3, {11, 12, 13}}, [4] = {4, {41, 42}}, [5] = {5, {}}");
    const GameDataManager tables = Load();
    using Place = GameDataManager::GuidePlace;
    // The arguments are step, block and guide. Inside a block the next step follows; after the
    // last step comes the first step of the next block in the guide, so 13 leads to 41.
    EXPECT_EQ(tables.GetNext(12, 3, 1), (Place{13, 3, 1}));
    EXPECT_EQ(tables.GetNext(13, 3, 1), (Place{41, 4, 1}));
    EXPECT_EQ(tables.GetNext(42, 4, 1), Place()) << "the next block has no steps";
    EXPECT_EQ(tables.GetNext(1, 5, 1), Place()) << "there is no next block";
    EXPECT_EQ(tables.GetNext(13, 3, 9), Place());
    EXPECT_EQ(tables.GetFirstStepId(4), 41);
    EXPECT_EQ(tables.GetFirstStepId(5), 0);
    EXPECT_EQ(tables.GetFirstStepId(9), 0);
}

TEST(DataRoot, IsFoundFromAnyFolderBelow) {
    const TempFolder folder;
    folder.Write("data/GameEditor/a.txt", "");
    folder.Write("game/tools/data/GameEditor/a.txt", "");  // without tables
    const std::string inside = folder.Path().string();
    // Without tables neither data folder counts, and the search goes on above the temporary
    // folder. What it finds there depends on the machine, so the test only asks that it lies
    // outside.
    EXPECT_FALSE(GameDataManager::FindRootDir((folder / "game/tools").string()).View().starts_with(inside));
    folder.Write("data/templates/templates_lua/a.txt", "");
    // The nearer folder, game/tools/data, still has no tables and is passed over for the one
    // further up. A start that does not exist gives null, although a folder above it would do.
    EXPECT_EQ(GameDataManager::FindRootDir((folder / "game/tools").string()), (folder / "data").string());
    EXPECT_TRUE(GameDataManager::FindRootDir((folder / "nowhere").string()).IsNull());
}

TEST_F(GameDataManagerTest, SpeaksThePlayersLanguage) {
    EXPECT_EQ(GameDataManager::Lang(""), "");
    // This has to come before SetTexts: with no language set a key throws, whereas later an
    // unknown key is given back as it is.
    EXPECT_ANY_THROW(GameDataManager::Lang("hat"));
    SetTexts("hat = A hat\\nfor you\nname_1 = Zip");
    EXPECT_EQ(GameDataManager::Lang("hat"), "A hat\nfor you");
    EXPECT_EQ(GameDataManager::Lang("shoe"), "shoe");

    folder_.Write("Name.xlsx/Name", "'Id', 'FirstName'", "{2, 'name_2'}, {1, 'name_1'}");
    folder_.Write("Name.xlsx/Boy", "'Id', 'Name'", "{1, 'a'}, {2, 'b'}, {3, 'c'}");
    folder_.Write("Location.xlsx/City", "'id', 'province', 'city'",
                  "{2, 'x', 'c2'}, {3, 'y', 'c3'}, {1, 'x', 'c1'}");
    GameDataManager tables = Load();
    // The last one is meant by Id, not by place in the sheet: row 2 is written first, yet only
    // name_1 can be drawn.
    EXPECT_EQ(tables.RandomFirstName(), "Zip") << "the last name is never drawn";
    std::set<Text> names;
    // With two names to choose from, 100 draws practically never miss one of them.
    for (int i = 0; i < 100; ++i) names.insert(tables.ServerRandomNameBySex(1));
    EXPECT_EQ(names, (std::set<Text>{"a", "b"}));
    EXPECT_ANY_THROW(tables.ServerRandomNameBySex(0));

    tables.LoadClientTables();
    // Cities are grouped by province and sorted by id within it, so c1 comes first although it is
    // written last.
    EXPECT_EQ(tables.LocationSetTemplate.Get("x").begin()->second->city, "c1");
}

}  // namespace
}  // namespace Kavra::Data
