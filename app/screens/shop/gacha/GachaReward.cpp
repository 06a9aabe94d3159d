#include "app/screens/shop/gacha/GachaReward.h"

#include "app/core/AudioMixerManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/widgets/CommonMhItem.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

namespace {

constexpr std::size_t kPlaces = 10;

const char* OpeningOf(EggColour colour) {
    switch (colour) {
        case EggColour::Green:
            return "lvse";
        case EggColour::Blue:
            return "lanse";
        case EggColour::Purple:
            return "zise";
        default:
            return "chengse";
    }
}

}  // namespace

Task<> GachaReward::Refresh() {
    SetPage("show", "nothing");
    SetPage("showReward", "no");
    co_await Here(opening_.Refresh("gachaopen"));
}

Task<> GachaReward::Open(std::vector<Egg> eggs, const bool& isAnimated) {
    const bool isOne = eggs.size() == 1;
    SetPage("show", isOne ? "one" : "ten");
    const auto placeOf = [&](std::size_t i) {
        return Part<Kui::Component>(isOne ? "singleResultItem" : "ball" + std::to_string(i));
    };
    for (std::size_t i = 0; i < (isOne ? 1 : kPlaces); ++i) {
        placeOf(i)->Controller("showItem")->Select("no");
        if (!isOne) placeOf(i)->Transition("pulse")->Play({.From = 0, .To = 0});
        placeOf(i)->Controller("showBall")->Select(i < eggs.size() ? static_cast<int>(eggs[i].Colour) : 0);
    }

    int atOnce = 0;
    for (std::size_t i = 0; i < eggs.size(); ++i) {
        if (isAnimated) co_await Here(OpenSlowly(*placeOf(i), eggs[i].Colour, isOne));
        constexpr double step = 0.05;
        ShowPrize(*placeOf(i), eggs[i], isOne, isAnimated ? 0 : step * atOnce++);
    }
    opening_.WrapperDispose();
    PlayEffect(Part<Kui::Graph>("joy"), "商城/结算/商城_恭喜获得");
    AudioMixerManager::Instance().PlayActiveEffectAudio("EggsOpen");
    SetPage("showReward", "yes");
}

// Rare eggs pulse before they open.
Task<> GachaReward::OpenSlowly(const Kui::Component& place, EggColour colour, bool isOne) {
    const bool isRare = colour >= EggColour::Purple;
    if (!opening_.SkeloObject()) co_await Here(opening_.Refresh("gachaopen"));
    if (isRare && !isOne) {
        const Varnis::TaskCompletionSource<> pulsed;
        place.Transition("pulse")->Play({.Times = static_cast<int>(colour) - 1},
                                        [pulsed] { pulsed.TrySetResult(); });
        co_await Here(pulsed.GetTask());
    }
    AudioMixerManager::Instance().PlayActiveEffectAudio(isRare ? "RareEggOpens" : "EggOpens");
    // The size of the egg in its place.
    constexpr float scaleOfOne = 141, scaleOfTen = 52;
    opening_.SetLocalScale(Engine::Vector3(isOne ? scaleOfOne : scaleOfTen));
    opening_.AddTo(place.Child<Kui::Graph>("openGraph"));
    place.Controller("showBall")->Select("none");
    const Varnis::TaskCompletionSource<> opened;
    opening_.Play(OpeningOf(colour), [opened] { opened.TrySetResult(); });
    // A single egg opens slowly.
    if (isOne) opening_.AnimTrackEntry()->Speed = 0.4f;
    co_await Here(opened.GetTask());
}

void GachaReward::ShowPrize(const Kui::Component& place, const Egg& egg, bool isOne, double delay) {
    if (isOne) {
        const auto prize = place.Child<Kui::Component>("resultItem");
        const auto row = GameDataManager::Instance().GetItemDetail(egg.Item);
        prize->Controller("showQuality")->Select(static_cast<int>(egg.Colour));
        prize->Child("nameTxt")->SetText(Lang(row->Name));
        prize->Child("num")->SetText(std::to_string(egg.Count));
        prize->Child("icon")->SetIcon(Utilities::GetItemIconUrl(row));
    } else {
        place.Child<CommonMhItem>("resultItem")->InitComp(egg.Item, egg.Count);
    }
    place.Controller("showBall")->Select("none");
    place.Controller("showItem")->Select("yes");
    place.Transition("pop")->Play({.From = 0, .To = 0});
    place.Transition("pop")->Play({.Delay = delay});
}

}  // namespace Quen
