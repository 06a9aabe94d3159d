#include "app/screens/hud/GamePlayerName.h"

#include <algorithm>
#include <cmath>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/core/GameGlobal.h"
#include "app/screens/hud/ScreenPlaces.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using Fight::FightBase;
using Kui::Vector2;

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

// Each member once, and nobody whom the battle cannot know.
void GamePlayerName::NameMembers() {
    for (const Label& label : labels_) label.View->SetVisible(false);
    labels_.clear();
    named_ = GameGlobal::Client()->GameDataModule->GameMatchRoom;
    if (!named_ || !named_->GameMembers) return;
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const auto self = ToDigitId(GameGlobal::CharacterModule()->GetDigitId());
    for (const auto& member : *named_->GameMembers) {
        if (labels_.size() == kMostNames) return;
        const auto id = member && member->Role ? ToDigitId(member->Role->digitID) : std::nullopt;
        if (!id || std::ranges::find(labels_, *id, &Label::Id) != labels_.end()) continue;
        const Kui::Ref<Kui::Component>& view = topNameList_[labels_.size()];
        Label label{view, *id, view->Child<Kui::TextField>("name0")};
        const bool isTeammate = controller && controller->Standings.IsTeammate(*id);
        label.View->Controller("type")->Select(id == self ? 1 : isTeammate ? 2 : 0);
        label.View->SetSortingOrder(id == self ? 1 : 0);  // above all others
        label.Name->SetText(PlayerNames::Of(*member));
        label.Size = label.Name->TextSize();
        labels_.push_back(label);
    }
}

void GamePlayerName::OnUpdate(float seconds) {
    if (!IsVisible()) return;
    if (named_ != GameGlobal::Client()->GameDataModule->GameMatchRoom) NameMembers();
    for (Label& label : labels_) isWeedOut_ ? WeekOutShowName(label) : ShowCommonName(label, seconds);
    MakeRoom(seconds);
}

void GamePlayerName::MakeRoom(float seconds) {
    // Who has his name keeps it for a while when others come nearer, so that names don't flicker.
    constexpr float patience = 1.5F, gap = 12, fadeSeconds = 0.15F;
    std::ranges::sort(labels_, {}, [](const Label& label) {
        return label.HasRoom ? label.Distance - patience : label.Distance;
    });
    for (auto label = labels_.begin(); label != labels_.end(); ++label) {
        if (!label->View->IsVisible()) continue;
        label->HasRoom = std::none_of(labels_.begin(), label, [&](const Label& nearer) {
            return nearer.HasRoom && nearer.View->IsVisible() &&
                   Touch(nearer, *label, label->HasRoom ? 0 : gap);
        });
        const float change = (label->HasRoom ? seconds : -seconds) / fadeSeconds;
        label->Name->SetAlpha(std::clamp(label->Name->Alpha() + change, 0.0F, 1.0F));
    }
}

bool GamePlayerName::Touch(const Label& one, const Label& other, float gap) {
    const Vector2 way = one.View->Position() - other.View->Position();
    const Vector2 size = (one.Size * one.View->Scale() + other.Size * other.View->Scale()) / 2;
    return std::abs(way.X) < size.X + gap && std::abs(way.Y) < size.Y + gap / 4;
}

void GamePlayerName::ShowCommonName(Label& label, float seconds) const {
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
    const float alpha = 1 - std::clamp((label.Distance - 5) / 20, 0.0F, 1.0F);
    if (std::abs(alpha - view.Alpha()) <= 0.01F) return;
    view.SetAlpha(alpha);
    view.SetScale(Vector2(std::clamp(alpha * 2, 0.0F, 1.0F)));
}

void GamePlayerName::WeekOutShowName(const Label& label) const {
    constexpr float kHeight = 2.9F;
    const auto& stands = GameManager::Instance().RolePlane();
    const auto stand = stands.find(label.Id);
    Vector2 place;
    const bool isOn =
        stand != stands.end() && stand->second.Plane &&
        FindPlace(*container_, stand->second.Plane->Transform().Position() + Engine::Vector3(0, kHeight, 0),
                  place);
    label.View->SetVisible(isOn);
    if (isOn) label.View->SetPosition(place - Vector2(0, 10));
}

bool GamePlayerName::FindPlace(const Kui::Component& parent, const Engine::Vector3& point, Vector2& place) {
    if (!Utilities::GetUIPosFrom3D(point, place)) return false;
    place = FromScreen(parent, place);
    return true;
}

}  // namespace Quen
