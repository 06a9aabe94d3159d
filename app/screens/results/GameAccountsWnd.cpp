#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/core/figures/CommonSkelo.h"
#include "app/core/figures/ModelManager.h"
#include "app/screens/results/RankDisplay.h"
#include "app/ui/UIManager.h"
#include "client/modules/RaceModule.h"
#include "platform/engine/effects/ParticleSystem.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;
using SegmentRow = Ref<Kavra::Data::Rows::Segment>;

namespace {

// The player's rank after a ranked match, and how it has changed.
class GameAccountsWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        Accounts()->Controller("isSettlement")->Select(1);
        Part<Kui::Button>("accounts/closeBtn")->SetCallsForFocus(true);
        OnTap("accounts/closeBtn", [this] {
            Close();
            UIManager::Instance().OpenUI(UITag::GameMultiCommonSuccess);
        });
    }
    Task<> Refresh() override {
        const std::int32_t score = co_await Here(GameGlobal::RaceModule()->GetSegment());
        const SegmentRow now = ShowRank(*Accounts(), score, "segTxt", "progressTxt");
        const SegmentRow before = GameDataManager::Instance().GetPreSegment();
        // The name comes with its badge.
        Part("accounts/segTxt")->SetVisible(!before || before->BigLv == now->BigLv);
        ShowOwnFigure(Part<Kui::Graph>("accounts/figure"),
                      before && now->Lv < before->Lv ? Mood::Brave : Mood::Glad);
        try {
            co_await Here(ShowBadge(before, now));
        } catch (...) {
            Part("accounts/segTxt")->SetVisible(true);  // alone
            throw;
        }
    }
    void OnHide() override { tierSkelo_.SkeloObjDispose(); }

private:
    Kui::Ref<Kui::Component> Accounts() const { return Part<Kui::Component>("accounts"); }

    // ---- The badge. The last refresh counts: what an earlier one still waits for has ended.

    Task<> ShowBadge(SegmentRow before, SegmentRow now) {
        showing_.End();
        tierSkelo_.SkeloObjDispose();
        co_await Here(showing_.Wait(LoadEffects()));
        tierSkelo_.AddTo(Part<Kui::Graph>("accounts/TierGraph"));
        if (!before || before->BigLv == now->BigLv) {
            co_await Here(tierSkelo_.Refresh(std::string(now->SkeloName)));
            Rest();
        } else if (before->BigLv < now->BigLv) {
            co_await Here(ShowSegUp(before, now));
        } else {
            co_await Here(ShowSegDown(before, now));
        }
    }

    void Rest() {
        tierSkelo_.Play("idle", [this] { tierSkelo_.PlayLoop("idle"); });
    }

    // Replaces the badge. `show` runs when the new one has loaded.
    Task<> Change(SegmentRow now, std::function<void()> show) {
        tierSkelo_.SkeloObjDispose();
        co_await Here(tierSkelo_.Refresh(std::string(now->SkeloName)));
        Part("accounts/segTxt")->SetVisible(true);
        show();
    }

    Task<> ShowSegUp(SegmentRow before, SegmentRow now) {
        co_await Here(tierSkelo_.Refresh(std::string(before->SkeloName)));
        PlayFx(0, "SegmentBubbleShow");
        tierSkelo_.Play("idle", [this, now] {
            PlayFx(1, "SegmentUp");
            tierSkelo_.Play("xiaoshi", [this, now] {
                PlayFx(2, "SegmentShow");
                Begin(Change(now, [this] { tierSkelo_.Play("chuxian", [this] { Rest(); }); }));
            });
        });
    }

    Task<> ShowSegDown(SegmentRow before, SegmentRow now) {
        constexpr float kMoment = 0.5F;
        co_await Here(tierSkelo_.Refresh(std::string(before->SkeloName)));
        AudioMixerManager::Instance().PlayActiveEffectAudio("SegmentDown");
        tierSkelo_.Play("idle", [this, now] { Begin(Change(now, [this] { Rest(); })); });
        if (const auto track = tierSkelo_.AnimTrackEntry()) track->End = kMoment;
    }

    // ---- Effects, which lie there until their moment has come

    static constexpr int kEffects = 3;

    Kui::Ref<Kui::Graph> EffectGraph(int index) const {
        return Part<Kui::Graph>("accounts/FxGraph" + std::to_string(index));
    }

    Task<> LoadEffects() {
        std::vector<Task<GraphEffect::ObjectHandle>> loading;
        for (int index = 0; index < kEffects; ++index) {
            const auto graph = EffectGraph(index);
            const std::string name = "upSegment0" + std::to_string(index + 1);
            graph->SetVisible(false);
            loading.push_back(
                Effect(graph).Show(graph, ModelManager::Instance().LoadEffect("vfx/ui/segmentfx/", name)));
        }
        for (const auto& effect : loading) co_await Here(effect);
    }

    void PlayFx(int index, std::string_view sound) {
        AudioMixerManager::Instance().PlayActiveEffectAudio(sound);
        const auto graph = EffectGraph(index);
        graph->SetVisible(true);
        const auto& shown = Effect(graph).Shown();
        if (!shown) return;
        for (const auto& system : shown->FindComponents<Engine::ParticleSystem>()) {
            system->Stop(Engine::ParticleSystem::Living::Go);
            system->Play();
        }
    }

    CommonSkelo tierSkelo_;
    Varnis::Stay showing_;
};

}  // namespace

Ref<UIBaseWnd> MakeGameAccountsWnd() {
    return Varnis::MakeRef<GameAccountsWnd>();
}

}  // namespace Quen
