#include "app/screens/shop/gacha/GachaMachine.h"

#include "app/core/AudioMixerManager.h"

namespace Quen {

using Engine::Handle;
using Engine::Puppet;
using Varnis::Task;

namespace {

constexpr int kMostEggs = 10;

// The slot of the machine's figure that has the picture of an egg in this colour.
const char* SlotOf(EggColour colour) {
    switch (colour) {
        case EggColour::Green:
            return "SLC_NDJ_nd1";
        case EggColour::Blue:
            return "SLC_NDJ_nd4";
        case EggColour::Purple:
            return "SLC_NDJ_nd3";
        default:
            return "SLC_NDJ_nd2";
    }
}

}  // namespace

Task<> GachaMachine::Refresh() {
    if (!machine_.SkeloObject()) co_await Here(Load());
    for (const char* const carried : {"Light", "GachaEggs"}) Carried(carried)->Object().SetActive(false);
    SetPage("place", "room");
    machine_.PlayLoop("idle");
}

Task<> GachaMachine::Load() {
    machine_.AddTo(Part<Kui::Graph>("machineGraph"));
    co_await Here(machine_.Refresh("gachamachine"));
}

Handle<Puppet> GachaMachine::Carried(std::string_view name) const {
    return machine_.SkeloObject()->Transform().Find(name)->GetComponent<Puppet>();
}

Task<> GachaMachine::Play(std::vector<Egg> eggs) {
    if (!machine_.SkeloObject()) co_await Here(Load());
    SetPage("place", "stage");
    const bool isOne = eggs.size() == 1;
    const char* const animation = isOne ? "danci" : "shici";
    for (const char* const carried : {"Light", "GachaEggs"}) {
        const Handle<Puppet> puppet = Carried(carried);
        puppet->Object().SetActive(true);
        puppet->Play(0, animation, false);
    }
    for (std::size_t i = 0; i < kMostEggs; ++i)
        Carried("GachaEggs")->FindSlot("niudan_chacao" + std::to_string(i + 1))->Shows =
            i < eggs.size() ? machine_.GetSlot(SlotOf(eggs[i].Colour))->Shows : Engine::Attachment();
    AudioMixerManager::Instance().PlayActiveEffectAudio(isOne ? "EggFalls" : "EggsFall");
    const Varnis::TaskCompletionSource<> end;
    machine_.Play(animation, [end] { end.TrySetResult(); });
    co_await Here(end.GetTask());
}

}  // namespace Quen
