#include "app/screens/story/StoryMap.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/StoryModeModule.h"
#include "framework/core/util/Format.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kui::Vector2;
using Varnis::Task;

namespace {

constexpr float kScreen = 1920;

Kavra::Client::Modules::StoryModeModule& Story() {
    return *GameGlobal::Client()->StoryModeModule;
}

Kui::Ref<Kui::Loader> PictureAt(const std::string& name, const Vector2& corner, const Vector2& size) {
    const auto picture = Kui::MakeRef<Kui::Loader>();
    picture->SetFill(Kui::Fill::Stretch);
    picture->SetIcon(Utilities::GetItemUrl(UITag::StoryMode, name));
    picture->SetSize(size);
    picture->SetPosition(corner);
    return picture;
}

// Null when the design tables do not have the position.
const Varnis::Array<float>* PositionOf(std::int32_t id) {
    const auto row = GameDataManager::Instance().GetStoryPosition(id);
    return row && row->Position && row->Position->Count() >= 2 ? row->Position.Get() : nullptr;
}

}  // namespace

// ---- What is there

void StoryMap::OnAwake() {
    const auto level = GameDataManager::Instance().GetStoryLevel(StoryConditions::kLevel);
    if (!level) return Log().Error("No sheet has the map of the story");
    std::vector<Vector2> points;
    for (const std::int32_t id : *level->LinePoints)
        if (const auto* const position = PositionOf(id)) {
            corners_.push_back(id);
            points.emplace_back((*position)[0], (*position)[1]);
        }
    path_ = StoryPath(std::move(points));
    AddSpots(*level);
    AddSea(*level->MapBackground);
    View()->On(Kui::Events::TouchBegin).Add([this] { isFollowed_ = false; });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Learn(); });
}

// The sea is as many screens wide as the places need. If there are fewer pictures, they repeat.
void StoryMap::AddSea(const Varnis::Array<Varnis::Text>& pictures) {
    const auto land = Part<Kui::Component>("land"), sea = land->Child<Kui::Component>("mapBackgroundComp");
    float end = 1;
    for (const Spot& spot : spots_) end = std::max(end, spot.Position.X);
    const int screens = static_cast<int>(std::ceil(end / kScreen));
    land->SetSize({kScreen * static_cast<float>(screens), land->Size().Y});
    for (int i = 0; i < screens && pictures.Count() > 0; ++i)
        sea->AddChild(PictureAt(std::string(pictures[i % pictures.Count()]), {kScreen * i, 0},
                                {kScreen, land->Size().Y}));
}

void StoryMap::AddSpots(const Kavra::Data::Table::Data::T_StoryLevel& level) {
    const auto content = Part<Kui::Component>("land/places");
    for (const std::int32_t id : *level.LevelPoints) {
        const StoryPlace place = GameDataManager::Instance().GetStoryLevelPoint(id);
        const auto* const position = place ? PositionOf(place->Point) : nullptr;
        const auto view = position ? Utilities::GetGComponent(UITag::StoryMode, "place") : nullptr;
        if (!view) {
            Log().Warn("The map has no room for place " + std::to_string(id));
            continue;
        }
        const int index = static_cast<int>(spots_.size());
        const auto corner = std::ranges::find(corners_, place->Point);
        spots_.push_back(
            {.Place = place,
             .Position = {(*position)[0], (*position)[1]},
             .Corner = corner != corners_.end() ? static_cast<int>(corner - corners_.begin()) : -1,
             .View = view});
        view->SetName("levelPoint" + std::to_string(index));
        // The figure stands on this point of the picture.
        view->SetPivot({0.5f, 144 / view->Size().Y}, true);
        view->SetPosition(spots_.back().Position);
        view->Child("nameTxt")->SetText(Lang(place->Name));
        content->AddChild(view);
        OnTap(view, [this, index] { Tap(index); });
    }
}

Task<> StoryMap::Refresh() {
    ShowOwnFigure(Walker());
    ShowPlaces();
    Stand(false);
    return Learn();
}

// How far the player has come.
Task<> StoryMap::Learn() {
    // First, since the player may open the page of his medals meanwhile.
    co_await Here(Story().RefreshLevelData(StoryConditions::kLevel));
    const auto character = GameGlobal::CharacterModule();
    const auto profile = co_await Here(character->GetOtherPlayerDetailInfo(character->GetUuid()));
    if (profile) mostPoints_ = profile->MaxSegment;
    ShowPlaces();
    Known();
    if (here_ >= 0) co_return;
    // The last place that is open.
    const auto next =
        std::find_if(spots_.rbegin(), spots_.rend(), [](const Spot& spot) { return spot.IsOpen; });
    if (next != spots_.rend()) StandAt(next->Place->Id);
}

std::vector<Kavra::Data::StoryNeed> StoryMap::NeedsOf(const StoryPlace& place) const {
    return Kavra::Data::NeedsOf(GameDataManager::Instance(), *place,
                                {.IsClear = [](std::int32_t before) { return Story().IsLevelClear(before); },
                                 .Level = GameGlobal::CharacterModule()->GetLevelAndExp().Level,
                                 .MostPoints = mostPoints_});
}

void StoryMap::ShowPlaces() {
    const Spot* locked = nullptr;
    for (Spot& spot : spots_) {
        ShowSpot(spot, here_ >= 0 && &spot == &spots_[static_cast<std::size_t>(here_)]);
        if (!spot.IsOpen && !locked) locked = &spot;
    }
    ShowLock(locked);
    ShowPath();
}

void StoryMap::ShowSpot(Spot& spot, bool isHere) {
    const auto& place = *spot.Place;
    spot.IsOpen = std::ranges::all_of(NeedsOf(spot.Place), &Kavra::Data::StoryNeed::IsMet);
    const State state = isHere                           ? Current
                        : !spot.IsOpen                   ? Locked
                        : Story().IsLevelClear(place.Id) ? Cleared
                                                         : Open;
    spot.View->Controller("showIconState")->Select(state);
    spot.View->Child("iconLoader")
        ->SetIcon(Utilities::GetItemUrl(UITag::Common2, state == Locked ? place.LockIcon : place.Icon));
    const auto stars = spot.View->Child<Kui::List>("starList");
    const int earned = Story().GetLevelPointStar(place.Id)->Count();
    stars->SetCount(place.RewardCond->Count());
    for (int i = 0; i < stars->Count(); ++i) stars->RowAt(i)->Controller("showClear")->Select(i < earned);
}

// Shows the conditions of the first closed place.
void StoryMap::ShowLock(const Spot* spot) {
    const auto panel = Part<Kui::Component>("land/condComp");
    panel->SetVisible(spot != nullptr);
    if (!spot) return;
    std::string lines;
    int number = 0;
    for (const Kavra::Data::StoryNeed& need : NeedsOf(spot->Place)) {
        if (need.Words == 0) continue;
        if (number > 0) lines += '\n';
        const std::string line = Lang("{0}、{1}", ++number, need.Text(GameDataManager::Instance()));
        lines += need.IsMet
                     ? Varnis::Format("[color=#8FD3FF]{0}[/color]  <img src='{1}' width='32' height='32'/>",
                                      line, Utilities::GetItemUrl(UITag::Common, "tick"))
                     : line;
    }
    const auto text = panel->Child("condTxt");
    text->SetText(lines);
    constexpr float kAround = 32, kBelowPlace = 188;
    panel->SetSize(text->Size() + Vector2(2 * kAround, 2 * kAround));
    panel->SetPosition(spot->Position + Vector2(-panel->Size().X / 2, kBelowPlace));
}

// The path has planks up to each open place, and stones to the others.
void StoryMap::ShowPath() {
    std::vector<bool> whole;
    for (int piece = 0; piece + 1 < static_cast<int>(corners_.size()); ++piece) {
        const Spot* next = nullptr;
        for (const Spot& spot : spots_)
            if (spot.Corner > piece && (!next || spot.Corner < next->Corner)) next = &spot;
        whole.push_back(next && next->IsOpen);
    }
    if (whole == whole_) return;
    whole_ = std::move(whole);
    const auto content = Part<Kui::Component>("land/lineContent");
    content->RemoveAllChildren(true);
    struct Piece {
        const char* Picture;
        Vector2 Size;
        float Apart;  // from the middle of one to the middle of the next
    };
    const Piece plank{"plank", {28, 76}, 32}, stone{"stone", {40, 36}, 64};
    for (std::size_t i = 0; i < whole_.size(); ++i) {
        const float begin = static_cast<float>(i), length = path_.Length(begin, begin + 1);
        const auto& [picture, size, apart] = whole_[i] ? plank : stone;
        const int count = std::max(1, static_cast<int>(length / apart));
        for (int k = 0; k < count; ++k) {
            const float place = begin + (static_cast<float>(k) + 0.5f) / static_cast<float>(count);
            const Vector2 middle = path_.At(place), way = path_.At(place + 0.01f) - path_.At(place - 0.01f);
            const auto piece = PictureAt(picture, middle - size / 2, size);
            piece->SetPivot({0.5f, 0.5f});
            if (whole_[i]) piece->SetRotation(std::atan2(way.Y, way.X) * 180 / std::numbers::pi_v<float>);
            content->AddChild(piece);
        }
    }
}

// ---- The player

void StoryMap::SayWhatIsMissing(const StoryPlace& place) const {
    const auto needs = NeedsOf(place);
    const auto missing = std::ranges::find(needs, false, &Kavra::Data::StoryNeed::IsMet);
    if (missing != needs.end())
        FloatingTipsManager::Instance().Fire(missing->Text(GameDataManager::Instance()));
}

void StoryMap::Tap(int spot) {
    const Spot& wish = spots_[static_cast<std::size_t>(spot)];
    if (!wish.IsOpen) return SayWhatIsMissing(wish.Place);
    if (does_ == Jumps) return;
    if (does_ == Walks) {
        if (spot == here_) Begin(Jump());
        return;
    }
    // Cancels the page that would open for the last place.
    ++ways_;
    if (spot == here_)
        Arrived(wish.Place);
    else
        WalkTo(spot);
}

void StoryMap::WalkTo(int spot) {
    constexpr float kSpeed = 150;          // units a second
    constexpr double kLongestSeconds = 6;  // a longer way is walked faster
    const int from = here_ >= 0 ? spots_[static_cast<std::size_t>(here_)].Corner : -1;
    const int to = spots_[static_cast<std::size_t>(spot)].Corner;
    here_ = spot;
    if (from < 0 || to < 0) return Begin(Jump());
    does_ = Walks;
    isFollowed_ = true;
    const auto begin = static_cast<float>(from), end = static_cast<float>(to);
    Figure(Walker()).CrossFade("Match_Walk");
    Kui::Root::Current()
        .Tweens()
        .Start(begin, end, std::min<double>(path_.Length(begin, end) / kSpeed, kLongestSeconds))
        .SetEase(Kui::Ease::Linear)
        .SetTarget(Walker())
        .OnStep([this](float corner) { WalkOn(corner); })
        .OnEnd([this] { Begin(Arrive()); });
}

void StoryMap::WalkOn(float corner) {
    const Vector2 position = path_.At(corner), way = position - Walker()->Position();
    Walker()->SetPosition(position);
    if (const auto& view = Figure(Walker()).RoleFakeObject(); view && way != Vector2())
        view->SetRotationY(std::atan2(-way.X, way.Y) * 180 / std::numbers::pi_v<float>);
    if (isFollowed_) Follow(position);
}

Task<> StoryMap::Jump() {
    StopWalking();
    does_ = Jumps;
    Figure(Walker()).CrossFade("MatchSuccessful");
    co_await Here(Utilities::Delay(0.7f));
    Stand(true);
    co_await Here(Utilities::Delay(0.75f));
    co_await Here(Arrive());
}

Task<> StoryMap::Arrive() {
    does_ = Stands;
    const int way = ++ways_;
    Figure(Walker()).CrossFade("f_idle");
    Stand(true);
    ShowPlaces();
    co_await Here(Utilities::Delay(1));
    // Another way may have begun meanwhile.
    if (way == ways_) Arrived(spots_[static_cast<std::size_t>(here_)].Place);
}

void StoryMap::StopWalking() {
    Kui::Root::Current().Tweens().StopAll(*Walker());
}

// Puts the figure on its place, facing the player, and scrolls there. `moves` scrolls smoothly; taps do
// nothing meanwhile.
void StoryMap::Stand(bool moves) {
    Walker()->SetVisible(here_ >= 0);
    if (here_ < 0) return;
    const Vector2 position = spots_[static_cast<std::size_t>(here_)].Position;
    Walker()->SetPosition(position);
    if (const auto& view = Figure(Walker()).RoleFakeObject()) view->SetRotationY(0);
    CentreOn(position, moves);
}

void StoryMap::StandAt(std::int32_t pointId) {
    const auto spot = std::ranges::find(spots_, pointId, [](const Spot& one) { return one.Place->Id; });
    if (spot == spots_.end()) return;
    StopWalking();
    does_ = Stands;
    here_ = static_cast<int>(spot - spots_.begin());
    Stand(false);
    ShowPlaces();
}

void StoryMap::CentreOn(const Vector2& position, bool moves) {
    View()->Scrolling()->ScrollTo({position.X - View()->Size().X / 2, 0}, moves);
}

// Follows smoothly, by a part of the distance in each step.
void StoryMap::Follow(const Vector2& position) {
    constexpr float kShare = 0.1f;
    const Vector2 place = View()->Scrolling()->Place(), view = View()->Size();
    CentreOn(place + view / 2 + (position - view / 2 - place) * kShare, false);
}

void StoryMap::OnHide() {
    StopWalking();
    does_ = Stands;
}

}  // namespace Quen
