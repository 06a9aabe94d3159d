/*
 * Reads the design tables from Lua files into typed sheets and derives lookup tables from them.
 * Load registers listeners that read the sheets of a workbook, then listeners that run the Index
 * methods, and has the data center load everything; client tables follow separately through
 * LoadClientTables. The Index methods take the sheets as input, and IndexAvatars also needs what
 * IndexSettings has built. Bad rows raise an Exception that names sheet and row. Changes from the
 * server are put into the sheets later, and the reward indexes are then built again.
 */
#include "tables/sheets/GameDataManager.h"

#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "framework/io/files/CFiles.h"
#include "tables/sheets/ReadSheet.h"

using namespace Varnis;

namespace Kavra::Data {

using Rows::AvatarPart;
using XLSLoader = TemplateLoader::XLSLoader;

namespace {

Ref<LanguageManager>& Texts() {
    // Allocated once and never deleted, so the texts can still be reached while other static
    // objects are being destroyed at exit.
    static auto& texts = *new Ref<LanguageManager>();
    return texts;
}

template <class Key>
[[noreturn]] void ThrowAtRow(std::string_view sheet, const Key& row, const std::string& reason) {
    // The reason is appended rather than passed through Format again, so braces in a quoted cell
    // can't be taken for placeholders.
    throw Exception(Format("{0}.lua, row {1} : ", sheet, row) + reason);
}

// The list for this key, a new one if there is none yet.
template <class Key, class T>
ArrayList<T>& ListFor(HashMap<Key, ArrayList<T>>& lists, const Key& key) {
    // Callers use the returned reference at once, before another key is added to the map.
    if (ArrayList<T>* const list = lists.Find(key)) return *list;
    lists.Add(key, {});
    return *lists.Find(key);
}

}  // namespace

GameDataManager::GameDataManager(Ref<const IO::IExternalizableFactory> codec, std::string data_root,
                                 bool client)
    : data_path_(std::move(data_root)),
      codec_(std::move(codec)),
      is_client_(client),
      log_(std::string("GameDataManager")) {
    // All members exist by now, latest_ included. If Load throws, they are destroyed again, though
    // the destructor of the manager itself does not run.
    Load();
}

const GameDataManager& GameDataManager::Instance() {
    const GameDataManager* const instance = Latest<const GameDataManager>::Get();
    if (instance == nullptr) throw InvalidOperationException("There is no GameDataManager yet.");
    return *instance;
}

Text GameDataManager::FindRootDir(std::string_view root) {
    const auto found = IO::CFiles::FindParent(root, [](const IO::CFiles::Path& folder) {
        // The root of the file system does not count.
        const std::string data = (folder / "data").string();
        return folder.has_relative_path() && IsRootDir(data) ? std::optional(data) : std::nullopt;
    });
    return found ? Text(*found) : Text();
}

bool GameDataManager::IsRootDir(std::string_view dir) {
    const IO::CFiles::Path root(dir);
    // With an error code, a folder that is missing or can't be read counts as false instead of
    // raising an exception.
    std::error_code error;
    return std::filesystem::is_directory(root / "GameEditor", error) &&
           std::filesystem::is_directory(root / "templates/templates_lua", error);
}

const Ref<LanguageManager>& GameDataManager::LangManager() {
    return Texts();
}

void GameDataManager::SetLangManager(Ref<LanguageManager> texts) {
    Texts() = std::move(texts);
}

std::string GameDataManager::Lang(std::string_view key) {
    // An empty key returns before the texts are touched. Any other key needs SetLangManager to
    // have been called.
    if (key.empty()) return {};
    return CUtils::ReplaceAll(Texts()->GetString(key), "\\n", "\n");
}

// ---- Loading

void GameDataManager::Load() {
    log_.Info("----------- data root: " + data_path_);
    // The adapter has to be set first, because the loader on the next line is made from it.
    ILuaAdapter::SetDefaultAdapter(MakeRef<LumoraLuaAdapter>());
    TemplateLoader::SetInstance(MakeRef<LuaTemplateLoader>(*ILuaAdapter::DefaultAdapter()));
    dataCenter_ = std::make_shared<TemplateDataCenter>(data_path_ + "/templates/templates_lua");
    log_.Info("------------------------ load all lua template ------------------------");

    // The listeners keep `this` and references to its sheets, so the data center must not reload
    // once the manager is gone.
    ForEachSheet(*this, [this](std::string_view workbook, std::string_view sheet, auto& rows) {
        dataCenter_->ListenLoader(workbook,
                                  [=, &rows](const XLSLoader& file) { ReadSheet(file, sheet, rows); });
    });
    // These are registered after the readers above, since an index needs the rows of its workbook
    // to be in place.
    const auto then = [this](std::string_view workbook, void (GameDataManager::*index)()) {
        dataCenter_->ListenLoader(workbook, [=, this](const XLSLoader&) { (this->*index)(); });
    };
    // IndexAvatars looks up its settings in CommonTemplates, so this index has to be there before
    // that of Avatar_new.xlsx.
    then("Common.xlsx", &GameDataManager::IndexSettings);
    then("Alert.xlsx", &GameDataManager::IndexAlerts);
    then("Item.xlsx", &GameDataManager::IndexItems);
    then("Activity.xlsx", &GameDataManager::IndexActivities);
    then("Avatar_new.xlsx", &GameDataManager::IndexAvatars);
    then("Store.xlsx", &GameDataManager::IndexShelves);
    then("RaceChat.xlsx", &GameDataManager::IndexRaceChat);
    then("Club.xlsx", &GameDataManager::IndexClubs);
    then("Task.xlsx", &GameDataManager::IndexTasks);
    then("Function.xlsx", &GameDataManager::IndexFunctions);
    then("AudioConfig.xlsx", &GameDataManager::IndexSounds);
    then("PrixGame.xlsx", &GameDataManager::IndexPrixGames);
    dataCenter_->ReloadAll();
    log_.Info("--------------------------------------------------------------------------");
}

void GameDataManager::LoadClientTables() {
    if (!is_client_) return;
    ForEachClientSheet(*this, [this](std::string_view workbook, std::string_view sheet, auto& rows) {
        // Reads the file directly and registers no listener, which is why IndexCities is called by
        // hand below.
        ReadSheet(XLSLoader(Format("{0}/{1}", dataCenter_->DataRoot(), workbook)), sheet, rows);
    });
    IndexCities();
    // Cache and loader are given up last, as the sheets above are still read through them.
    ILuaAdapter::DefaultAdapter()->ClearFileCache();
    TemplateLoader::Instance()->Dispose();
}

// ---- What follows from the sheets. A reload begins anew.

void GameDataManager::IndexSettings() {
    // Without this, a reload would find every FieldId already taken and report it as a duplicate.
    CommonTemplates.Clear();
    for (const auto& [id, row] : Settings)
        if (!CommonTemplates.TryAdd(row->FieldId, row))
            ThrowAtRow("Common.xlsx/Common", id, Format("the FieldId {0} comes twice", row->FieldId));
}

void GameDataManager::IndexAlerts() {
    AlertConstants.Clear();
    for (const auto& [id, row] : AlertsTemplate) AlertConstants.Add(id, row->Content);
}

void GameDataManager::IndexItems() {
    itemDetailTypeTemplates_.Clear();
    for (const auto& [id, row] : ItemTemplates) ListFor(itemDetailTypeTemplates_, row->Type).Add(row->Id);
}

void GameDataManager::IndexActivities() {
    ActivityTaskOpenTemplate.Clear();
    for (const Ref<Rows::QuenActivityTaskOpen>& row : ActivityDays.Values()) {
        if (!ActivityTaskOpenTemplate.ContainsKey(row->ActivityId))
            ActivityTaskOpenTemplate.Add(row->ActivityId, {});
        // Put replaces, so of two rows with the same activity and Progess the later one stays.
        ActivityTaskOpenTemplate.Find(row->ActivityId)->Put(row->Progess, row);

        if (row->Tasks == nullptr || row->Tasks->Count() == 0) continue;
        const Array<std::int32_t>& tasks = *row->Tasks;
        row->TaskList = MakeRef<ArrayList<std::int32_t>>();
        // OpenType 1 lists the tasks one by one. Otherwise two numbers are the ends of a range,
        // both included: 101 and 104 give 101, 102, 103, 104. Any other count leaves the list
        // empty, as does a range whose first number is the larger.
        if (row->OpenType == 1) {
            row->TaskList->AddRange(tasks);
        } else if (tasks.Count() == 2) {
            // The counter has 64 bits so that a range up to the largest 32-bit number still ends
            // instead of overflowing.
            for (std::int64_t task = tasks[0]; task <= tasks[1]; ++task)
                row->TaskList->Add(static_cast<std::int32_t>(task));
        }
    }
}

std::vector<std::uint32_t> GameDataManager::AvatarsIn(std::string_view setting) const {
    const Ref<Rows::Common> row = GetCommon(setting);
    if (row == nullptr)
        throw Exception(Format("Common.xlsx/Common.lua : no row has the FieldId {0}", setting));
    std::vector<std::uint32_t> ids;
    for (const std::string_view part : CUtils::Split(row->Value2, ';')) {
        std::uint32_t id = 0;
        // A part that is no number stops the load, whereas IndexAvatars silently drops a number
        // that has no row.
        if (!TryParseNumber(part, id))
            ThrowAtRow("Common.xlsx/Common", row->Id, Format("\"{0}\" is no id", part));
        ids.push_back(id);
    }
    return ids;
}

void GameDataManager::IndexAvatars() {
    CreateCharacterTemplates.clear();
    // An id named by several settings is entered once, since emplace keeps the existing entry. The
    // map sorts by id, so the order within the settings is lost.
    for (const std::string_view setting : {"defaulthair", "defaultface", "DefaultBoySkin", "DefaultGirlSkin"})
        for (const std::uint32_t id : AvatarsIn(setting))
            if (const auto row = GetAvatarTemplate(id)) CreateCharacterTemplates.emplace(id, row);

    AvatarGenderTemplates = {};
    avatarPartToTidMap_.Clear();
    for (const auto& [id, row] : AvatarTemplates) {
        // The two tests exclude rather than select: 0 goes to the first sheet, 1 to the second,
        // and any other value, such as 2, to both.
        if (row->Sex != 1) AvatarGenderTemplates.first.Add(id, row);
        if (row->Sex != 0) AvatarGenderTemplates.second.Add(id, row);
        if (row->Use == 1) ListFor(avatarPartToTidMap_, static_cast<AvatarPart>(row->Part)).Add(row->Id);
    }
}

void GameDataManager::IndexShelves() {
    StoreShelvesTemplates.Clear();
    for (const auto& row : Shelves.Values()) ListFor(StoreShelvesTemplates, row->Tab1).Add(row);
}

void GameDataManager::IndexRaceChat() {
    RaceChatCharInfo.clear();
    RaceChatEmoInfo.clear();
    // Rows of any type other than 0 and 1 appear in neither list.
    for (const auto& row : RaceChatTemplate.Values()) {
        if (row->Type == 0) RaceChatCharInfo.push_back({row->Info, row->Id});
        if (row->Type == 1) RaceChatEmoInfo.push_back({row->Icon, row->Id});
    }
}

void GameDataManager::IndexClubs() {
    // Each row holds the points that lead from its level to the next, and the map holds their
    // running sum. Rows with 100, 250 and 0 give level 1 at 0, level 2 at 100 and level 3 at 350.
    // The sum depends on the rows coming in order of level, and the first 0 ends the climb.
    LevelToScoreDic = {{1, 0}};
    std::int32_t sum = 0;
    for (const Ref<Rows::Club>& row : ClubLevelTemplate) {
        if (row->activepoint == 0) break;
        sum += row->activepoint;
        if (!LevelToScoreDic.TryAdd(row->Id + 1, sum))
            ThrowAtRow("Club.xlsx/Club", row->Id, "the level comes twice");
    }
    ClubLogoTemplate.Clear();
    for (const auto& row : ClubLogoDicTemplate.Values()) ListFor(ClubLogoTemplate, row->type).Add(row);
}

void GameDataManager::IndexTasks() {
    // The tasks of activities are merged in before the links are made, so that they can both have
    // a front task and be one. With the same id, the activity's row wins. If row 12 has FrontTask
    // 11, then 12 is added to AfterTask of row 11; a front task without a row is ignored.
    for (const auto& [id, row] : ActivityTasks) TaskTemplate.Put(id, row);
    for (const auto& row : TaskTemplate.Values())
        if (row->FrontTask != 0)
            if (const auto front = TryGetQuenTask(row->FrontTask)) front->AfterTask->Add(row->Id);
}

void GameDataManager::IndexFunctions() {
    FunctionUITags.Clear();
    for (const auto& row : FunctionTemplate.Values()) FunctionUITags.Add(row->UITag);
}

// Rows without a UIName are left out, as two of them would otherwise clash over the same empty
// key.
void GameDataManager::IndexSounds() {
    UIAudioTemplateDic.Clear();
    for (const auto& [id, row] : AudioConfigTemplate)
        if (!row->UIName.IsNullOrEmpty() && !UIAudioTemplateDic.TryAdd(row->UIName, row))
            ThrowAtRow("AudioConfig.xlsx/AudioConfig", id, Format("the UIName {0} comes twice", row->UIName));
}

void GameDataManager::IndexPrixGames() {
    IndexPrixRewards();
    PrixGameToRank.Clear();
    for (const auto& [id, row] : PrixGameTemplates) {
        if (row->Settle == nullptr) continue;
        for (const std::int32_t period : *row->Settle) {
            // Row 12 with period 3 gives 123. Periods need to stay within 0 to 9, or two games
            // could share a number: row 1 with period 13 gives 23, as does row 2 with period 3.
            const std::int32_t ranking = row->Id * 10 + period;
            // Numbers that RankingType does not define are skipped without an error, so a new
            // ranking needs its enum member before it shows up here.
            if (TypeOf<Info::RankingType>().MemberOf(ranking) == nullptr) continue;
            if (!PrixGameToRank.TryAdd(ranking, static_cast<Info::RankingType>(ranking)))
                ThrowAtRow("PrixGame.xlsx/PrixGame", id, Format("the ranking {0} comes twice", ranking));
        }
    }
}

// Kept apart from IndexPrixGames so that RefreshReswardsTemplate can rebuild the rewards without
// touching the rankings.
void GameDataManager::IndexPrixRewards() {
    PrixRewards.Clear();
    for (const auto& row : PrixRewardTemplates.Values()) ListFor(PrixRewards, row->GameId).Add(row);
    SingleRewards.Clear();
    for (const auto& row : SingleRewardTemplates.Values()) ListFor(SingleRewards, row->GameId).Add(row);
}

void GameDataManager::IndexCities() {
    LocationSetTemplate.Clear();
    for (const Ref<Rows::Location>& row : Cities) {
        if (!LocationSetTemplate.ContainsKey(row->province)) LocationSetTemplate.Add(row->province, {});
        // Within a province, emplace keeps the first row of an id and ignores later ones.
        LocationSetTemplate.Find(row->province)->emplace(row->id, row);
    }
}

// ---- Changes from the server

void GameDataManager::RefreshActivityTemplate(const Sheet<Rows::QuenActivity>& Activities) {
    // No index has to be rebuilt here, because IndexActivities works from ActivityDays and not
    // from this sheet.
    for (const auto& row : Activities.Values()) ActivityTemplate.Put(row->Id, row);
}

void GameDataManager::RefreshReswardsTemplate(const Sheet<Rows::PrixReward>& rewards) {
    for (const auto& changed : rewards.Values()) {
        const Ref<Rows::PrixReward> row = PrixRewardTemplates.Get(changed->Id);
        if (row == nullptr) continue;
        // The existing row is changed in place, so everyone who already holds it sees the new
        // values. Fields not copied here keep what the file said.
        row->Rank1 = changed->Rank1;
        row->Rank2 = changed->Rank2;
        row->GameId = changed->GameId;
        row->KeyCode = changed->KeyCode;
        row->RewardDes = changed->RewardDes;
    }
    // A changed GameId moves a reward to the list of another game, so the lists are built anew
    // once all rows are updated.
    IndexPrixRewards();
}

}  // namespace Kavra::Data
