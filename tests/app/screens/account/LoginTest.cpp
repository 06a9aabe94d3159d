#include <functional>

#include "app/game/LobbyAddress.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/LoginModule.h"
#include "framework/net/BadWay.h"
#include "framework/uikit/text/TextInput.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/SilentServer.h"
#include "tests/framework/net/wire/ManualClock.h"

namespace Quen {
namespace {

// A machine with what was on its disk, beside a server that knows its players.
class Machine : public Evening {
public:
    using Evening::application;
    using Evening::CanTap;
    using Evening::ComeBack;
    using Evening::home;
    using Evening::IsOnTop;
    using Evening::player;
    using Evening::ShowsTip;
    using Evening::Tap;
    using Evening::TapTo;
    using Evening::Until;
    using Evening::UntilAllIsAnswered;

    explicit Machine(const TempFolder& kept)
        : Evening({.persistentData = kept / "data", .keys = kept / "keys"}, true, kept / "home") {}

    void Type(const std::string& name, const std::string& password) {
        for (const auto& [input, text] :
             {std::pair("account_input/content", name), std::pair("password_input/content", password)}) {
            player->Find(input)->SetText("");
            Tap(input);
            player->Type(text);
        }
    }
    std::string Typed() const { return player->Find("account_input/content")->Text(); }
    // What stands in the empty field.
    std::string Hint() const { return player->Find("account_input/content").As<Kui::TextInput>()->Prompt(); }
    void LogOut() {
        GameGlobal::Instance().LogOut();
        Until([] { return IsOnTop(UITag::Login); });
    }
    // All that a new player chooses, but for the last tap.
    void ChooseFigureAndName() {
        for (const char* const tap :
             {"startBtn", "btn_boy", "character_avatar_page/btn_confirm", "btn_random"})
            Tap(tap);
    }
    // A new player enters, and the server does not tell whether he can run until `meanwhile` has ended.
    void EnterUnheard(const std::function<void()>& meanwhile) {
        ChooseFigureAndName();
        const SilentServer silent(home, "CLGetFlagReq");
        Tap("nickname_page/btn_confirm");
        Until([&] { return silent.IsAsked(); });
        meanwhile();
    }
    static std::string Account() { return GameGlobal::Client()->LoginModule->AccountID.Str(); }

private:
    void TestBody() override {}
};

// Pip is the player of this machine, and types nothing. His sisters have names and passwords.
TEST(LoginTest, PlayIsWhoeverOneSeesAboveIt) {
    const TempFolder kept;
    {
        Machine machine(kept);
        EXPECT_EQ(machine.Hint(), "Name");
        machine.TapTo("startBtn", UITag::CreateCharacter);
        const std::string pip = Machine::Account();
        machine.TapTo("select_gender_page/btn_back", UITag::Login);
        for (const std::string& account : {pip, std::string("Ann"), std::string("Bea")})
            machine.home.GiveRole(account);
        machine.home.Server().WithPlayers(
            [&](Gate::Server::Players& players) { (*players.GetOrAdd(pip).Roles)[0]->Info->name = "Pip"; });

        const struct {
            std::string Name, Password, Button, Player;
        } logins[] = {
            {"", "", "startBtn", "Pip"},       {"Ann", "Zuckerwatte", "startBtn", "Ann"},
            {"  ", "", "startBtn", "Pip"},     {" aNN ", "", "startBtn", "Ann"},
            {"Bea", "Eis", "startBtn", "Bea"}, {"aNN ", "Zuckerwatte", "btn_login", "Ann"},
            {"PIP", "", "btn_login", "Pip"},   {"bea", "Eis", "startBtn", "Bea"},
            {"", "Eis", "btn_login", "Pip"},
        };
        for (const auto& [name, password, button, player] : logins) {
            SCOPED_TRACE(name);
            machine.Type(name, password);
            machine.TapTo(button, UITag::HUD);
            EXPECT_EQ(GameGlobal::CharacterModule()->GetRoleName(), player);
            machine.LogOut();
            EXPECT_EQ(machine.Typed(), player == "Pip" ? "" : player);
            EXPECT_EQ(machine.Hint(), "Pip");
        }
    }
    Machine machine(kept);
    EXPECT_EQ(machine.Typed(), "");
    EXPECT_EQ(machine.Hint(), "Pip");
    machine.Type("Bea", "");
    machine.TapTo("btn_login", UITag::HUD);
    EXPECT_EQ(Machine::Account(), "Bea") << "her password is still kept";

    // Nobody has a player of this name.
    machine.LogOut();
    machine.Type("An", "");
    machine.TapTo("startBtn", UITag::CreateCharacter);
    machine.TapTo("select_gender_page/btn_back", UITag::Login);
    EXPECT_EQ(machine.Typed(), "Bea");
    const auto password = machine.player->Find("password_input/content");
    EXPECT_EQ(password->Text(), "Eis");
    machine.Tap("account_input/content");
    machine.player->Type("trix");
    EXPECT_EQ(password->Text(), "") << "hers is not that of somebody else";
}

TEST(LoginTest, ANameOfAFormerVersionPlaysOnceItAgrees) {
    const TempFolder kept;
    Machine machine(kept);
    machine.home.GiveRole("Ann");
    machine.application.Preferences().SetText("ACCOUNT", "Ann");
    GameGlobal::Instance().LogOut();
    machine.Until([] { return !Machine::IsOnTop(UITag::Login); });
    machine.Until([] { return Machine::IsOnTop(UITag::Login); });
    EXPECT_EQ(machine.Typed(), "Ann");
    const auto agrees = machine.player->Find("btn_check").As<Kui::Button>();
    agrees->SetSelected(false);
    machine.Tap("startBtn");
    EXPECT_NE(Machine::Account(), "Ann");
    agrees->SetSelected(true);
    machine.TapTo("startBtn", UITag::HUD);
    EXPECT_EQ(Machine::Account(), "Ann");
}

// The SDK reads the fields by their names, so it gets the empty ones, too.
TEST(LoginTest, ThePublisherHearsAllOfANewRole) {
    const TempFolder kept;
    Machine machine(kept);
    std::string told;
    const Varnis::Subscription listens =
        machine.application.Log().ListenOnMainThread([&](const Engine::LogMessage& message) {
            if (message.Text.find("GamePlayerInfo") != std::string::npos) told += message.Text + "\n";
        });
    const auto count = [&](std::string_view fields) {
        int found = 0;
        for (auto at = told.find(fields); at != std::string::npos; at = told.find(fields, at + 1)) ++found;
        return found;
    };
    machine.ChooseFigureAndName();
    machine.Tap("nickname_page/btn_confirm");
    machine.Until([&] { return count(R"("IsCreate":true)") == 1 && count(R"("IsCreate":false)") > 0; });
    const int reports = count("GamePlayerInfo");
    EXPECT_EQ(count(R"("ServerID":"1")"), reports) << told;
    EXPECT_EQ(count(R"("ClubID":"","ClubName":"")"), reports) << told;
    EXPECT_EQ(count(R"("ProfessionId":"","Profession":"","Friendlist":"","IsCreate":true)"), 1) << told;
}

TEST(LoginTest, SaysInItsOwnWordsThatItConnectsAndThatNobodyAnswers) {
    using Rules = Gate::Server::LobbyServer::Rules;
    const TempFolder kept;
    Machine machine(kept);
    machine.home.Server().Change([](Rules& rules) { rules.Faults.NoAnswers = true; });
    machine.Type(std::string(100, 'x'), std::string(100, 'y'));
    EXPECT_EQ(machine.Typed(), std::string(64, 'x'));
    const auto play = machine.player->Find("startBtn");
    EXPECT_EQ(play->Text(), "Play");
    machine.Tap("btn_login");
    machine.Until([&] { return play->Text() == "Connecting"; });
    machine.home.Server().Change([](Rules& rules) { rules.RefusesConnections = true; });
    machine.home.Server().Cut();
    machine.Until(
        [] { return Machine::ShowsTip("Nobody answers there right now. Come back a little later!"); });
    EXPECT_EQ(play->Text(), "Play");
}

TEST(LoginTest, ANewPlayerWhoIsCutOffCanStillChooseWhoHeIs) {
    const TempFolder kept;
    Machine machine(kept);
    {
        const SilentServer silent(machine.home, "ClientGetRolesRequest");
        machine.Tap("startBtn");
        machine.Until([&] { return silent.IsAsked(); });
        machine.home.Server().Cut();
    }
    machine.ComeBack();
    machine.Tap("btn_boy");
    machine.Tap("character_avatar_page/btn_confirm");
}

TEST(LoginTest, ANewPlayerWhoIsCutOffStillTakesHisFirstSteps) {
    const TempFolder kept;
    Machine machine(kept);
    machine.EnterUnheard([&] { machine.home.Server().Cut(); });
    machine.ComeBack();
    machine.Until(
        [] { return GameGlobal::GameDataModule()->GameMode == Kavra::Data::Info::GameMode::GUIDE; });
}

// The server was silent when the hub asked whether he can run, and later the connection is lost.
TEST(LoginTest, WhoeverWaitsForAMatchIsNotTakenAwayToLearnToRun) {
    const TempFolder kept;
    Machine machine(kept);
    machine.EnterUnheard([&] {
        Varnis::ManualClock clock;
        clock.Advance(30'000);
        machine.Until([&] { return machine.CanTap("btn_battle"); });
    });
    machine.TapTo("btn_battle", UITag::RaceMode);
    machine.Tap("Content/RestBtn");
    machine.TapTo("SingleBtn", UITag::Match);
    machine.UntilAllIsAnswered();
    machine.home.Server().Cut();
    machine.ComeBack();
    machine.UntilAllIsAnswered();
    EXPECT_TRUE(Machine::IsOnTop(UITag::Match));
}

// The lobby is at an address of this machine's network, and the client reaches it by another one.
TEST(LoginTest, SaysThatALobbyCannotBeEnteredThroughAForwardedPort) {
    const std::string address = LobbyAddress::InNetwork();
    if (address == "127.0.0.1") GTEST_SKIP() << "This machine is in no network.";
    const TempFolder kept;
    Machine machine(kept);
    Gate::Server::LobbyServer lobby({.Address = address});
    const std::string door = "127.0.0.33";  // where no other test has these ports
    const Varnis::Net::BadWay toGate(door, address, lobby.GatePort());
    const Varnis::Net::BadWay toGame(door, address, lobby.GamePort());
    Gate::Client::GateClientManager::Instance().ServerList->GetServer("1")->address =
        door + ":" + std::to_string(lobby.GatePort());
    machine.Type("Ann", "Zuckerwatte");
    machine.Tap("btn_login");
    machine.Until([] { return Machine::ShowsTip("This lobby can only be entered from its own network."); });
}

}  // namespace
}  // namespace Quen
