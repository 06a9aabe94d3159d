#include <algorithm>
#include <array>

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/figures/CommonSkelo.h"
#include "app/core/figures/ModelManager.h"
#include "app/ui/UIManager.h"
#include "app/ui/content/GContent.h"
#include "client/data/GameDataManager.h"
#include "client/modules/RaceModule.h"
#include "framework/core/util/Format.h"
#include "platform/engine/effects/ParticleSystem.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;
using SegmentRow = Ref<Kavra::Data::Rows::Segment>;

namespace {

// Which rank the player has after a ranked match, and how he got there. It is made anew each time.
class GameAccountsWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    Task<> OnAwake() override {
        accounts_ = Varnis::MakeRef<GContent>(View()->Child<Kui::Component>("accounts"));
        accounts_->GetChild("closeBtn")->onClick().Add([this] {
            Close();
            UIManager::Instance().OpenUI(UITag::GameMultiCommonSuccess);
        });
        Refresh();
        co_return;
    }
    void OnResume() override { Refresh(); }
    void Disposing() override {
        tierSkelo_.SkeloObjDispose();
        for (GraphEffect& effect : fx_) effect.Stop();
        UIBaseWnd::Disposing();
    }

private:
    void Refresh() {
        Part("isSettlement").selectedIndex(1);
        static_cast<void>(SetSegment());
    }

    const GContentObject& Part(std::string_view name) const { return *accounts_->GetChild(name); }

    // ---- Numbers

    Task<> SetSegment() {
        const Ref<Kui::Node> self(shared_from_this());
        const std::int32_t score = co_await GameGlobal::RaceModule()->GetSegment();
        if (IsDisposed()) co_return;
        const GameDataManager& tables = GameDataManager::Instance();
        const SegmentRow now = tables.GetSegment(score);
        if (!now) co_return;
        static_cast<void>(RefreshTierSkelo(tables.GetPreSegment(), now));

        const SegmentRow next = tables.GetSegmentByLv(now->Lv + 1);
        const std::int32_t target = next ? next->MinScore : now->MaxScore;
        Part("segTxt").text(GameDataManager::Lang(now->Name));
        Part("progressTxt").text(Varnis::Format("{0}/{1}", score, target));
        Part("segmentProgress").value(static_cast<float>(score) / static_cast<float>(target) * 100);
        Part("showStar").selectedIndex(std::min(now->Star, 4));
        Part("starNumTxt").text(Varnis::Format("X{0}", now->Star));
    }

    // ---- The badge. The last refresh counts: what an earlier one still waits for is cancelled.

    Task<> RefreshTierSkelo(SegmentRow before, SegmentRow now) {
        const Ref<Kui::Node> self(shared_from_this());
        const int attempt = ++attempt_;
        tierSkelo_.SkeloObjDispose();
        co_await InitFx();
        if (IsDisposed() || attempt != attempt_) co_return;
        tierSkelo_.AddTo(accounts_->root->Child<Kui::Graph>("TierGraph"));
        if (!before || before->BigLv == now->BigLv) {
            co_await tierSkelo_.Refresh(std::string(now->SkeloName));
            Rest();
        } else if (before->BigLv < now->BigLv) {
            co_await ShowSegUp(before, now);
        } else {
            co_await ShowSegDown(before, now);
        }
    }

    void Rest() {
        tierSkelo_.Play("idle", [this] { tierSkelo_.PlayLoop("idle"); });
    }

    // In the place of the one that shows. `show` comes once it is there.
    Task<> Change(SegmentRow now, std::function<void()> show) {
        const Ref<Kui::Node> self(shared_from_this());
        tierSkelo_.SkeloObjDispose();
        co_await tierSkelo_.Refresh(std::string(now->SkeloName));
        show();
    }

    Task<> ShowSegUp(SegmentRow before, SegmentRow now) {
        co_await tierSkelo_.Refresh(std::string(before->SkeloName));
        PlayFx(0, "SegmentBubbleShow");
        tierSkelo_.Play("idle", [this, now] {
            PlayFx(1, "SegmentUp");
            tierSkelo_.Play("xiaoshi", [this, now] {
                PlayFx(2, "SegmentShow");
                static_cast<void>(Change(now, [this] { tierSkelo_.Play("chuxian", [this] { Rest(); }); }));
            });
        });
    }

    Task<> ShowSegDown(SegmentRow before, SegmentRow now) {
        constexpr float kMoment = 0.5F;
        co_await tierSkelo_.Refresh(std::string(before->SkeloName));
        AudioMixerManager::Instance().PlayActiveEffectAudio("SegmentDown");
        tierSkelo_.Play("idle", [this, now] { static_cast<void>(Change(now, [this] { Rest(); })); });
        if (const auto track = tierSkelo_.AnimTrackEntry()) track->End = kMoment;
    }

    // ---- Effects, which lie there until their moment has come

    Task<> InitFx() {
        for (std::size_t index = 0; index < fx_.size(); ++index) {
            const std::string name = "upSegment0" + std::to_string(index + 1);
            try {
                const auto graph = FxGraph(index);
                graph->SetVisible(false);
                co_await fx_[index].Show(graph,
                                         ModelManager::Instance().LoadEffect("vfx/ui/segmentfx/", name));
            } catch (const std::exception& error) {
                Log().Error("The rank shows no badge without its effect " + name, error);
                throw;
            }
            if (IsDisposed()) co_return;
        }
    }

    Kui::Ref<Kui::Graph> FxGraph(std::size_t index) const {
        return accounts_->root->Child<Kui::Graph>("FxGraph" + std::to_string(index));
    }

    void PlayFx(std::size_t index, std::string_view sound) const {
        AudioMixerManager::Instance().PlayActiveEffectAudio(sound);
        FxGraph(index)->SetVisible(true);
        if (!fx_[index].Shown()) return;
        for (const auto& system : fx_[index].Shown()->FindComponents<Engine::ParticleSystem>()) {
            system->Stop(Engine::ParticleSystem::Living::Go);
            system->Play();
        }
    }

    Ref<GContent> accounts_;
    CommonSkelo tierSkelo_;
    std::array<GraphEffect, 3> fx_;
    int attempt_ = 0;
};

}  // namespace

Ref<UIBaseWnd> MakeGameAccountsWnd() {
    return Varnis::MakeRef<GameAccountsWnd>();
}

}  // namespace Quen
