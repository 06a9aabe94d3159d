#include "client/modules/FightAudioModule.h"
#include "gate/server/Flags.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

class FightAudioTest : public Evening {
protected:
    std::string Marked(int voice) const {
        const std::string row = "audioList/" + std::to_string(voice) + "/selectRadio";
        return player->Find(row).As<Kui::Component>()->Controller("isSelect")->SelectedPage();
    }
    void Open() {
        TapTo("btn_bag", UITag::FightAudio);
        Until([this] { return player->Find("audioList/3") != nullptr; });
    }
};

TEST_F(FightAudioTest, TheVoiceThatOneTapsStaysBehindANewLogin) {
    LogIn("Ann");
    Open();
    EXPECT_EQ(Marked(1), "yes") << "Granny Slow speaks to whoever has chosen nobody";
    Tap("audioList/3");
    Until([this] { return Marked(3) == "yes"; });
    EXPECT_EQ(Marked(1), "no");
    Tap("closeBtn");

    GameGlobal::Instance().LogOut();
    Until([] { return IsOnTop(UITag::Login); });
    LogIn("Ann");
    Until([] { return GameGlobal::Client()->FightAudioModule->FightUseAudioId == 10004; });
    Open();
    EXPECT_EQ(Marked(3), "yes");
}

TEST_F(FightAudioTest, AVoiceChosenAsTheConnectionWasLostIsMarked) {
    LogIn("Ann");
    Open();
    UntilAllIsAnswered();
    // As if the answer to her tap had been lost.
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        Gate::Server::Flags::Set(*players.All().front(), "fVoice", 10004);
    });
    home.Server().Cut();
    ComeBack();
    Until([this] { return Marked(3) == "yes"; });
}

}  // namespace
}  // namespace Quen
