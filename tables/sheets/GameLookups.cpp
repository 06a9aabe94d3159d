/*
 * Answers questions about the loaded design tables by scanning their rows, and changes no table
 * while doing so. Searches built on First stop at the earliest match, so the order of rows decides
 * when several fit. A miss gives null, an empty text, -1, 0 or a default place, depending on the
 * method, and callers must test for the one that their method uses. Segments and levels fall back
 * to the last row instead. The flag keys at the end are put together from fixed prefixes without
 * reading a table.
 */
#include <algorithm>
#include <string>

#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/GrandPrix.h"

using namespace Varnis;

namespace Kavra::Data {

using Rows::AvatarPart;

namespace {

// Shared by GetSkillFlagKey and GetOriginIdByFlagKey, so that the second can undo what the first
// builds.
constexpr std::string_view SkillFlagKey = "fQuenSkillFlag_";

// The first row of this kind; null when there is none.
template <class Row, class Key, class IsWanted>
Ref<Row> First(const Sheet<Row, Key>& rows, const IsWanted& isWanted) {
    // Stops at the first fit, so of two matching rows the one earlier in the file is returned.
    for (const Ref<Row>& row : rows.Values())
        if (isWanted(*row)) return row;
    return nullptr;
}

template <class Row>
Ref<Row> LastOf(const Sheet<Row>& rows) {
    // Callers rely on a row: GetInvitableSegments reads BigLv from the result of GetSegment
    // without testing for null.
    if (rows.Count() == 0) throw InvalidOperationException("The table has no rows.");
    Ref<Row> last;
    // Runs to the end because the last row in file order is wanted, which need not be the one with
    // the highest key.
    for (const Ref<Row>& row : rows.Values()) last = row;
    return last;
}

// Both ends belong to the range: Rank1 = 4 and Rank2 = 10 cover the ranks 4 to 10. The parameter
// is generic so that different reward rows can share the test, as long as they have both fields.
auto CoversRank(std::int32_t rank) {
    return [rank](const auto& row) { return row.Rank1 <= rank && rank <= row.Rank2; };
}

// Expects two elements, the lowest and the highest value, and counts both as inside: {10, 20}
// takes 10 and 20 but not 21.
bool IsWithin(const Ref<Array<std::int32_t>>& range, std::int32_t value) {
    return (*range)[0] <= value && value <= (*range)[1];
}

// The element behind the first one that equals `element`; null when there is none.
const std::int32_t* NextIn(const Array<std::int32_t>& list, std::int32_t element) {
    const auto found = std::ranges::find(list, element);
    // The distance to the end is 0 when nothing was found and 1 for the last element, so one
    // comparison covers both cases. In {5, 8, 9}, 8 gives 9, while 9 and 7 give null. The pointer
    // leads into the list and must not outlive it.
    return list.end() - found > 1 ? &found[1] : nullptr;
}

template <class Row>
const Ref<Row>& DrawName(const SortedSheet<Row>& names) {
    Random random;
    return names[random.Next(std::max(names.Count() - 1, 1))];
}

}  // namespace

// ---- Items and the shop

Ref<Rows::Store> GameDataManager::GetStoreTemplateByItemId(std::int32_t id) const {
    // Compares the ItemID column, not the key of the row, so an item with several rows gives the
    // first of them.
    return First(StoreTemplates, [&](const Rows::Store& row) { return row.ItemID == id; });
}

// ---- Outfits

GameDataManager::AvatarRows GameDataManager::GetAvatarByPart(AvatarPart part, std::int32_t gender) const {
    AvatarRows found;
    // A gender of -1 means no restriction and walks the whole table.
    for (const auto& [id, row] :
         gender == -1 ? AvatarTemplates : GetAvatarsByGender(static_cast<Info::QuenRoleInfo_Gender>(gender)))
        if (row->Part == static_cast<std::int32_t>(part)) found.Add(id, row);
    return found;
}

// The gender has to match exactly here; -1 is no wildcard as it is in GetAvatarByPart.
GameDataManager::AvatarRows GameDataManager::GetCreateCharacterAvatarByPart(AvatarPart part,
                                                                            std::int32_t gender) const {
    AvatarRows found;
    for (const auto& [id, row] : CreateCharacterTemplates)
        if (row->Part == static_cast<std::int32_t>(part) && row->Sex == gender) found.Add(id, row);
    return found;
}

// Picks one row for each part of the given gender: the first one met. Rows with the parts 1, 1 and
// 2 give the first and the third.
GameDataManager::AvatarRows GameDataManager::GetDefaultAvatar(std::int32_t gender) const {
    AvatarRows found;
    std::vector<std::int32_t> parts;
    for (const auto& [id, row] : CreateCharacterTemplates) {
        // The parts already taken are remembered, since a later row of the same part would
        // otherwise join the result too.
        if (row->Sex != gender || std::ranges::count(parts, row->Part) > 0) continue;
        parts.push_back(row->Part);
        found.Add(id, row);
    }
    return found;
}

// A row must suit the part and the gender and also be named in a default list. Both lists can be
// joined into one because the test of Sex already keeps the genders apart.
Ref<Rows::Avatar> GameDataManager::GetDefaultAvatarByPart(AvatarPart part, std::int32_t gender) const {
    std::vector<std::uint32_t> ids = AvatarsIn("DefaultBoySkin");
    std::ranges::copy(AvatarsIn("DefaultGirlSkin"), std::back_inserter(ids));
    for (const auto& [id, row] : CreateCharacterTemplates)
        if (row->Part == static_cast<std::int32_t>(part) && row->Sex == gender &&
            std::ranges::count(ids, id) > 0)
            return row;
    return nullptr;
}

// Draws from a generator of its own. Callers that need a repeatable outfit pass theirs to the
// other overload.
Ref<IMatchTables::AvatarMap> GameDataManager::GetRandomAvatar() const {
    Random random;
    return GetRandomAvatar(random);
}

// Dresses the default skeleton with four random pieces, then may exchange the skeleton for a
// costume. The order of the draws is part of the result: with a seeded generator, another order
// gives other outfits.
Ref<IMatchTables::AvatarMap> GameDataManager::GetRandomAvatar(Random& random) const {
    auto avatar = MakeRef<AvatarMap>();
    avatar->Add(AvatarPart::Skeleton, DefaultSkeleton);
    for (const AvatarPart part : {AvatarPart::Hair, AvatarPart::Head, AvatarPart::Body, AvatarPart::Lower}) {
        // Needs at least one piece for each of the four parts, as the index is drawn from their
        // count.
        const ArrayList<std::uint32_t>& pieces = avatarPartToTidMap_[part];
        avatar->Add(part, pieces[random.Next(pieces.Count())]);
    }
    const Ref<Rows::Common> percent = GetCommon("CostumePercent");
    const auto* const costumes = avatarPartToTidMap_.Find(AvatarPart::Skeleton);
    // Value1 is a chance in percent: at 30, the draws 0 to 29 bring a costume. Put replaces the
    // default skeleton that was added above. Without the setting or any list of costumes the test
    // ends early and uses up no draw.
    if (percent != nullptr && costumes != nullptr && random.Next(100) < percent->Value1)
        avatar->Put(AvatarPart::Skeleton, (*costumes)[random.Next(costumes->Count())]);
    return avatar;
}

// Adds up the points of the pieces, unless the skeleton has points itself: then these alone count.
// Pieces of 10 and 20 make 30, but with a skeleton of 50 the result is 50, wherever it stands in
// the map. Ids without a row are passed over.
std::int32_t GameDataManager::GetAvatarValue(const AvatarMap& avatar) const {
    std::int32_t value = 0;
    for (const auto& [part, id] : avatar) {
        const Ref<Rows::Avatar> row = GetAvatarTemplate(id);
        if (row == nullptr) continue;
        if (part != AvatarPart::Skeleton)
            value += row->FukuPoint;
        else if (row->FukuPoint != 0)
            return row->FukuPoint;
    }
    return value;
}

std::int32_t GameDataManager::GetAvatarSex(const AvatarMap& avatar) const {
    std::uint32_t id = avatar[AvatarPart::Skeleton];
    // The default skeleton is worn by any outfit without a costume, so the head has to tell the
    // sex instead.
    if (id == DefaultSkeleton) id = avatar[AvatarPart::Head];
    const Ref<Rows::Avatar> row = GetAvatarTemplate(id);
    return row != nullptr ? row->Sex : 0;
}

// Reads the ten-thousands digit of the id: 1210005 % 100000 is 10005, and 10005 / 10000 is 1. No
// row is needed, so this also works for ids that are in no table.
std::int32_t GameDataManager::GetGenderByID(std::uint32_t templateID) {
    return static_cast<std::int32_t>(templateID % 100000 / 10000);
}

bool GameDataManager::IsAvatarShow(std::int32_t avatarId, std::string_view UITag) const {
    const Ref<Rows::AvatarShowConfig> row = AvatarShowTemplates.Get(avatarId);
    // Compares whole entries of the list: with "Bag;Shop", the tag "Shop" is found but "Sho" is
    // not.
    return row != nullptr && std::ranges::count(CUtils::Split(row->UITypeList, ';'), UITag) > 0;
}

// ---- Names

std::string GameDataManager::RandomFirstName() const {
    return Lang(DrawName(NameTemplates)->FirstName);
}

std::string GameDataManager::RandomNameBySex(std::int32_t sex) const {
    return Lang(ServerRandomNameBySex(sex));
}

// Returns the name as the sheet has it. RandomNameBySex passes the same draw through Lang.
Text GameDataManager::ServerRandomNameBySex(std::int32_t sex) const {
    return DrawName(GetAllSecondNameBySex(sex))->Name;
}

Text GameDataManager::GetNameColorByItemId(std::int32_t ItemId) const {
    const auto row = First(NameColorTemplates, [&](const auto& color) { return color.ItemId == ItemId; });
    return row != nullptr ? row->Color : nullptr;
}

// ---- Ranks and levels

Ref<Rows::Segment> GameDataManager::GetSegment(std::int32_t score) const {
    // MinScore belongs to the segment and MaxScore to the next one: with 100 to 200 and 200 to
    // 300, a score of 200 lands in the second. A score outside all ranges gets the last row, so
    // the order in the file matters.
    const auto row = First(SegmentTemplate, [&](const Rows::Segment& segment) {
        return segment.MinScore <= score && score < segment.MaxScore;
    });
    return row != nullptr ? row : LastOf(SegmentTemplate);
}

Ref<Rows::Segment> GameDataManager::GetSegmentByLv(std::int32_t lv) const {
    const auto row = First(SegmentTemplate, [&](const Rows::Segment& segment) { return segment.Lv == lv; });
    return row != nullptr ? row : LastOf(SegmentTemplate);
}

// Null when no segment has this BigLv, which GetInvitableSegments uses to notice the ends of the
// ladder.
Ref<Rows::Segment> GameDataManager::GetMaxInBigLevelSeg(std::int32_t bigLv) const {
    Ref<Rows::Segment> best;
    for (const auto& row : SegmentTemplate.Values())
        if (row->BigLv == bigLv && (best == nullptr || row->Lv > best->Lv)) best = row;
    return best;
}

Ref<Rows::Segment> GameDataManager::GetMinInBigLevelSeg(std::int32_t bigLv) const {
    Ref<Rows::Segment> best;
    for (const auto& row : SegmentTemplate.Values())
        if (row->BigLv == bigLv && (best == nullptr || row->Lv < best->Lv)) best = row;
    return best;
}

// Reaches one big level down and one up, but only to the nearest segment of each. From BigLv 3
// that is the highest Lv of BigLv 2 and the lowest Lv of BigLv 4. Where there is no such
// neighbour, the player's own segment is the limit.
std::pair<Ref<Rows::Segment>, Ref<Rows::Segment>> GameDataManager::GetInvitableSegments(
    std::int32_t score) const {
    const auto own = GetSegment(score);
    const auto lowest = GetMaxInBigLevelSeg(own->BigLv - 1);
    const auto highest = GetMinInBigLevelSeg(own->BigLv + 1);
    return {lowest != nullptr ? lowest : own, highest != nullptr ? highest : own};
}

// Takes each level's Exp off the total until the rest no longer fills a level. With 100, 200 and
// 300, a total of 250 leaves 150 after the first level and gives the second row with 150 of 200.
// The table must have rows.
GameDataManager::LevelProgress GameDataManager::GetLevelAndExpByExp(std::int64_t exp) const {
    const Rows::Level& last = *LevelTemplates[LevelTemplates.Count() - 1];
    for (const Ref<Rows::Level>& row : LevelTemplates) {
        if (exp < row->Exp) return {row->Id, exp, row->Exp};
        // The last level is not taken off, so experience beyond it stays visible: with the same
        // rows, 700 gives the third with 400 of 300.
        if (row.Get() != &last) exp -= row->Exp;
    }
    return {last.Id, exp, last.Exp};
}

// Compares the whole amount with Exp and takes nothing off on the way. An amount that no row
// exceeds gives the Id of the last row.
std::int32_t GameDataManager::GetLevelByExp(std::int64_t exp) const {
    if (exp < 0) return 1;
    for (const Ref<Rows::Level>& row : LevelTemplates)
        if (row->Exp > exp) return row->Id;
    return LevelTemplates[LevelTemplates.Count() - 1]->Id;
}

// ---- Clubs

std::int32_t GameDataManager::GetLevelByScore(std::uint32_t score) const {
    // Counts the thresholds that the score has reached, so they must be in ascending order. With
    // 0, 100 and 300, a score of 150 gives 2.
    std::int32_t level = 0;
    for (const std::int32_t from : LevelToScoreDic.Values()) {
        // The score is widened to 64 bits because a value above the signed 32-bit range would
        // otherwise compare wrongly with the signed threshold.
        if (from > std::int64_t{score}) break;
        ++level;
    }
    return level;
}

// Takes the first icon and the first background, so there must be at least one logo of either
// type.
std::pair<std::int32_t, std::int32_t> GameDataManager::GetDefauleLogo() const {
    return {GetClubLogosByType(Rows::ClubIconType::logoIcon)[0]->Id,
            GetClubLogosByType(Rows::ClubIconType::logoBg)[0]->Id};
}

Ref<Rows::QuenRankingReward> GameDataManager::GetConfigByRank(std::int32_t rank) const {
    return First(QuenRankingRewardsTemplate, CoversRank(rank));
}

// ---- Courses and matches

Text GameDataManager::GetRandomMaps(std::int32_t matchMapId) const {
    const Ref<Rows::T_MatchMap> row = GetMatchMap(matchMapId);
    return row != nullptr ? row->RandomMaps : nullptr;
}

// A map without a row counts as suitable.
bool GameDataManager::IsForAI(std::int32_t mapId) const {
    const Ref<Rows::Map> row = GetMapTemplate(mapId);
    return row == nullptr || row->AISuitability != 0;
}

Ref<Rows::MatchRandom> GameDataManager::GetMatchRandomByRoleLevel(std::int32_t roleLevel) const {
    return First(MatchRandomTemplate, [&](const auto& row) { return IsWithin(row.Level, roleLevel); });
}

Ref<Rows::MatchRandom> GameDataManager::GetMatchRandomByRoleLevelAndELO(std::int32_t roleLevel,
                                                                        std::int32_t roleELO) const {
    // Both ranges must fit. If rows overlap, the earlier one wins.
    return First(MatchRandomTemplate, [&](const auto& row) {
        return IsWithin(row.Elo, roleELO) && IsWithin(row.Level, roleLevel);
    });
}

Text GameDataManager::RandomBgm(std::int32_t id, Random* random) const {
    const Ref<Rows::Map> row = GetMapTemplate(id);
    if (row == nullptr) return nullptr;
    // Without a generator from the caller, the seed is the minute of the day in UTC. Calls for the
    // same map within one minute thus agree on the music without exchanging anything.
    Random ofThisMinute(static_cast<std::uint64_t>(DateTime::UtcNow().TimeOfDay().TotalMinutes()));
    return (*row->BGM)[(random != nullptr ? *random : ofThisMinute).Next(row->BGM->Count())];
}

bool GameDataManager::CanTeamPlay(std::int32_t teamTemplate, Info::GameMode mode) const {
    using Info::GameMode;
    enum Type : std::int32_t { Race = 1, Curling, ClubRace, ClubCurling };
    const auto kind = GetGameTeamTemplate(teamTemplate);
    if (kind == nullptr) return false;
    // Comes before the look at Type, since the team of a cup may only play grand prix modes,
    // whatever its Type says.
    if (CupOf(*this, teamTemplate) != nullptr) return IsGrandPrix(mode);
    switch (kind->Type) {
        case Race:
            return mode == GameMode::REST || mode == GameMode::RANK;
        case Curling:
            return mode == GameMode::CURLING;
        case ClubRace:
            return mode == GameMode::CLUB;
        case ClubCurling:
            return mode == GameMode::CLUBCURLING;
        default:
            return false;
    }
}

// ---- Grand prix

ArrayList<Ref<Rows::PrixReward>> GameDataManager::GetPrixRewards(std::int32_t gameId,
                                                                 std::int32_t rank) const {
    // Collects all rows that cover the rank, as a rank may earn several rewards.
    // GetPrixSigngleRewards stops at the first.
    ArrayList<Ref<Rows::PrixReward>> found;
    for (const Ref<Rows::PrixReward>& row : PrixRewards.Get(gameId))
        if (CoversRank(rank)(*row)) found.Add(row);
    return found;
}

Ref<Rows::SingleReward> GameDataManager::GetPrixSigngleRewards(std::int32_t gameId, std::int32_t rank) const {
    for (const Ref<Rows::SingleReward>& row : SingleRewards.Get(gameId))
        if (CoversRank(rank)(*row)) return row;
    return nullptr;
}

Text GameDataManager::GetPrixGameCodeByGameId(std::int32_t id) const {
    // The code is read from the rewards of the winner, so a cup without a reward for rank 1 gives
    // an empty text.
    const ArrayList<Ref<Rows::PrixReward>> rewards = GetPrixRewards(id, 1);
    return rewards.Count() > 0 ? rewards[0]->KeyCode : "";
}

Ref<Rows::PrixBanner> GameDataManager::GetPrixBannerByCode(std::string_view Code) const {
    return First(PrixBannerTemplates, [&](const Rows::PrixBanner& row) { return row.Code == Code; });
}

bool GameDataManager::IsPrixGameStart(std::int32_t Id) const {
    const Ref<Rows::PrixGame> row = PrixGameTemplates.Get(Id);
    std::int64_t start = 0;
    // The start is kept as text with the seconds since 1970 in UTC. An unknown cup or a text that
    // is no number counts as not started.
    if (row == nullptr || !TryParseNumber(row->PrixStartTime, start)) return false;
    return (DateTime::UtcNow() - DateTime(1970, 1, 1)).TotalSeconds() > static_cast<double>(start);
}

Ref<Rows::ThroughCar> GameDataManager::GetThroughCar() const {
    return First(ThroughCarTemplates, [](const Rows::ThroughCar& row) { return row.Open == 1; });
}

// ---- Story and first steps

std::int32_t GameDataManager::GetIndexInLevelPoint(std::int32_t levelId, std::int32_t pointId) const {
    const Ref<Rows::T_StoryLevel> level = GetStoryLevel(levelId);
    if (level == nullptr) return -1;
    const auto found = std::ranges::find(*level->LevelPoints, pointId);
    return found != level->LevelPoints->end() ? static_cast<std::int32_t>(found - level->LevelPoints->begin())
                                              : -1;
}

// Goes to the next step of the block, or else to the first step of the guide's next block. If
// block 7 has the steps 70 and 71 and block 9 has 90, then 70 leads to 71, 71 to 90 in block 9,
// and 90 to a default place, which ends the guide.
GameDataManager::GuidePlace GameDataManager::GetNext(std::int32_t stepId, std::int32_t blockId,
                                                     std::int32_t guideId) const {
    if (const auto block = GetGuildeBlock(blockId))
        if (const std::int32_t* const step = NextIn(*block->Steps, stepId)) return {*step, blockId, guideId};
    if (const auto guide = GetGuide(guideId)) {
        if (const std::int32_t* const next = NextIn(*guide->Blocks, blockId)) {
            const auto block = GetGuildeBlock(*next);
            // A next block without steps ends the search; the blocks behind it are not tried.
            if (block != nullptr && block->Steps != nullptr && block->Steps->Count() > 0)
                return {(*block->Steps)[0], *next, guideId};
        }
    }
    return {};
}

// Gives 0 for an unknown block as well as for an empty one.
std::int32_t GameDataManager::GetFirstStepId(std::int32_t blockId) const {
    const Ref<Rows::T_GuideBlock> block = GetGuildeBlock(blockId);
    return block != nullptr && block->Steps->Count() > 0 ? (*block->Steps)[0] : 0;
}

// ---- Tasks, activities, settings, badges

Ref<Rows::QuenActivityTaskOpen> GameDataManager::GetActivityTaskOpen(std::int32_t activityId,
                                                                     std::int32_t day) const {
    // The days lie in a table of their own for each activity, so the activity has to be found
    // first.
    const auto* const days = ActivityTaskOpenTemplate.Find(activityId);
    return days != nullptr ? days->Get(day) : nullptr;
}

Ref<Rows::T_Flag> GameDataManager::GetFlagByKey(std::string_view key) const {
    return First(FlagTemplates, [&](const Rows::T_Flag& row) { return row.FlagKey == key; });
}

Ref<Rows::T_Flag> GameDataManager::GetRedPointFlagByKey(std::string_view key) const {
    return First(RedPointFlagTemplates, [&](const Rows::T_Flag& row) { return row.FlagKey == key; });
}

Ref<Rows::RedPoint> GameDataManager::GetRedPointByTypeAndTag(std::int32_t type, std::string_view tag) const {
    return First(RedPointTemplate,
                 [&](const Rows::RedPoint& row) { return row.Type == type && row.Tag == tag; });
}

Ref<Rows::Function> GameDataManager::GetFunction(std::string_view uiTag) const {
    return First(FunctionTemplate, [&](const Rows::Function& row) { return row.ShowUITag == uiTag; });
}

// An unknown id gives an empty text, not null, so the result can be shown without a test.
Text GameDataManager::GetAlertConstans(std::int32_t id) const {
    const Text* const content = AlertConstants.Find(id);
    return content != nullptr ? *content : "";
}

// ---- Keys of flags

std::string GameDataManager::GetStoryLevelIdKey(std::int32_t id) {
    return Format("fstoryLevelIdFlagKey_{0}", id);
}

// The underscore between the numbers keeps the keys apart: 1 and 23 give "1_23", while 12 and 3
// give "12_3".
std::string GameDataManager::GetStoryLevelRewardKey(std::int32_t levelPointId, std::int32_t condIndex) {
    return Format("fstoryLevelRewardKey_{0}_{1}", levelPointId, condIndex);
}

std::string GameDataManager::GetStoryLevelPointVisitKey(std::int32_t levelPointId) {
    return Format("fstoryLevelPointVisitFlagKey_{0}", levelPointId);
}

std::string GameDataManager::GetSkillFlagKey(std::int32_t id) {
    return Format("{0}{1}", SkillFlagKey, id);
}

// Undoes GetSkillFlagKey: "fQuenSkillFlag_12" becomes "12". The id stays a text.
std::string GameDataManager::GetOriginIdByFlagKey(std::string_view key) {
    return CUtils::ReplaceAll(key, SkillFlagKey, "");
}

}  // namespace Kavra::Data
