#include "app/screens/results/RankDisplay.h"

#include <algorithm>

#include "app/core/AudioMixerManager.h"
#include "app/core/Lang.h"
#include "framework/uikit/nodes/ProgressBar.h"

namespace Quen {

Varnis::Ref<Kavra::Data::Rows::Segment> ShowRank(const Kui::Component& view, std::int32_t score,
                                                 std::string_view name, std::string_view progress) {
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    const auto rank = tables.GetSegment(score);
    const auto next = tables.GetSegmentByLv(rank->Lv + 1);
    view.Child(name)->SetText(Lang(rank->Name));
    view.Child(progress)->SetText(next->Lv == rank->Lv ? std::to_string(score)
                                                       : Varnis::Format("{0}/{1}", score, next->MinScore));
    view.Child<Kui::ProgressBar>("segmentProgress")
        ->SetValue(static_cast<float>(score) / static_cast<float>(next->MinScore) * 100);
    view.Controller("showStar")->Select(std::min(rank->Star, 5));
    view.Child("starNumTxt")->SetText(Varnis::Format("X{0}", rank->Star));
    return rank;
}

Varnis::Task<> ShowBadge(CommonSkelo& badge, Kui::Ref<Kui::Graph> graph,
                         const Kavra::Data::Rows::Segment& rank) {
    badge.AddTo(graph);
    co_await badge.Refresh(std::string(rank.SkeloName));
    AudioMixerManager::Instance().PlayActiveEffectAudio("SegmentShow");
    badge.Play("chuxian", [&badge] { badge.PlayLoop("idle"); });
}

}  // namespace Quen
