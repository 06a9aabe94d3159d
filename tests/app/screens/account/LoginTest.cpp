#include "client/modules/LoginModule.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

// A machine with what was on its disk, beside a server that knows its players.
class Machine : public Evening {
public:
    using Evening::home;
    using Evening::IsOnTop;
    using Evening::player;
    using Evening::TapTo;
    using Evening::Until;

    explicit Machine(const TempFolder& kept)
        : Evening({.persistentData = kept / "data", .keys = kept / "keys"}, true, kept / "home") {}

    void Write(const std::string& input, const std::string& text) {
        Tap(input);
        player->Type(text);
    }
    void PressEnter() {
        dynamic_cast<Window::ScriptedWindow&>(application.Window()).Strike(Window::Key::Return);
        Frame();
    }
    void LogOut() {
        GameGlobal::Instance().LogOut();
        Until([] { return IsOnTop(UITag::Login); });
    }
    static std::string Account() { return GameGlobal::Client()->LoginModule->AccountID.Str(); }

private:
    void TestBody() override {}
};

TEST(LoginTest, TheBigButtonGoesOnAsWhoeverPlayedHereLast) {
    const TempFolder kept;
    {
        Machine machine(kept);
        machine.home.GiveRole("Ann");
        machine.Write("account_input/content", "Ann");
        machine.Write("password_input/content", "Zuckerwatte");
        machine.PressEnter();
        machine.Until([] { return Machine::IsOnTop(UITag::HUD); });
    }
    std::string guest;
    {
        Machine machine(kept);
        machine.TapTo("startBtn", UITag::HUD);
        EXPECT_EQ(GameGlobal::CharacterModule()->GetRoleName(), "Ann");

        // Nobody has a player of this name.
        machine.LogOut();
        machine.Write("account_input/content", "An");
        machine.TapTo("btn_login", UITag::CreateCharacter);
        machine.TapTo("select_gender_page/btn_back", UITag::Login);
        EXPECT_EQ(machine.player->Find("account_input/content")->Text(), "Ann");
        machine.TapTo("startBtn", UITag::HUD);
        EXPECT_EQ(GameGlobal::CharacterModule()->GetRoleName(), "Ann");

        // The next player has no name to type.
        machine.LogOut();
        machine.player->Find("account_input/content")->SetText("");
        machine.TapTo("startBtn", UITag::CreateCharacter);
        guest = Machine::Account();
        EXPECT_NE(guest, "Ann");
        machine.TapTo("select_gender_page/btn_back", UITag::Login);
        machine.home.GiveRole(guest);
        machine.player->Find("account_input/content")->SetText("");
        machine.TapTo("startBtn", UITag::HUD);
    }
    Machine machine(kept);
    EXPECT_EQ(machine.player->Find("account_input/content")->Text(), "Ann") << "she can still come back";
    machine.TapTo("startBtn", UITag::HUD);
    EXPECT_EQ(Machine::Account(), guest);
}

}  // namespace
}  // namespace Quen
