#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Latest.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Random.h"
#include "framework/data/tables/TemplateDataCenter.h"
#include "framework/io/LanguageManager.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/data/IMatchTables.h"
#include "protocol/data/RoleEnums.schema.h"
#include "tables/sheets/GameSheets.h"

namespace Kavra::Data {

// The design tables of the game, and what is asked of them. They are read once, when the manager is made; all
// of it belongs to the main thread.
//
//     const GameDataManager& tables = GameDataManager::Instance();
//     if (const auto item = tables.GetItemDetail(1001)) title->SetText(GameDataManager::Lang(item->Name));
//
// Sheets are found by their names (`ItemTemplates`), see GameSheets. Rows are shared, and callers never
// change them. A key without a row gives null. "The first" of several rows is the one that comes first in its
// file.
class GameDataManager : public GameSheets, public IMatchTables {
public:
    using AvatarRows = Sheet<Rows::Avatar, std::uint32_t>;
    using Int32 = std::int32_t;

    struct RaceChatChar {
        Varnis::Text Info;
        Int32 Id;
    };
    struct RaceChatEmo {
        Varnis::Text Icon;
        Int32 Id;
    };

    // Reads every table below `data_root`/templates/templates_lua. An error in a table raises an Exception
    // that names file, sheet and row; Instance() then stays what it was.
    //
    // A client also has some tables of its own, see LoadClientTables.
    GameDataManager(Ref<const Varnis::IO::IExternalizableFactory> codec, std::string data_root, bool client);
    GameDataManager(const GameDataManager&) = delete;
    GameDataManager& operator=(const GameDataManager&) = delete;

    // The newest manager that still exists. Raises InvalidOperationException when there is none.
    static const GameDataManager& Instance();

    // Reads the tables of effects, places and cities, and then frees what Lua needed. Does nothing on a
    // server.
    void LoadClientTables();

    // For tools: the folder "data" in `root`, or in a folder above it, that holds tables and the data of
    // zones. Null when there is none.
    static Varnis::Text FindRootDir(std::string_view root);
    static bool IsRootDir(std::string_view dir);

    const std::string& DataRoot() const noexcept { return data_path_; }
    const Ref<const Varnis::IO::IExternalizableFactory>& MessageCodec() const noexcept { return codec_; }
    const std::shared_ptr<Varnis::TemplateDataCenter>& DataCenter() const noexcept { return dataCenter_; }

    // ---- Texts

    // The texts of the player's language; null until the program sets them.
    static const Ref<Varnis::LanguageManager>& LangManager();
    static void SetLangManager(Ref<Varnis::LanguageManager> texts);
    // The text for a key, or the key itself when it has none. "\n" as two characters is a new line.
    static std::string Lang(std::string_view key);

    // ---- What follows from the sheets

    Sheet<Rows::Common, Varnis::Text> CommonTemplates;    // by FieldId
    Varnis::HashMap<Int32, Varnis::Text> AlertConstants;  // contents by id
    Varnis::HashMap<Int32, Sheet<Rows::QuenActivityTaskOpen>>
        ActivityTaskOpenTemplate;                                         // by activity and day
    std::map<std::uint32_t, Ref<Rows::Avatar>> CreateCharacterTemplates;  // what new players choose from
    std::pair<AvatarRows, AvatarRows> AvatarGenderTemplates;              // female, male
    Varnis::HashMap<Int32, Varnis::ArrayList<Ref<Rows::StoreShelves>>> StoreShelvesTemplates;  // by Tab1
    std::vector<RaceChatChar> RaceChatCharInfo;
    std::vector<RaceChatEmo> RaceChatEmoInfo;
    Varnis::HashMap<Int32, Varnis::ArrayList<Ref<Rows::QuenClubLogo>>> ClubLogoTemplate;  // by type
    Varnis::HashMap<Int32, Int32> LevelToScoreDic;  // by level, the score at which a club reaches it
    Varnis::ArrayList<Varnis::Text> FunctionUITags;
    Sheet<Rows::AudioConfig, Varnis::Text> UIAudioTemplateDic;                         // by UIName
    Varnis::HashMap<Int32, Varnis::ArrayList<Ref<Rows::PrixReward>>> PrixRewards;      // by game
    Varnis::HashMap<Int32, Varnis::ArrayList<Ref<Rows::SingleReward>>> SingleRewards;  // by game
    Varnis::HashMap<Int32, Info::RankingType> PrixGameToRank;
    // By province, then by id.
    Varnis::HashMap<Varnis::Text, std::map<Int32, Ref<Rows::Location>>> LocationSetTemplate;

    // ---- Items and the shop

    auto GetItemDetail(Int32 template_id) const { return ItemTemplates.Get(template_id); }
    // Null for a type that no item has.
    const Varnis::ArrayList<Int32>* GetItemDetailByType(ItemDetailTypeEnum type) const {
        return itemDetailTypeTemplates_.Find(static_cast<Int32>(type));
    }
    auto TryGetDropList(Int32 id) const { return DropTemplates.Get(id); }
    auto GetStoreTemplate(Int32 id) const { return StoreTemplates.Get(id); }
    // The first row that sells this item, or null.
    Ref<Rows::Store> GetStoreTemplateByItemId(Int32 id) const;
    auto TryGetExchangeTemplate(Int32 id) const { return ExchangeTemplates.Get(id); }
    auto TryGetGachaTemplate(Int32 templateID) const { return GachaTemplates.Get(templateID); }
    // `id` is that of the product.
    auto GetRecharge(const Varnis::Text& id) const { return RechargeTemplate.Get(id); }

    // ---- Outfits. A gender is 0 for female and 1 for male; an outfit tells what is worn on each part.

    // The skeleton of an outfit of single pieces, without a suit.
    static constexpr std::uint32_t DefaultSkeleton = 100000;

    auto GetAvatarTemplate(std::uint32_t id) const { return AvatarTemplates.Get(id); }
    auto TryGetAvatarColor(Int32 id) const { return AvatarColorTemplates.Get(id); }
    auto GetEffect(Int32 id) const { return EffectTemplates.Get(id); }
    // Includes the pieces that fit both genders.
    const AvatarRows& GetAvatarsByGender(Info::QuenRoleInfo_Gender gender) const {
        return gender != Info::QuenRoleInfo_Gender::Female ? AvatarGenderTemplates.second
                                                           : AvatarGenderTemplates.first;
    }
    // A gender of -1 stands for all.
    AvatarRows GetAvatarByPart(Rows::AvatarPart part, Int32 gender) const;
    // What new players choose from.
    AvatarRows GetCreateCharacterAvatarByPart(Rows::AvatarPart part, Int32 gender) const;
    // The first choice for each part.
    AvatarRows GetDefaultAvatar(Int32 gender) const;
    // What a new player wears on this part, or null.
    Ref<Rows::Avatar> GetDefaultAvatarByPart(Rows::AvatarPart part, Int32 gender) const;
    // A random outfit, from the same pieces for both genders. The setting CostumePercent tells how many in a
    // hundred wear a whole costume.
    Ref<AvatarMap> GetRandomAvatar() const override;
    Ref<AvatarMap> GetRandomAvatar(Varnis::Random& random) const;
    // The style points of an outfit: those of the suit, or the sum of the pieces.
    Int32 GetAvatarValue(const AvatarMap& avatar) const;
    // The gender of the suit, or of the head when there is no suit. An outfit without these parts raises an
    // error.
    Int32 GetAvatarSex(const AvatarMap& avatar) const;
    static Int32 GetGenderByID(std::uint32_t templateID);
    // Whether a window shows the pose of a suit on the figures that wear it.
    bool IsAvatarShow(Int32 avatarId, std::string_view UITag) const;

    // ---- Names. The last one of each list is never drawn.

    auto GetFirstName(Int32 index) const { return NameTemplates[index]; }
    auto GetSecondName(Int32 sex, Int32 i) const { return GetAllSecondNameBySex(sex)[i]; }
    const SortedSheet<Rows::SName>& GetAllSecondNameBySex(Int32 sex) const {
        return sex != 0 ? BoyNameTemplates : GirlNameTemplates;
    }
    std::string RandomFirstName() const;
    std::string RandomNameBySex(Int32 sex) const;
    // The key of a random name. Servers use it, since their players have different languages.
    Varnis::Text ServerRandomNameBySex(Int32 sex) const override;
    // Null for an item that colours no names.
    Varnis::Text GetNameColorByItemId(Int32 ItemId) const;

    // ---- Ranks and levels

    auto GetSegmentTemplate(Int32 id) const { return SegmentTemplate.Get(id); }
    auto GetSegmentRankReward(Int32 rank) const { return SegmentRankRewardTemplate.Get(rank); }
    auto TryGetSegmentRewardTemplate(Int32 templateID) const {
        return SegmentRewardTemplates.Get(templateID);
    }
    auto GetRankTemplate(Int32 id) const { return RankTemplates.Get(id); }
    auto GetGameFightReward(Int32 rank) const { return QuenGameFightRewardTemplate.Get(rank); }
    // When no row fits, this gives the last one. An empty table raises an error.
    Ref<Rows::Segment> GetSegment(Int32 score) const;
    Ref<Rows::Segment> GetSegmentByLv(Int32 lv) const;
    Ref<Rows::Segment> GetMaxInBigLevelSeg(Int32 bigLv) const;
    Ref<Rows::Segment> GetMinInBigLevelSeg(Int32 bigLv) const;
    // The lowest and the highest rank of those who may join the team of a leader with this score.
    std::pair<Ref<Rows::Segment>, Ref<Rows::Segment>> GetInvitableSegments(Int32 score) const;
    // The rank that the player had before the match, for the window with the results.
    void SetPreSegment(Int32 SegmentId) const { preSegment_ = SegmentId; }
    auto GetPreSegment() const { return GetSegmentTemplate(preSegment_); }

    struct LevelProgress {
        Int32 Level;
        std::int64_t Exp;      // within the level; beyond NeedExp at the end of the last one
        std::int64_t NeedExp;  // of the whole level
        friend bool operator==(const LevelProgress&, const LevelProgress&) = default;
    };
    // Takes Level::Exp as what a single level needs.
    LevelProgress GetLevelAndExpByExp(std::int64_t exp) const;
    // Takes Level::Exp as the sum of what all levels up to this one need. Beyond the last sum, the last level
    // counts.
    Int32 GetLevelByExp(std::int64_t exp) const;

    // ---- Clubs

    // Levels begin at 1. Any other level raises an error.
    auto GetClubByLevel(Int32 level) const { return ClubLevelTemplate[level - 1]; }
    Int32 GetLevelByScore(std::uint32_t score) const;
    Varnis::ArrayList<Ref<Rows::QuenClubLogo>> GetClubLogosByType(Rows::ClubIconType clubIconType) const {
        return ClubLogoTemplate.Get(static_cast<Int32>(clubIconType));
    }
    // The first logo and the first background.
    std::pair<Int32, Int32> GetDefauleLogo() const;
    Ref<Rows::QuenRankingReward> GetConfigByRank(Int32 rank) const;

    // ---- Courses and matches

    auto GetMapTemplate(Int32 id) const { return MapTemplates.Get(id); }
    Ref<Rows::MatchRandom> GetMatchRandom(Int32 id) const override { return MatchRandomTemplate.Get(id); }
    auto GetMatchMap(Int32 id) const { return MatchMapTemplate.Get(id); }
    Ref<Rows::T_MatchInfo> GetMatchInfo(Int32 id) const override { return MatchInfoTemplate.Get(id); }
    auto GetGameTeamTemplate(Int32 id) const { return TeamTemplate.Get(id); }
    // Whether teams of this kind can play in that mode. False for an unknown kind.
    bool CanTeamPlay(Int32 teamTemplate, Info::GameMode mode) const;
    Varnis::Text GetRandomMaps(Int32 matchMapId) const override;
    bool IsForAI(Int32 mapId) const override;
    Ref<Rows::MatchRandom> GetMatchRandomByRoleLevel(Int32 roleLevel) const;
    Ref<Rows::MatchRandom> GetMatchRandomByRoleLevelAndELO(Int32 roleLevel, Int32 roleELO) const;
    // A random piece of music for a map, null for an unknown map. Without a generator, all clients draw the
    // same piece within a minute.
    Varnis::Text RandomBgm(Int32 id, Varnis::Random* random = nullptr) const;

    // ---- Grand prix

    Varnis::ArrayList<Ref<Rows::PrixReward>> GetPrixRewards(Int32 gameId, Int32 rank) const;
    Ref<Rows::SingleReward> GetPrixSigngleRewards(Int32 gameId, Int32 rank) const;
    // Empty for a game without rewards.
    Varnis::Text GetPrixGameCodeByGameId(Int32 id) const;
    Ref<Rows::PrixBanner> GetPrixBannerByCode(std::string_view Code) const;
    bool IsPrixGameStart(Int32 Id) const;
    // The first row that is open, or null.
    Ref<Rows::ThroughCar> GetThroughCar() const;

    // ---- Story and first steps

    auto GetStoryLevel(Int32 id) const { return StoryLevelTemplate.Get(id); }
    auto GetStoryLevelPoint(Int32 id) const { return StoryLevelPointTemplate.Get(id); }
    auto GetStoryPosition(Int32 id) const { return StoryPositionTemplate.Get(id); }
    auto GetStoryDesc(Int32 id) const { return StoryDescTemplate.Get(id); }
    auto GetStoryDialogue(Int32 id) const { return StoryDialogueTemplate.Get(id); }
    auto GetStoryClearCond(Int32 id) const { return StoryClearCondTemplate.Get(id); }
    auto GetStoryMedalReward(Int32 id) const { return StoryMedalRewardTemplate.Get(id); }
    auto GetStoryOpera(Int32 id) const { return StoryOperaTemplate.Get(id); }
    // -1 when the level does not have the point.
    Int32 GetIndexInLevelPoint(Int32 levelId, Int32 pointId) const;

    auto GetGuide(Int32 id) const { return GuideTemplate.Get(id); }
    auto GetGuildeBlock(Int32 id) const { return GuideBlockTemplate.Get(id); }
    auto GetGuideStep(Int32 id) const { return GuideStepTemplate.Get(id); }
    auto GetGuideStepArt(Int32 id) const { return GuideStepArtTemplate.Get(id); }
    auto GetGuideArt(Int32 id) const { return GuideArtTemplate.Get(id); }
    auto GetGuideFight(Int32 id) const { return GuideFightTemplate.Get(id); }
    auto GetGuideOpera(Int32 id) const { return GuideOperaTemplate.Get(id); }
    struct GuidePlace {
        Int32 StepId = 0;
        Int32 BlockId = 0;
        Int32 GuideId = 0;
        friend bool operator==(const GuidePlace&, const GuidePlace&) = default;
    };
    // The step after a finished one; all 0 when there is none.
    GuidePlace GetNext(Int32 stepId, Int32 blockId, Int32 guideId) const;
    // 0 for an unknown block, or one without steps.
    Int32 GetFirstStepId(Int32 blockId) const;

    // ---- Tasks and activities

    // Finds the tasks of activities, too.
    auto TryGetQuenTask(Int32 id) const { return TaskTemplate.Get(id); }
    auto GetActivity(Int32 activityId) const { return ActivityTemplate.Get(activityId); }
    Ref<Rows::QuenActivityTaskOpen> GetActivityTaskOpen(Int32 activityId, Int32 day) const;
    auto GetAchievement(Int32 id) const { return AchievementTemplate.Get(id); }

    // ---- Settings, badges, and what is open

    auto GetCommon(std::string_view key) const { return CommonTemplates.Get(key); }
    auto GetCommon(Int32 id) const { return Settings.Get(id); }
    auto TryGetFlag(Int32 id) const { return FlagTemplates.Get(id); }
    auto TrgGetRedPoint(Int32 id) const { return RedPointFlagTemplates.Get(id); }
    Ref<Rows::T_Flag> GetFlagByKey(std::string_view key) const;
    Ref<Rows::T_Flag> GetRedPointFlagByKey(std::string_view key) const;
    auto TryGetRequireFlagTemplate(Int32 id) const { return RequireFlagTemplates.Get(id); }
    auto TryGetFlagRewardTemplate(Int32 id) const { return FlagRewardTemplates.Get(id); }
    auto GetRedPoint(Int32 id) const { return RedPointTemplate.Get(id); }
    Ref<Rows::RedPoint> GetRedPointByTypeAndTag(Int32 type, std::string_view tag) const;
    // The function that opens this window, or null.
    Ref<Rows::Function> GetFunction(std::string_view uiTag) const;
    auto GetSkillById(Int32 id) const { return SkillTemplates.Get(id); }
    // Raises an error for an id without a row.
    auto GetChatInfo(Int32 id) const { return RaceChatTemplate[id]; }
    auto GetSpeechFight(Int32 id) const { return SpeechFightTemplate.Get(id); }
    // Empty for an id without a row.
    Varnis::Text GetAlertConstans(Int32 id) const;

    // ---- Under which keys the server keeps what a player has done

    static std::string GetStoryLevelIdKey(Int32 id);
    static std::string GetStoryLevelRewardKey(Int32 levelPointId, Int32 condIndex);
    static std::string GetStoryLevelPointVisitKey(Int32 levelPointId);
    static std::string GetSkillFlagKey(Int32 id);
    // The id of the skill in a key from GetSkillFlagKey.
    static std::string GetOriginIdByFlagKey(std::string_view key);

    // ---- Changes from the server

    // Adds rows, and replaces those with the same id.
    void RefreshActivityTemplate(const Sheet<Rows::QuenActivity>& Activities);
    // Changes rewards that are in the table already, and ignores others.
    void RefreshReswardsTemplate(const Sheet<Rows::PrixReward>& rewards);

private:
    void Load();
    // Each of these fills the fields that follow from its sheets.
    void IndexSettings();
    void IndexAlerts();
    void IndexItems();
    void IndexActivities();
    void IndexAvatars();
    void IndexShelves();
    void IndexRaceChat();
    void IndexClubs();
    void IndexTasks();
    void IndexFunctions();
    void IndexSounds();
    void IndexPrixGames();
    void IndexPrixRewards();
    void IndexCities();
    // The ids in the text of a setting. Raises an error when there is no such setting.
    std::vector<std::uint32_t> AvatarsIn(std::string_view setting) const;

    const std::string data_path_;
    const Ref<const Varnis::IO::IExternalizableFactory> codec_;
    const bool is_client_;
    Varnis::Log::LazyLogger log_;
    std::shared_ptr<Varnis::TemplateDataCenter> dataCenter_;
    Varnis::HashMap<Int32, Varnis::ArrayList<Int32>> itemDetailTypeTemplates_;
    Varnis::HashMap<Rows::AvatarPart, Varnis::ArrayList<std::uint32_t>> avatarPartToTidMap_;
    mutable Int32 preSegment_ = 0;
    const Varnis::Latest<const GameDataManager> latest_{this};
};

}  // namespace Kavra::Data
