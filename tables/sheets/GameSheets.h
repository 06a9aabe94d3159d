/*
 * Holds the rows of the design tables, with one field for each sheet, and ties each field to the
 * workbook and sheet that fill it. A Sheet finds rows by key and still walks them in file order,
 * while a SortedSheet is a list for access by position. The two walks pass a visitor both names
 * and a reference to the field, so the same list can serve loading and any other pass. A field
 * without a line in a walk is not reached by it and stays empty. Clients need both walks, as the
 * second covers only the last three fields.
 */
#pragma once

#include <cstdint>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/data/TableRows.schema.h"
#include "tables/sheets/AvatarRows.schema.h"
#include "tables/sheets/GoodsRows.schema.h"
#include "tables/sheets/PeopleRows.schema.h"
#include "tables/sheets/RaceRows.schema.h"
#include "tables/sheets/RankRows.schema.h"
#include "tables/sheets/SettingRows.schema.h"
#include "tables/sheets/StoryRows.schema.h"
#include "tables/sheets/TaskRows.schema.h"

namespace Kavra::Data {

using Varnis::Ref;
namespace Rows = Table::Data;

// The rows of a sheet by their keys, in the order of its file.
template <class Row, class Key = std::int32_t>
using Sheet = Varnis::HashMap<Key, Ref<Row>>;
// The rows in the order of their keys.
template <class Row>
using SortedSheet = Varnis::ArrayList<Ref<Row>>;

// The design tables as their files have them. A new sheet gets a field here and a line in ForEachSheet.
struct GameSheets {
    Sheet<Rows::Common> Settings;
    // Alert texts by number; the field name differs from that of its sheet, "Alert".
    Sheet<Rows::Alert> AlertsTemplate;
    Sheet<Rows::Map> MapTemplates;
    Sheet<Rows::ItemInfo> ItemTemplates;
    Sheet<Rows::QuenPiggyBank> PiggyBankTemplate;
    Sheet<Rows::QuenNoviceActivity> NoviceActivityTemplate;
    Sheet<Rows::QuenMonthCard> MonthCardTemplate;
    Sheet<Rows::QuenActivity> ActivityTemplate;
    // Rows of the sheet "ActivityTaskOpen" by their own key. GetActivityTaskOpen asks by activity
    // and day instead, which takes a table arranged that way.
    Sheet<Rows::QuenActivityTaskOpen> ActivityDays;
    // The keys are unsigned, unlike those of the other sheets. GetGenderByID reads the gender from
    // their ten-thousands digit, so new ids have to keep to that pattern.
    Sheet<Rows::Avatar, std::uint32_t> AvatarTemplates;
    Sheet<Rows::AvatarColor> AvatarColorTemplates;
    // Level and Elo each hold a lowest and a highest value. Where rows overlap, the one earlier in
    // the file is used.
    Sheet<Rows::MatchRandom> MatchRandomTemplate;
    Sheet<Rows::T_MatchMap> MatchMapTemplate;
    Sheet<Rows::T_MatchInfo> MatchInfoTemplate;
    Sheet<Rows::Achievement> AchievementTemplate;
    // Sorted, because the level lookups walk it upwards and treat the last row as the highest
    // level. They index that row directly, so the table must not be empty.
    SortedSheet<Rows::Level> LevelTemplates;
    // Searched by ItemID as well as by key; of several rows for one item, the first counts.
    Sheet<Rows::Store> StoreTemplates;
    Sheet<Rows::Exchange> ExchangeTemplates;
    Sheet<Rows::StoreShelves> Shelves;
    Sheet<Rows::Reward> FlagRewardTemplates;
    Sheet<Rows::Gacha> GachaTemplates;
    Sheet<Rows::RankingList> RankTemplates;
    Sheet<Rows::Drop> DropTemplates;
    // Has the same row type as the next field but is searched separately: a key listed only in
    // "RedPointFlag" is not found by GetFlagByKey.
    Sheet<Rows::T_Flag> FlagTemplates;
    Sheet<Rows::T_Flag> RedPointFlagTemplates;
    // The one sheet whose keys are texts, so a visitor must not assume that keys are numbers.
    Sheet<Rows::Recharge, Varnis::Text> RechargeTemplate;
    // The order of the rows has a meaning: the last one also serves scores outside all ranges and
    // levels without a row.
    Sheet<Rows::Segment> SegmentTemplate;
    Sheet<Rows::T_SegmentRankReward> SegmentRankRewardTemplate;
    Sheet<Rows::SeasonReward> SeasonRewardTemplate;
    Sheet<Rows::Season> SeasonTemplate;
    Sheet<Rows::RaceChat> RaceChatTemplate;
    Sheet<Rows::SegmentReward> SegmentRewardTemplates;
    Sheet<Rows::Skill> SkillTemplates;
    // Kept as a list in key order, like the player levels, so the position of a row follows from
    // its key.
    SortedSheet<Rows::Club> ClubLevelTemplate;
    Sheet<Rows::QuenClubLogo> ClubLogoDicTemplate;
    // Each row covers the ranks from Rank1 to Rank2, both included.
    Sheet<Rows::QuenRankingReward> QuenRankingRewardsTemplate;
    Sheet<Rows::QuenClubMatch> QuenClubMatchTemplate;
    Sheet<Rows::QuenTask> TaskTemplate;
    // Shares its row type with TaskTemplate. As the two are separate maps, the same number may
    // occur in both.
    Sheet<Rows::QuenTask> ActivityTasks;
    Sheet<Rows::QuenTaskPointReward> TaskPointRewardTemplate;
    // The three name sheets are lists because a random name is drawn by its position. An empty one
    // leaves nothing to draw from.
    SortedSheet<Rows::FName> NameTemplates;
    SortedSheet<Rows::SName> BoyNameTemplates;
    SortedSheet<Rows::SName> GirlNameTemplates;
    Sheet<Rows::RequireFlag> RequireFlagTemplates;
    Sheet<Rows::RoleTag> RoleTagTemplates;
    // Looked up by ItemId, the item that brings the color, not by the key.
    Sheet<Rows::NameColor> NameColorTemplates;
    // Type and Tag together pick out a row; neither is enough alone.
    Sheet<Rows::RedPoint> RedPointTemplate;
    Sheet<Rows::Function> FunctionTemplate;
    Sheet<Rows::AudioConfig> AudioConfigTemplate;
    Sheet<Rows::T_StoryLevelPoint> StoryLevelPointTemplate;
    Sheet<Rows::T_StoryLevel> StoryLevelTemplate;
    Sheet<Rows::T_StoryDialogue> StoryDialogueTemplate;
    Sheet<Rows::T_StoryPosition> StoryPositionTemplate;
    Sheet<Rows::T_StoryDesc> StoryDescTemplate;
    Sheet<Rows::T_StoryClearCond> StoryClearCondTemplate;
    Sheet<Rows::T_StoryMedalReward> StoryMedalRewardTemplate;
    Sheet<Rows::T_StoryOpera> StoryOperaTemplate;
    // UITypeList holds tags separated by semicolons, which are compared as whole entries.
    Sheet<Rows::AvatarShowConfig> AvatarShowTemplates;
    Sheet<Rows::QuenIntensiveTraining> IntensiveTrainTemplate;
    Sheet<Rows::QuenTrainingReward> TrainingRewardTemplate;
    Sheet<Rows::QuenCurlingReward> CurlingRewardTemplate;
    Sheet<Rows::T_Team> TeamTemplate;
    Sheet<Rows::QuenGameFightReward> QuenGameFightRewardTemplate;
    Sheet<Rows::T_GuideFight> GuideFightTemplate;
    Sheet<Rows::T_GuideArt> GuideArtTemplate;
    Sheet<Rows::T_GuideOpera> GuideOperaTemplate;
    // Steps lists step numbers in the order of play; the one behind the current step is shown
    // next.
    Sheet<Rows::T_GuideBlock> GuideBlockTemplate;
    Sheet<Rows::T_GuideStep> GuideStepTemplate;
    // Blocks lists block numbers in the order of play. GetNext turns to it when a block has no
    // further step.
    Sheet<Rows::T_Guide> GuideTemplate;
    Sheet<Rows::T_GuideStepArt> GuideStepArtTemplate;
    Sheet<Rows::T_SpeechFight> SpeechFightTemplate;
    // Map holds the number of a team row, which is how CupOf gets from a team to its cup.
    // PrixStartTime is a text with the seconds since 1970.
    Sheet<Rows::PrixGame> PrixGameTemplates;
    Sheet<Rows::PrixReward> PrixRewardTemplates;
    // Found by Code, a text, rather than by the key.
    Sheet<Rows::PrixBanner> PrixBannerTemplates;
    // Open = 1 marks the row in use; if several have it, the first counts.
    Sheet<Rows::ThroughCar> ThroughCarTemplates;
    Sheet<Rows::SingleReward> SingleRewardTemplates;
    Sheet<Rows::Mail> MailTemplates;

    // Only clients have the sheets from here on.
    Sheet<Rows::Effect> EffectTemplates;
    Sheet<Rows::Position> PositionTemplate;
    // A list in key order, so a city can be reached by its position.
    SortedSheet<Rows::Location> Cities;
};

// Calls visit(workbook, sheet, rows) for each sheet, in the order in which they are loaded.
template <class Sheets, class Visit>
void ForEachSheet(Sheets& sheets, const Visit& visit) {
    // The visitor meets maps with signed, unsigned and text keys as well as lists, so it has to be
    // generic or overloaded. The walk works for const and for changeable tables, since their type
    // is a parameter.
    visit("Common.xlsx", "Common", sheets.Settings);
    visit("Alert.xlsx", "Alert", sheets.AlertsTemplate);
    visit("Map.xlsx", "Map", sheets.MapTemplates);
    visit("Item.xlsx", "Item", sheets.ItemTemplates);
    visit("Activity.xlsx", "PiggyBank", sheets.PiggyBankTemplate);
    visit("Activity.xlsx", "NoviceActivity", sheets.NoviceActivityTemplate);
    visit("Activity.xlsx", "MonthCard", sheets.MonthCardTemplate);
    visit("Activity.xlsx", "Activity", sheets.ActivityTemplate);
    // The field is called differently from its sheet; the names given here are what finds the
    // rows.
    visit("Activity.xlsx", "ActivityTaskOpen", sheets.ActivityDays);
    visit("Avatar_new.xlsx", "Avatar", sheets.AvatarTemplates);
    visit("Avatar_new.xlsx", "AvatarColor", sheets.AvatarColorTemplates);
    visit("MatchRandom.xlsx", "MatchRandom", sheets.MatchRandomTemplate);
    visit("MatchRandom.xlsx", "MatchMap", sheets.MatchMapTemplate);
    visit("MatchRandom.xlsx", "MatchInfo", sheets.MatchInfoTemplate);
    visit("Achievement.xlsx", "Achievement", sheets.AchievementTemplate);
    visit("Level.xlsx", "Level", sheets.LevelTemplates);
    visit("Store.xlsx", "Store", sheets.StoreTemplates);
    visit("Exchange.xlsx", "Exchange", sheets.ExchangeTemplates);
    // A workbook can turn up again after others, as "Store.xlsx" does here, so a visitor must not
    // take a change of name as the end of a workbook.
    visit("Store.xlsx", "Store_Shelves", sheets.Shelves);
    // This sheet name starts with a small letter, unlike its workbook.
    visit("Reward.xlsx", "reward", sheets.FlagRewardTemplates);
    visit("Gacha.xlsx", "Gacha", sheets.GachaTemplates);
    visit("Ranking.xlsx", "RankingList", sheets.RankTemplates);
    visit("Drop.xlsx", "Drop", sheets.DropTemplates);
    visit("Flag.xlsx", "Flag", sheets.FlagTemplates);
    visit("Flag.xlsx", "RedPointFlag", sheets.RedPointFlagTemplates);
    visit("Recharge.xlsx", "Recharge", sheets.RechargeTemplate);
    visit("Segment.xlsx", "Segment", sheets.SegmentTemplate);
    visit("SegmentRankReward.xlsx", "SegmentRankReward", sheets.SegmentRankRewardTemplate);
    visit("SeasonReward.xlsx", "SeasonReward", sheets.SeasonRewardTemplate);
    visit("Season.xlsx", "Season", sheets.SeasonTemplate);
    visit("RaceChat.xlsx", "RaceChat", sheets.RaceChatTemplate);
    visit("SegmentReward.xlsx", "SegmentReward", sheets.SegmentRewardTemplates);
    visit("Skill.xlsx", "Skill", sheets.SkillTemplates);
    visit("Club.xlsx", "Club", sheets.ClubLevelTemplate);
    visit("Club.xlsx", "ClubLogo", sheets.ClubLogoDicTemplate);
    // Rewards for clubs, from another workbook than the "RankingList" above.
    visit("ClubGame.xlsx", "RankingReward", sheets.QuenRankingRewardsTemplate);
    visit("ClubGame.xlsx", "ClubMatch", sheets.QuenClubMatchTemplate);
    visit("Task.xlsx", "Task", sheets.TaskTemplate);
    visit("Task.xlsx", "ActivityTask", sheets.ActivityTasks);
    visit("Task.xlsx", "TaskPointReward", sheets.TaskPointRewardTemplate);
    visit("Name.xlsx", "Name", sheets.NameTemplates);
    visit("Name.xlsx", "Boy", sheets.BoyNameTemplates);
    visit("Name.xlsx", "Girl", sheets.GirlNameTemplates);
    visit("RequireFlag.xlsx", "RequireFlag", sheets.RequireFlagTemplates);
    visit("RoleTag.xlsx", "RoleTag", sheets.RoleTagTemplates);
    // The workbook is "Role.xlsx", not one named after the sheet.
    visit("Role.xlsx", "NameColor", sheets.NameColorTemplates);
    visit("RedPoint.xlsx", "RedPoint", sheets.RedPointTemplate);
    visit("Function.xlsx", "Function", sheets.FunctionTemplate);
    visit("AudioConfig.xlsx", "AudioConfig", sheets.AudioConfigTemplate);
    visit("Story.xlsx", "StoryLevelPoint", sheets.StoryLevelPointTemplate);
    visit("Story.xlsx", "StoryLevel", sheets.StoryLevelTemplate);
    visit("Story.xlsx", "StoryDialogue", sheets.StoryDialogueTemplate);
    visit("Story.xlsx", "StoryPosition", sheets.StoryPositionTemplate);
    visit("Story.xlsx", "StoryDesc", sheets.StoryDescTemplate);
    visit("Story.xlsx", "StoryClearCond", sheets.StoryClearCondTemplate);
    visit("Story.xlsx", "StoryMedalReward", sheets.StoryMedalRewardTemplate);
    visit("Story.xlsx", "StoryOpera", sheets.StoryOperaTemplate);
    // Here the row type is AvatarShowConfig although the sheet is "AvatarShow".
    visit("AvatarShow.xlsx", "AvatarShow", sheets.AvatarShowTemplates);
    visit("IntensiveTraining.xlsx", "IntensiveTraining", sheets.IntensiveTrainTemplate);
    visit("IntensiveTraining.xlsx", "TrainingReward", sheets.TrainingRewardTemplate);
    visit("IntensiveTraining.xlsx", "CurlingReward", sheets.CurlingRewardTemplate);
    visit("Team.xlsx", "Team", sheets.TeamTemplate);
    visit("GameFightReward.xlsx", "GameFightReward", sheets.QuenGameFightRewardTemplate);
    visit("Guide.xlsx", "GuideFight", sheets.GuideFightTemplate);
    visit("Guide.xlsx", "GuideArt", sheets.GuideArtTemplate);
    visit("Guide.xlsx", "GuideOpera", sheets.GuideOperaTemplate);
    visit("Guide.xlsx", "GuideBlock", sheets.GuideBlockTemplate);
    visit("Guide.xlsx", "GuideStep", sheets.GuideStepTemplate);
    visit("Guide.xlsx", "Guide", sheets.GuideTemplate);
    visit("Guide.xlsx", "GuideStepArt", sheets.GuideStepArtTemplate);
    visit("Speech.xlsx", "SpeechFight", sheets.SpeechFightTemplate);
    visit("PrixGame.xlsx", "PrixGame", sheets.PrixGameTemplates);
    visit("PrixGame.xlsx", "PrixReward", sheets.PrixRewardTemplates);
    visit("PrixGame.xlsx", "PrixBanner", sheets.PrixBannerTemplates);
    visit("PrixGame.xlsx", "ThroughCar", sheets.ThroughCarTemplates);
    visit("PrixGame.xlsx", "SingleReward", sheets.SingleRewardTemplates);
    visit("Mail.xlsx", "Mail", sheets.MailTemplates);
}
// Visits the sheets that ForEachSheet leaves out, with the same three arguments, so one visitor
// can serve both. A client calls both walks.
template <class Sheets, class Visit>
void ForEachClientSheet(Sheets& sheets, const Visit& visit) {
    visit("Effect.xlsx", "Effect", sheets.EffectTemplates);
    visit("Position.xlsx", "Position", sheets.PositionTemplate);
    visit("Location.xlsx", "City", sheets.Cities);
}

}  // namespace Kavra::Data
