#include "app/screens/hud/GamePlayerName.h"

#include <algorithm>
#include <cmath>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/hud/ScreenPlaces.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "client/modules/GameDataModule.h"
#include "platform/lockstep/numbers/Floats.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/systems/ObjectLayer.h"

namespace Quen {

using Fight::FightBase;
using Kui::Vector2;

namespace {

// How many frames it takes to look for a floor above each runner. A ray for each in each frame is too slow.
constexpr int kTurns = 8;

}  // namespace

void GamePlayerName::Init() {
    container_ = gComp->Child<Kui::Component>("fullscreen_bg");
    for (std::size_t i = 0; i < topNameList_.size(); ++i) {
        auto& label = topNameList_[i] = Utilities::GetGComponent(UITag::GameHUD, "TopName");
        label->SetName("name" + std::to_string(i));
        label->SetVisible(false);
        container_->AddChild(label);
    }
    labels_.reserve(kMostNames);
}

void GamePlayerName::Show() {
    BaseHUDComp::Show();
    NameMembers();
}

void GamePlayerName::OnWeedOutShow() {
    isWeedOut_ = true;
    Show();
}

void GamePlayerName::Hide() {
    BaseHUDComp::Hide();
    labels_.clear();
    named_ = nullptr;
    for (const auto& label : topNameList_) {
        label->SetVisible(false);
        label->SetScale({1, 1});
        label->SetAlpha(1);
    }
    isWeedOut_ = false;
}

// Gives each member one label. Members whose id the battle cannot know are left out.
void GamePlayerName::NameMembers() {
    for (const Label& label : labels_) label.View->SetVisible(false);
    labels_.clear();
    named_ = GameGlobal::Client()->GameDataModule->GameMatchRoom;
    if (!named_ || !named_->GameMembers) return;
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const int self = OwnDigitId();
    Varnis::Text ownTeam;
    for (const auto& member : *named_->GameMembers)
        if (member && member->Role && ToDigitId(member->Role->digitID) == self) ownTeam = member->GameTeamId;
    const int ownSide = controller ? controller->Standings.GetTeamIndex(self) : 0;
    for (const auto& member : *named_->GameMembers) {
        if (labels_.size() == kMostNames) return;
        const auto id = member && member->Role ? ToDigitId(member->Role->digitID) : std::nullopt;
        if (!id || std::ranges::find(labels_, *id, &Label::Id) != labels_.end()) continue;
        const Kui::Ref<Kui::Component>& view = topNameList_[labels_.size()];
        Label label{view, *id, view->Child<Kui::TextField>("name0"), view->Child("mate")};
        const bool isTeammate = (!ownTeam.IsNullOrEmpty() && member->GameTeamId == ownTeam) ||
                                (controller && controller->Standings.IsTeammate(*id));
        label.IsOurs = id == self || isTeammate;
        // In a game of two sides, the colour is that of the side, also for friends.
        const bool isOwn = id == self;
        const int side = controller ? controller->Standings.GetTeamIndex(*id) : 0;
        label.View->Controller("type")->Select(side == 1    ? (isOwn ? "own_blue" : "blue")
                                               : side == 2  ? (isOwn ? "own_red" : "red")
                                               : isOwn      ? "own"
                                               : isTeammate ? "team"
                                                            : "others");
        label.View->SetSortingOrder(isOwn ? 1 : 0);  // drawn above all others
        label.Name->SetText(PlayerNames::Of(*member));
        label.Size = label.Name->TextSize();
        const bool isMate = !isOwn && (side > 0 ? side == ownSide : isTeammate);
        label.Mate->SetVisible(isMate);
        if (isMate) MarkMate(label);
        labels_.push_back(label);
    }
}

// Puts the mark before the first letter. The name stays over the middle of the head.
void GamePlayerName::MarkMate(Label& label) {
    constexpr float gap = 4;
    const float width = label.Mate->Size().X + gap;
    const float left = label.Name->Position().X + (label.Name->Size().X - label.Size.X) / 2;
    label.Mate->SetPosition({left - width, label.Mate->Position().Y});
    label.Size.X += 2 * width;
}

void GamePlayerName::OnUpdate(float seconds) {
    if (!IsVisible()) return;
    if (named_ != GameGlobal::Client()->GameDataModule->GameMatchRoom) NameMembers();
    watched_ = std::nullopt;
    turn_ = (turn_ + 1) % kTurns;
    for (Label& label : labels_) isWeedOut_ ? WeekOutShowName(label) : ShowCommonName(label, seconds);
    MakeRoom(seconds);
}

void GamePlayerName::MakeRoom(float seconds) {
    // A visible name keeps its room for a while when others come a little nearer, so that names do not
    // flicker.
    constexpr float patience = 1.5F, gap = 12, fadeSeconds = 0.15F;
    constexpr int most = 6;
    std::ranges::sort(labels_, {}, [](const Label& label) {
        return label.HasRoom ? label.Distance - patience : label.Distance;
    });
    int count = 0;
    for (auto label = labels_.begin(); label != labels_.end(); ++label) {
        if (!label->View->IsVisible()) continue;
        const Area area = AreaOf(*label);
        const float room = label->HasRoom ? 0 : gap;
        const bool isInWay = label->Distance > 0 && watched_ && area.Touches(*watched_, room);
        label->HasRoom =
            count < most && !isInWay && !label->IsBelow &&
            std::none_of(labels_.begin(), label, [&](const Label& nearer) {
                return nearer.HasRoom && nearer.View->IsVisible() && area.Touches(AreaOf(nearer), room);
            });
        count += label->HasRoom ? 1 : 0;
        const float change = (label->HasRoom ? seconds : -seconds) / fadeSeconds;
        label->Name->SetAlpha(std::clamp(label->Name->Alpha() + change, 0.0F, 1.0F));
        label->Mate->SetAlpha(label->Name->Alpha());
    }
}

bool GamePlayerName::Area::Touches(const Area& other, float gap) const {
    return std::abs(Middle.X - other.Middle.X) < Half.X + other.Half.X + gap &&
           std::abs(Middle.Y - other.Middle.Y) < Half.Y + other.Half.Y + gap / 4;
}

GamePlayerName::Area GamePlayerName::AreaOf(const Label& label) {
    const Vector2 scale = label.View->Scale();
    const Vector2 middle = label.Name->Position() + label.Name->Size() / 2;
    return {label.View->Position() + middle * scale, label.Size * scale / 2};
}

std::optional<GamePlayerName::Area> GamePlayerName::FigureBelow(const Engine::Vector3& top) const {
    constexpr float height = 2, width = 1;
    Vector2 head, feet;
    if (!FindPlace(*container_, top, head) || !FindPlace(*container_, top - Engine::Space::Up * height, feet))
        return std::nullopt;
    const float half = std::abs(feet.Y - head.Y) / 2;
    return Area{(head + feet) / 2, {half * width / height, half}};
}

void GamePlayerName::ShowCommonName(Label& label, float seconds) {
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const auto anchorOf = [&](int id) -> const Engine::GameObject* {
        if (!controller) return nullptr;
        const auto found = controller->PlayerNamePos.find(id);
        return found != controller->PlayerNamePos.end() && found->second ? &*found->second : nullptr;
    };
    Kui::Component& view = *label.View;
    const Engine::GameObject* const anchor = anchorOf(label.Id);
    Vector2 place;
    const bool isOn =
        anchor && anchor->IsActive() && FindPlace(*container_, anchor->Transform().Position(), place);
    if (view.IsVisible() != isOn) {
        view.SetVisible(isOn);
        if (isOn) view.SetPosition(place);
    } else if (isOn) {
        const Vector2 target = place - Vector2(0, 10);
        view.SetPosition(view.Position() + (target - view.Position()) * std::clamp(seconds * 15, 0.0F, 1.0F));
    }
    const Engine::GameObject* const watched = isOn ? anchorOf(controller->curLookUUID) : nullptr;
    if (!watched) return;
    label.Distance =
        Engine::Vector3::Distance(watched->Transform().Position(), anchor->Transform().Position());
    if (label.Distance == 0) watched_ = FigureBelow(anchor->Transform().Position());
    if (label.Id % kTurns == turn_)
        label.IsBelow = IsFloorBetween(anchor->Transform().Position(), watched->Transform().Position());
    constexpr float clearUntil = 5, fadesOver = 20;  // metres
    const float alpha = 1 - std::clamp((label.Distance - clearUntil) / fadesOver, 0.0F, 1.0F);
    if (std::abs(alpha - view.Alpha()) <= 0.01F) return;
    view.SetAlpha(alpha);
    view.SetScale(Vector2(std::clamp(alpha * 2, 0.0F, 1.0F)));
}

// Whether the floor of the watched runner hides the lower one with the name at `name`.
bool GamePlayerName::IsFloorBetween(const Engine::Vector3& name, const Engine::Vector3& watched) {
    constexpr float lower = 2, middle = 1;  // metres; from the name down to the middle of the figure
    const Simulation::Frame* const frame = FightBase::PredictedFrame();
    const Engine::Transform& eye = FightBase::FightCtrl()->Camera.Control->RoleCamera()->Object().Transform();
    return frame && watched.Y - name.Y > lower &&
           frame->Physics().CastLine(Lockstep::ToFixed(name - Engine::Space::Up * middle),
                                     Lockstep::ToFixed(eye.Position()),
                                     Simulation::ObjectLayerMask::KccCollider);
}

void GamePlayerName::WeekOutShowName(Label& label) {
    constexpr float kHeight = 2.9F;
    const auto& stands = GameManager::Instance().RolePlane();
    const auto stand = stands.find(label.Id);
    const bool isThere = label.IsOurs && stand != stands.end() && stand->second.Plane;
    const Engine::Vector3 top =
        isThere ? stand->second.Plane->Transform().Position() + Engine::Space::Up * kHeight
                : Engine::Vector3();
    Vector2 place;
    const bool isOn = isThere && FindPlace(*container_, top, place);
    label.View->SetVisible(isOn);
    if (!isOn) return;
    label.View->SetPosition(place - Vector2(0, 10));
    label.Distance = label.Id == OwnDigitId() ? 0.0F : 1.0F;
    if (label.Distance == 0) watched_ = FigureBelow(top);
}

bool GamePlayerName::FindPlace(const Kui::Component& parent, const Engine::Vector3& point, Vector2& place) {
    if (!Utilities::GetUIPosFrom3D(point, place)) return false;
    place = FromScreen(parent, place);
    return true;
}

}  // namespace Quen
