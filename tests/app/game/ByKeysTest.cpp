#include "platform/window/ScriptedWindow.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Window::Key;

// Somebody who has never seen the game, and has only a keyboard.
class ByKeysTest : public BattleEvening {
protected:
    ByKeysTest() : BattleEvening("") {}

    void Strike(Key key) {
        dynamic_cast<Window::ScriptedWindow&>(application.Window()).Strike(key);
        Frame();
    }
    // As often as it takes.
    void StrikeTo(Key key, UITag tag) {
        PassUntil([&] {
            if (!IsOnTop(tag)) Strike(key);
            return IsOnTop(tag);
        });
    }
    static std::string Focus() {
        const auto focus = Kui::Root::Current().Focus();
        return focus && focus->IsOnScreen() ? focus->Name() : "";
    }
    void Choose(const std::string& button) {
        Until([&] {
            if (Focus() != button) Strike(Key::Tab);
            return Focus() == button;
        });
        Strike(Key::Return);
    }
};

TEST_F(ByKeysTest, ANewPlayerGetsIntoHisFirstRaceAndHomeAgain) {
    StrikeTo(Key::Return, UITag::CreateCharacter);
    Choose("btn_boy");
    Choose("btn_confirm");
    Choose("btn_random");
    Choose("btn_confirm");
    PassUntil([] { return IsOnTop(UITag::HUD); });

    // The tutorial leads from here.
    StrikeTo(Key::Return, UITag::RaceMode);
    StrikeTo(Key::Space, UITag::Match);
    PassUntil([] { return Data().GameMatchRoom != nullptr; });
    MakeSmall({kShort});
    PassUntil([] { return State() == EGameplayState::InProgress; });
    for (const Key key : {Key::Left, Key::Up, Key::Tab, Key::Return}) {
        Strike(key);
        EXPECT_EQ(Focus(), "") << "the keys are for the runner";
    }

    PassUntil([&] { return exits > 0; });
    PassUntil([&] {
        if (!CanTap("guide_veil")) Strike(Key::Escape);
        return CanTap("guide_veil");
    });
    Strike(Key::Space);
    Until([&] { return CanTap("btn_battle"); });
}

}  // namespace
}  // namespace Quen
