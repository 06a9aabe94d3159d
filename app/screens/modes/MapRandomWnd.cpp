#include <algorithm>
#include <array>
#include <cmath>
#include <deque>

#include "app/battle/session/GameManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/hud/GameTransitionArgs.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;
using MapRow = Ref<Kavra::Data::Rows::Map>;

namespace {

constexpr int Item_Count = 6;
constexpr double kRoundTime = 0.15;          // seconds for the strip to move by one picture
constexpr double kCurrentChangeTime = 0.53;  // seconds between two pictures in the frame
constexpr float kStart = -484;
constexpr float kWayOfOne = 583;
constexpr float kBackAfter = 2.5f;
constexpr double kChosenTime = 1.5;  // seconds for the chosen course, before the curtain comes

// Pictures of the next round's possible courses roll by until the chosen one stays.
class MapRandomWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        strip_ = Part<Kui::Component>("items");
        OnEvent(EventConstants::OnCloseRandomMap, [this] { ShowChosen(); });
        OnEvent(EventConstants::OnEnterBattle, [this] { OpenCurtain(); });
        OnTap("backBtn", [this] {
            Close();
            LeaveBattle();
        });
    }
    Task<> Refresh() override {
        RollAnew();
        co_return;
    }
    void OnHide() override { Stop(); }

private:
    static Kui::Tweens& Tweens() { return Kui::Root::Current().Tweens(); }
    static Kavra::Client::Modules::GameDataModule& Data() { return *GameGlobal::GameDataModule(); }
    static MapRow ChosenMap() {
        return GameDataManager::Instance().GetMapTemplate(Data().CurrentRoundData.CurrentMapId);
    }

    void RollAnew() {
        Stop();
        maps_ = FindMaps();
        if (maps_.empty()) return;
        next_ = 0;
        shown_.clear();
        for (int i = 0; i < Item_Count; ++i) shown_.push_back(NextMap());
        ShowStrip();
        ShowInFrame(NextMap(), false);
        Roll();
        ChangeFrame();
        SetPage("showBack", 0);
        Tweens().Call(kBackAfter, [this] { ShowBack(); }).SetTarget(shared_from_this());
    }

    // All courses that the round can have, including the chosen one.
    static std::vector<MapRow> FindMaps() {
        const GameDataManager& tables = GameDataManager::Instance();
        std::vector<MapRow> maps;
        const auto room = Data().GameMatchRoom;
        const auto rounds =
            room && room->MatchRandomTemplate ? room->MatchRandomTemplate->MatchMapId : nullptr;
        const int round = GameManager::Instance().CurGroundCount();
        const auto row = rounds && round < rounds->Count() ? tables.GetMatchMap((*rounds)[round]) : nullptr;
        if (row)
            for (const std::string_view id : Varnis::CUtils::Split(row->RandomMapBanner.Str(), ';')) {
                std::int32_t number = 0;
                const MapRow map =
                    Varnis::TryParseNumber(id, number) ? tables.GetMapTemplate(number) : nullptr;
                if (map) maps.push_back(map);
            }
        if (const MapRow chosen = ChosenMap(); chosen && std::ranges::find(maps, chosen) == maps.end())
            maps.push_back(chosen);
        return maps;
    }
    const MapRow& NextMap() { return maps_[next_++ % maps_.size()]; }

    static std::string PictureOf(const MapRow& map) {
        return Utilities::GetItemUrl(UITag::Common, map->RandomPic);
    }
    void ShowStrip() {
        for (int i = 0; i < Item_Count; ++i)
            strip_->Child("item" + std::to_string(i) + "/picture")
                ->SetIcon(PictureOf(shown_[static_cast<std::size_t>(i)]));
    }
    void ShowInFrame(const MapRow& map, bool isChosen) {
        Part("currentMapItem/picture")->SetIcon(PictureOf(map));
        Part("currentMapItem/wave")->SetVisible(isChosen);
        Part("currentMapItem/title")->SetText(isChosen ? Lang(map->Name) : "");
    }

    // ---- Motion

    void Roll() {
        MoveStrip(kStart);
        Tweens()
            .Start(kStart, kStart - kWayOfOne, kRoundTime)
            .SetEase(Kui::Ease::Linear)
            .SetTarget(strip_)
            .OnStep([this](float x) { MoveStrip(x); })
            .OnEnd([this] {
                shown_.pop_front();
                shown_.push_back(NextMap());
                ShowStrip();
                Roll();
            });
    }
    void ChangeFrame() {
        Tweens()
            .Call(kCurrentChangeTime,
                  [this] {
                      ShowInFrame(NextMap(), false);
                      ChangeFrame();
                  })
            .SetTarget(strip_);
    }
    void Stop() {
        Tweens().StopAll(*strip_);
        Tweens().StopAll(*this);
        MoveStrip(kStart);
    }
    void MoveStrip(float x) { strip_->SetPosition({x, strip_->Position().Y}); }

    // ---- The end

    void ShowChosen() {
        Stop();
        const MapRow chosen = ChosenMap();
        if (!chosen) return;
        ShowInFrame(chosen, true);
        const auto draw = [] {
            UIManager::Instance().OpenUI(UITag::GameTransition, Varnis::MakeRef<GameTransitionArgs>(false));
        };
        Tweens().Call(kChosenTime, draw).SetTarget(shared_from_this());
    }
    // The flight over the course has begun.
    void OpenCurtain() {
        Close();
        UIManager::Instance().OpenUI(UITag::GameTransition, Varnis::MakeRef<GameTransitionArgs>(true, [] {
                                         UIManager::Instance().CloseUI(UITag::GameTransition);
                                     }));
    }

    // Players who are out, or are champions already, may leave.
    void ShowBack() {
        const auto& result = Data().CurrentRoundData.SeasonRaceItem;
        const bool isThrough =
            result && GameManager::Instance().CurGroundCount() != 0 && (!result->isWin || result->isChampion);
        SetPage("showBack", isThrough);
    }

    Kui::Ref<Kui::Component> strip_;
    std::vector<MapRow> maps_;
    std::size_t next_ = 0;
    std::deque<MapRow> shown_;
};

}  // namespace

Ref<UIBaseWnd> MakeMapRandomWnd() {
    return Varnis::MakeRef<MapRandomWnd>();
}

}  // namespace Quen
