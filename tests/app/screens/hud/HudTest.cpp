#include <map>
#include <set>

#include "app/battle/runtime/InputBase.h"
#include "app/battle/runtime/SkillBase.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/screens/hud/ScreenPlaces.h"
#include "app/ui/Utilities.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FightAudioModule.h"
#include "client/modules/RedPointModule.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/text/TextField.h"
#include "gate/server/Flags.h"
#include "platform/window/ScriptedWindow.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/match/Matches.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using namespace Kavra::Data::Info;
using Kavra::Data::Proto::Match_LCRaceChatNotify;
using Varnis::MakeRef;
using Varnis::Ref;
using Window::Key;

// The chat messages that the client has.
class Messages : public IMessages {
public:
    Messages() { Upstairs::Instance().Set(this); }
    ~Messages() override { Upstairs::Instance().Set(static_cast<IMessages*>(nullptr)); }
    std::vector<Ref<ImChatMessage>> GetAllMessageList() override { return All; }

    static Ref<ImChatMessage> Make(std::string text, std::string extra = "",
                                   ImChatType type = ImChatType::Room) {
        const auto message = MakeRef<ImChatMessage>();
        message->Text = std::move(text);
        message->Extra = std::move(extra);
        message->ChatType = type;
        return message;
    }

    std::vector<Ref<ImChatMessage>> All;
};

class HudTest : public BattleEvening {
protected:
    static Kui::Ref<Kui::Component> Hub() { return UIManager::Instance().GetUI(UITag::HUD)->View(); }
    static Kui::Ref<Kui::Component> Part(const std::string& name) {
        for (const auto& child : Hub()->Children())
            if (const auto part = child.As<Kui::Component>(); part && part->Address().ends_with("/" + name))
                return part;
        return nullptr;
    }
    // The middle of a control of the race, in the window.
    static Kui::Vector2 PixelOf(const std::string& control) {
        const auto node = Part("GameOperate")->Child(control);
        const Kui::Vector2 pixel = node->ToScreen(node->Size() * 0.5F);
        const auto height = static_cast<float>(Engine::Application::Current().Window().Size().Y);
        return {pixel.X, height - pixel.Y};
    }
    // Phrases are there in matches with others.
    static void ShowPhrases() { Part("GameOperate")->Controller("showChat")->Select(1); }
    // The visible parts of the race's display. "lobby" and "scene" stand for the hub itself.
    static std::set<std::string> Shown() {
        std::set<std::string> names;
        for (const auto& child : Hub()->Children()) {
            const auto part = child.As<Kui::Component>();
            if (part && part->IsVisible() && part->Address().find("GameHUDPackage/") != std::string::npos)
                names.insert(part->Address().substr(part->Address().rfind('/') + 1));
        }
        if (Hub()->Child("btn_battle")->IsVisible()) names.insert("lobby");
        if (SceneManager::Instance().Object().IsActive()) names.insert("scene");
        return names;
    }
    static void Fire(int event) { GameGlobal::Fire(event); }
    // Sends this to all clients, and waits without letting time pass until the client has heard it: an answer
    // comes behind it.
    void Push(const Ref<Varnis::Object>& notify) {
        home.Server().Push(notify);
        const auto answer = GameGlobal::Client()->RedPointModule->UpdateTask();
        Varnis::StepUntil([&] { return answer.IsCompleted(); },
                          [&] { application.Loop().Step(std::chrono::microseconds(1)); });
        Frame();
    }

    void StartAlone(int map, GameMode mode = GameMode::TIMING) {
        Data().GameMode = mode;
        match.StartSingleGame(map, nullptr, MatchState::TimeSingle);
        PassUntil([] { return State() == EGameplayState::InProgress; });
        PassUntil([] { return Shown().contains("GameOperate") && !Shown().contains("GameCountDown"); });
    }

    // Of a shove (13) and a pull (14), the player takes this one along.
    void TakeAlong(int skill) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All())
                for (const int other : {13, 14})
                    Gate::Server::Flags::Set(*player, Kavra::Data::GameDataManager::GetSkillFlagKey(other),
                                             other == skill ? 1 : 2);
        });
    }

    static void Write(const Ref<ImChatMessage>& message) {
        GameGlobal::Fire(EventConstants::OnChatChange, MakeRef<ChatEventArgs>("1", message));
    }
    static std::vector<std::string> Strip() {
        const auto list = Hub()->Child<Kui::List>("btn_chat_big/chat_list");
        std::vector<std::string> lines;
        for (int i = 0; i < list->Count(); ++i)
            if (const auto row = list->RowAt(i)) lines.push_back(row->Child("content")->Text());
        return lines;
    }
};

// The answer may be lost with the connection, just after the login.
TEST_F(HudTest, WhoeverComesBackHasTheVoiceThatHeHasChosen) {
    constexpr std::int32_t kVoice = 10004;
    UntilAllIsAnswered();
    auto& voices = *GameGlobal::Client()->FightAudioModule;
    const auto chosen = voices.ModifyFightAudio(kVoice);
    Until([&] { return chosen.IsCompleted(); });
    voices.FightUseAudioId = voices.defalutUseId;
    home.Server().Cut();
    ComeBack();
    Until([&] { return voices.FightUseAudioId == kVoice; });
}

// Ann has just begun, and has run a lot when she comes back.
TEST_F(HudTest, LockedCupsAreNotNew) {
    const auto areNew = [] {
        return static_cast<bool>(Hub()->Child<Kui::Component>("btn_prixGame")->TryChild("red_dot"));
    };
    UntilAllIsAnswered();
    EXPECT_FALSE(areNew());
    home.Server().WithPlayers(
        [](Gate::Server::Players& players) { players.All().front()->Role->exp = 10'000'000; });
    home.Server().Cut();
    ComeBack();
    Until(areNew);
}

// ---- States

TEST_F(HudTest, EachEventShowsItsPartsAndNothingElse) {
    using Names = std::set<std::string>;
    const std::vector<std::pair<int, Names>> cases = {
        {EventConstants::OnEnterBattle, {"GameStart"}},
        {EventConstants::OnDressUp, {"GameDressUp"}},
        {EventConstants::OnGameStartCount, {"GameCountDown", "GameOperate", "GamePlayerName"}},
        {EventConstants::OnGameOperate, {"GameOperate", "GamePlayerName"}},
        {EventConstants::OnGameSuccess, {"GameSuccess"}},
        {EventConstants::OnGameWatch, {"GameOperate", "GameWatch", "GamePlayerName"}},
        {EventConstants::OnGameRoundOver, {"GameRoundOver"}},
        {EventConstants::OnGameWeedOutTransition, {"GamePlayerName"}},
        {EventConstants::OnEnterBattle, {"GameStart"}},
        {EventConstants::OnGameWeedOut, {"GameWeedOut"}},
        {EventConstants::OnExitBattle, {"lobby", "scene"}},
        // A player who has lost the connection comes back without a count-down.
        {EventConstants::OnGameOperate, {"GameOperate", "GamePlayerName"}},
    };
    for (const auto& [event, parts] : cases) {
        Fire(event);
        EXPECT_EQ(Shown(), parts) << event;
    }
}

// While the course of a late player loads, the music of the scene before plays, which shows who is out.
TEST_F(HudTest, WhoeverIsLateForHisRaceHearsItsMusic) {
    BattleWay& way = BattleWay::Instance();
    Fire(EventConstants::OnGameWeedOutTransition);
    AudioMixerManager::Instance().SwitchBGM("GameWeekOut");
    way.SetAlone();
    way.To(BattlePhase::Loading);
    Data().CurrentRoundData.CurrentMapId = 1007;  // has none of its own
    Fire(EventConstants::OnGameOperate);
    const auto source = AudioMixerManager::Instance().Object().FindComponents<Engine::AudioSource>()[0];
    Until([&] { return source->Clip && source->Clip->Name() == "race"; });
    way.To(BattlePhase::Home);
}

TEST_F(HudTest, AChangeOfTheRoleLeavesTheDisplayOfARaceAlone) {
    StartAlone(1001);
    EXPECT_FALSE(CanTap("chatBtn")) << "nobody hears the phrases of who plays alone";
    ShowPhrases();
    player->Tap("chatBtn");
    const auto before = Shown();
    const auto notify = MakeRef<ServerRoleInfoNotify>();
    notify->role = GameGlobal::CharacterModule()->RoleInfo;
    notify->fields = MakeRef<Varnis::Array<RoleChangeField>>(1);
    Push(notify);
    for (int i = 0; i < 10; ++i) Pass();
    EXPECT_EQ(Shown(), before);
    EXPECT_EQ(Part("GameOperate")->Child("chatContent")->Scale(), Kui::Vector2(1, 1));
}

TEST_F(HudTest, ATapOnAPhraseOrAPictureSendsIt) {
    using Kavra::Data::Proto::Match_CLRaceChatReq;
    StartAlone(1001);
    ShowPhrases();
    std::vector<std::pair<int, int>> sent;
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string&, const auto& request, const auto&) {
            if (const auto call = request.template As<Match_CLRaceChatReq>())
                sent.emplace_back(call->Type, call->ChatIndex);
        });
    for (const char* const path : {"chatBtn", "chatCharList/1", "chatEmoBtn", "chatEmoList/1"}) Tap(path);
    const std::int32_t phrase = GameGlobal::LocalDataModule()->LoadQuickChat()[1];
    const std::int32_t picture = Kavra::Data::GameDataManager::Instance().RaceChatEmoInfo[1].Id;
    EXPECT_EQ(sent, (std::vector{std::pair(0, phrase), std::pair(1, picture)}));
}

TEST_F(HudTest, PhrasesOfTheCountDownDoNotCoverTheRace) {
    const auto phrases = Part("GameOperate")->Child("chatContent");
    Fire(EventConstants::OnGameStartCount);
    ShowPhrases();
    Tap("chatBtn");
    Until([&] { return phrases->Scale().X == 1; });
    Fire(EventConstants::OnGameOperate);
    Until([&] { return phrases->Scale().X == 0; });
}

TEST_F(HudTest, WhoeverHasLookedOnHasHisControlsInTheNextCountDown) {
    StartAlone(1001);
    const auto stick = Part("GameOperate")->Child("rockingBar");
    Fire(EventConstants::OnGameWatch);
    EXPECT_FALSE(stick->IsOnScreen());
    Fire(EventConstants::OnGameStartCount);
    EXPECT_TRUE(stick->IsOnScreen());
}

TEST_F(HudTest, TheSkillThatOneTakesAlongIsOnTheButton) {
    for (const auto& [skill, icon] :
         {std::pair(13, "ui://Common2Package/push"), std::pair(14, "ui://Common2Package/pull")}) {
        TakeAlong(skill);
        StartAlone(1001);
        const auto button = Part("GameOperate")->Child<Kui::Component>("gameSkillBtn");
        PassUntil([&, icon = icon] {
            return button->IsOnScreen() && button->Child("SkillIcon/iconLoader")->Icon() == icon;
        });
        Fire(EventConstants::OnPlayerActiveExit);
    }
}

TEST_F(HudTest, TheButtonOfASkillShowsWhatTheRulesSay) {
    TakeAlong(13);
    StartAlone(1001);
    const auto sweep = Part("GameOperate")->Child<Kui::Loader>("gameSkillBtn/SkillIcon/cdIconLoader");
    const auto tap = [&](const char* control) {
        dynamic_cast<Window::ScriptedWindow&>(application.Window()).Tap(PixelOf(control));
        for (int i = 0; i < 10; ++i) Frame();
    };
    const auto isOnGround = [] {
        const Simulation::Role* const role = Fight::FightBase::FightCtrl()->LocalRole();
        return Simulation::RoleRules::Is(*role, Simulation::RoleRules::IsGrounded);
    };
    PassUntil([&] { return CanTap("gameSkillBtn") && sweep->Amount() == 0; });
    tap("jumpBtn");
    EXPECT_FALSE(isOnGround());
    tap("gameSkillBtn");
    EXPECT_EQ(sweep->Amount(), 0) << "it is refused in the air";
    Until(isOnGround);
    tap("gameSkillBtn");
    EXPECT_GT(sweep->Amount(), 0.9F);
    PassUntil([&] { return sweep->Amount() < 0.5F; });
}

class RefusedTest : public BattleEvening {
protected:
    RefusedTest() : BattleEvening("") {}
};

TEST_F(RefusedTest, NobodyWaitsForAnswersBeforeTheHub) {
    home.Server().Change([](auto& rules) { rules.GameCode = 500; });
    LogIn("ann");
}

TEST_F(HudTest, TheEntranceIsPlayedBehindWindowsThatCoverTheHub) {
    Frame();
    const auto entrance = Hub()->Transition("主界面进场");
    TapTo("btn_chat", UITag::Chat);
    UIManager::Instance().CloseUI(UITag::Chat);
    EXPECT_FALSE(entrance->IsPlaying());
    TapTo("btn_rank", UITag::RankingList);
    UIManager::Instance().CloseUI(UITag::RankingList);
    EXPECT_TRUE(entrance->IsPlaying());
}

TEST_F(HudTest, WhatShowsOfARaceGoesOnBehindOtherWindows) {
    Fire(EventConstants::OnEnterBattle);
    const auto title = Part("GameStart")->Transition("out1");
    EXPECT_TRUE(title->IsPlaying());
    PassUntil([&] { return !title->IsPlaying(); });
    UIManager::Instance().OpenUI(UITag::Setting);
    Frame();
    UIManager::Instance().CloseUI(UITag::Setting);
    EXPECT_TRUE(Part("GameStart")->IsVisible());
    EXPECT_FALSE(title->IsPlaying());
}

TEST_F(HudTest, TheBestDressedStandsInTheMiddleOfTheScreenBesideANotch) {
    Kui::Root::Current().SetScreen({.size = {2400, 1080}, .lostLeft = 90});
    Fire(EventConstants::OnDressUp);
    const auto beam = Part("GameDressUp")->Child("light");
    EXPECT_NEAR(beam->ToScreen(beam->Size() / 2).X, 1200, 1);
}

// ---- Steering

TEST_F(HudTest, TheDeviceThatWasUsedLastSteers) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    Fight::InputBase& input = Fight::FightBase::Inst()->Input();
    const auto part = Part("GameOperate");
    const float scale = Kui::Root::Current().ContentScale();
    const auto step = [&] { Frame(), Frame(); };

    // A finger pushes the stick to the right, further than it goes.
    const Kui::Vector2 stick = PixelOf("rockingBar");
    window.Touch(stick, Window::FingerPhase::Began);
    window.Touch(stick + Kui::Vector2(300 * scale, 0), Window::FingerPhase::Moved);
    step();
    EXPECT_EQ(input.Joystickt, Engine::Vector3(1, 0, 0));
    EXPECT_EQ(part->Child("rockingBar/touchBtn")->Position(), Kui::Vector2(360, 180));

    // Keys take over while the finger is still there, and give the stick back when they are released.
    window.Press(Key::W);
    step();
    EXPECT_EQ(input.Joystickt, Engine::Vector3(0, 0, 1));
    window.Release(Key::W);
    window.Touch(stick + Kui::Vector2(0, 200 * scale), Window::FingerPhase::Moved);
    step();
    EXPECT_NEAR(input.Joystickt.Z, 1, 1e-4F);
    EXPECT_FALSE(input.usePCInput);
    window.Touch(stick, Window::FingerPhase::Ended);
    step();
    EXPECT_EQ(input.Joystickt, Engine::Vector3());

    window.Arrive(Window::StickMove{.stick = Window::Stick::Left, .position = {-1, 0}});
    step();
    EXPECT_EQ(input.Joystickt, Engine::Vector3(-1, 0, 0));
    window.Arrive(Window::StickMove{.stick = Window::Stick::Left});
    step();

    // A tap that is over before the next frame is a jump all the same.
    bool hasJumped = false;
    const auto heard = Fight::BattleRuns::Instance().Runners().Callbacks().TickVerified.Subscribe(
        [&](const Lockstep::Game& game) {
            const auto& frame = static_cast<const Simulation::Frame&>(*game.VerifiedFrame());
            hasJumped |= frame.Global().input[0].Jump.IsDown();
        });
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_FALSE(hasJumped);
    window.Tap(PixelOf("jumpBtn"));
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_TRUE(hasJumped);
    EXPECT_FALSE(input.usePCInput);

    // The camera follows the right button of the mouse, the right stick, or a finger beside the controls.
    for (const bool isFinger : {false, true}) {
        const float before = input.CameraAngleAxisY;
        if (isFinger) {
            const Kui::Vector2 middle = PixelOf("cameraRotateBtn");
            window.Touch(middle, Window::FingerPhase::Began);
            window.Touch(middle + Kui::Vector2(200, 0), Window::FingerPhase::Moved);
        } else {
            window.Arrive(Window::StickMove{.stick = Window::Stick::Right, .position = {1, 0}});
        }
        for (int i = 0; i < 10; ++i) Frame();
        EXPECT_NE(input.CameraAngleAxisY, before) << isFinger;
        EXPECT_NE(input.usePCInput, isFinger);
        window.Arrive(Window::StickMove{.stick = Window::Stick::Right});
        for (int i = 0; i < 10; ++i) Frame();
    }
}

TEST_F(HudTest, MouseAndKeysTurnTheCameraAsFarOnEachMachine) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    const auto turn = [&](Key key, float pixels) {
        const auto& camera = Fight::FightBase::FightCtrl()->Camera.Control;
        const float before = camera->RotateX();
        window.Press(key);
        const double begun = application.Loop().GameSeconds();
        window.MovePointer({300 + pixels, 300});
        while (application.Loop().GameSeconds() < begun + 1)
            application.Loop().Step(std::chrono::milliseconds(20));
        window.Release(key);
        Frame();
        return camera->RotateX() - before;
    };
    window.MovePointer({300, 300});
    Frame();
    EXPECT_NEAR(turn(Key::MouseRight, 100), 20, 0.1F);
    EXPECT_NEAR(turn(Key::Q, 0), -140, 3);
    EXPECT_NEAR(turn(Key::R, 0), 140, 3);
}

TEST_F(HudTest, AFingerTurnsTheCameraByItsWholeWay) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    const auto& camera = Fight::FightBase::FightCtrl()->Camera.Control;
    const auto turn = [&](int motions) {
        constexpr float way = 240;
        const float before = camera->RotateX();
        const Kui::Vector2 start = PixelOf("cameraRotateBtn");
        window.Touch(start, Window::FingerPhase::Began);
        for (int i = 1; i <= motions; ++i)
            window.Touch(start + Kui::Vector2(way * static_cast<float>(i) / static_cast<float>(motions), 0),
                         Window::FingerPhase::Moved);
        window.Touch(start + Kui::Vector2(way, 0), Window::FingerPhase::Ended);
        Frame();
        return camera->RotateX() - before;
    };
    const float whole = turn(1);
    EXPECT_GT(std::abs(whole), 5);
    for (const int motions : {2, 4, 8}) EXPECT_NEAR(turn(motions), whole, 0.1F) << motions;
    window.Touch(PixelOf("cameraRotateBtn"), Window::FingerPhase::Began, 1);
    EXPECT_NEAR(turn(1), whole, 0.1F) << "beside a thumb that rests there";
    const float before = camera->RotateX();
    window.Touch(PixelOf("cameraRotateBtn"), Window::FingerPhase::Began);
    window.Touch(PixelOf("cameraRotateBtn") + Kui::Vector2(240, 0), Window::FingerPhase::Moved, 1);
    Frame();
    EXPECT_NEAR(camera->RotateX() - before, whole, 0.1F) << "by the thumb itself, beside one that came later";
    // While the other one only rests there, the camera still turns with the stick.
    window.Touch(PixelOf("cameraRotateBtn"), Window::FingerPhase::Ended, 1);
    camera->RefreshCameraControlSetting(1);
    window.Touch(PixelOf("rockingBar"), Window::FingerPhase::Began, 2);
    window.Touch(PixelOf("rockingBar") + Kui::Vector2(50, 0), Window::FingerPhase::Moved, 2);
    Frame();
    const float turned = camera->RotateX();
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_GT(camera->RotateX(), turned + 0.1F);
}

TEST_F(HudTest, TheQuestionWhetherToLeaveHasTheKeys) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    const Fight::InputBase& input = Fight::FightBase::Inst()->Input();
    const auto steers = [&] {
        for (int i = 0; i < 3; ++i) Frame();
        return input.Joystickt != Engine::Vector3();
    };
    window.Press(Key::W);
    EXPECT_TRUE(steers());
    UIManager::Instance().OpenUI(UITag::GameExit);
    EXPECT_FALSE(steers());
    UIManager::Instance().CloseUI(UITag::GameExit);
    EXPECT_TRUE(steers());
}

TEST_F(HudTest, AClickOnAButtonIsNoSkill) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    Fight::InputBase& input = Fight::FightBase::Inst()->Input();
    Fight::FightBase::Inst()->FightInfo.RuntimePlayer.skill = {.type = Simulation::SkillType::Push};
    Until([] { return Fight::FightBase::Inst()->Skill().CanSkill(Simulation::SkillType::None); });
    const auto clickOn = [&](const std::string& node) {
        window.Strike(Key::R);  // whoever holds a mouse has keys
        Frame();
        input.Skill.Take();
        window.Click(PixelOf(node));
        Frame();
        return input.Skill.Take();
    };
    ShowPhrases();
    EXPECT_TRUE(clickOn("cameraRotateBtn"));
    EXPECT_FALSE(clickOn("chatBtn"));
    EXPECT_TRUE(clickOn("cameraRotateBtn"));
}

TEST_F(HudTest, WhoeverPushesBeforeGoRunsAtGo) {
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    const auto tilt = [&](float ahead) {
        window.Arrive(Window::StickMove{.stick = Window::Stick::Left, .position = {0, ahead}});
    };
    const auto middle = [] { return PixelOf("rockingBar"); };
    struct Device {
        const char* Name;
        std::function<void()> Push, Rest;
    };
    const Device devices[] = {
        {"a finger",
         [&] {
             window.Touch(middle(), Window::FingerPhase::Began);
             window.Touch(middle() + Kui::Vector2(0, 50), Window::FingerPhase::Moved);
         },
         [&] { window.Touch(middle(), Window::FingerPhase::Ended); }},
        {"keys", [&] { window.Press(Key::W); }, [&] { window.Release(Key::W); }},
        {"a game pad", [&] { tilt(1); }, [&] { tilt(0); }},
    };
    for (const Device& device : devices) {
        SCOPED_TRACE(device.Name);
        Data().GameMode = GameMode::TIMING;
        match.StartSingleGame(1001, nullptr, MatchState::TimeSingle);
        PassUntil([] { return Shown().contains("GameCountDown"); });
        device.Push();
        PassUntil([] { return State() == EGameplayState::InProgress; });
        const auto place = [] {
            const auto& frame = *Fight::FightBase::FightCtrl()->PredictedFrame();
            return frame.Get<Lockstep::Transform3D>(Fight::FightBase::FightCtrl()->LocalPlayerRef).Position;
        };
        const auto start = place();
        for (int i = 0; i < 8; ++i) Pass();
        EXPECT_GT((place() - start).Length().ToFloat(), 5);
        device.Rest();
        Pass();
        Fire(EventConstants::OnPlayerActiveExit);
    }
}

TEST_F(HudTest, AThumbMayWaitForTheStick) {
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    Data().GameMode = GameMode::TIMING;
    match.StartSingleGame(1001, nullptr, MatchState::TimeSingle);
    PassUntil([] { return Shown().contains("GameStart"); });
    const Kui::Vector2 place = PixelOf("rockingBar") + Kui::Vector2(0, 50);
    window.Touch(place, Window::FingerPhase::Began);
    PassUntil([] { return State() == EGameplayState::InProgress; });
    Pass();
    const Fight::InputBase& input = Fight::FightBase::Inst()->Input();
    EXPECT_NEAR(input.Joystickt.Z, 1, 1e-4F);
    window.Touch(place, Window::FingerPhase::Ended);
    window.Tap(place);
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(input.Joystickt, Engine::Vector3()) << "a tap does not wait";
}

TEST_F(HudTest, AThumbMayLieBesideANotch) {
    Fire(EventConstants::OnGameOperate);
    Kui::Root::Current().SetScreen({.size = {2400, 1080}, .lostLeft = 90, .lostBottom = 40});
    EXPECT_EQ(Kui::Root::Current().NodeAt({5, 1075}), Part("GameOperate")->Child("rockingTouchBtn"));
}

TEST_F(HudTest, ATapBeforeGoIsNoJump) {
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    Data().GameMode = GameMode::TIMING;
    match.StartSingleGame(1001, nullptr, MatchState::TimeSingle);
    PassUntil([] { return Shown().contains("GameCountDown"); });
    for (const auto phase : {Window::FingerPhase::Began, Window::FingerPhase::Ended}) {
        window.Touch(PixelOf("jumpBtn"), phase);
        Pass();
    }
    PassUntil([] { return State() == EGameplayState::InProgress; });
    const auto height = [] {
        const auto& frame = *Fight::FightBase::FightCtrl()->PredictedFrame();
        return frame.Get<Lockstep::Transform3D>(Fight::FightBase::FightCtrl()->LocalPlayerRef)
            .Position.Y.ToFloat();
    };
    const float ground = height();
    for (int i = 0; i < 8; ++i) {
        Pass();
        EXPECT_LT(height(), ground + 0.1F);
    }
    Fire(EventConstants::OnPlayerActiveExit);
}

// Otherwise the next race would begin with a jump, and with a camera that turns.
TEST_F(HudTest, WhatFingersHoldEndsWithTheRace) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    const Fight::InputBase& input = Fight::FightBase::Inst()->Input();
    window.Touch(PixelOf("rockingBar"), Window::FingerPhase::Began, 1);
    window.Touch(PixelOf("rockingBar") + Kui::Vector2(50, 0), Window::FingerPhase::Moved, 1);
    window.Touch(PixelOf("jumpBtn"), Window::FingerPhase::Began, 2);
    Frame();
    EXPECT_TRUE(input.Jump);
    Fire(EventConstants::OnGameSuccess);
    EXPECT_EQ(input.Joystickt, Engine::Vector3());
    EXPECT_FALSE(input.Jump);
}

TEST_F(HudTest, OfTwoFingersThatDrumEachOneJumps) {
    StartAlone(1001);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    int jumps = 0;
    const auto heard = Fight::BattleRuns::Instance().Runners().Callbacks().TickVerified.Subscribe(
        [&](const Lockstep::Game& game) {
            const auto& frame = static_cast<const Simulation::Frame&>(*game.VerifiedFrame());
            jumps += frame.Global().input[0].Jump.WasPressed();
        });
    for (const int finger : {1, 2}) {
        window.Touch(PixelOf("jumpBtn"), Window::FingerPhase::Began, finger);
        for (int i = 0; i < 10; ++i) Frame();
    }
    EXPECT_EQ(jumps, 2);
}

// ---- The story

TEST_F(HudTest, ALevelThatBeginsAnewHasNoStars) {
    match.Solo.StoryPointId = 102;
    Data().GameMode = GameMode::STORY;
    const auto hasStar = [] {
        const auto row = Part("GameOperate")->Child<Kui::List>("storyCondList")->RowAt(0);
        return row && row->Child<Kui::Component>("starComp")->Controller("showClear")->Selected() == 1;
    };
    const auto begin = [&] {
        match.StartSingleGame(kShort, nullptr, MatchState::StorySingle);
        PassUntil([] { return Shown().contains("GameCountDown"); });
        Pass();
    };
    begin();
    const auto level = Kavra::Data::GameDataManager::Instance().GetStoryLevelPoint(match.Solo.StoryPointId);
    match.Solo.StoryCompletedCondList = {(*level->RewardCond)[0]};
    Fire(EventConstants::OnStoryGameCondCompleted);
    Pass();
    EXPECT_TRUE(hasStar());
    // The star stays when the player looks at the menu.
    UIManager::Instance().OpenUI(UITag::GameExit);
    UIManager::Instance().CloseUI(UITag::GameExit);
    Pass();
    EXPECT_TRUE(hasStar());

    Fire(EventConstants::OnPlayerActiveExit);
    begin();
    EXPECT_FALSE(hasStar());
}

TEST_F(HudTest, AStoryOfPointsCountsUpToWhatItAsksFor) {
    constexpr std::int32_t starHill = 109;  // a match on that course asks for more
    match.StartStory(starHill);
    PassUntil([] { return Shown().contains("GameCountDown"); });
    EXPECT_EQ(Part("GameOperate")->Child("mapNameTxt")->Text(), "Star Hill") << "matches call it otherwise";
    PassUntil([] { return !Part("GameOperate")->Child("scoreTxt")->Text().empty(); });
    EXPECT_TRUE(Part("GameOperate")->Child("scoreTxt")->Text().ends_with("/150"))
        << Part("GameOperate")->Child("scoreTxt")->Text();
}

// ---- What others send

TEST_F(HudTest, TheStripShowsTheLast20MessagesForAll) {
    Messages messages;
    for (int i = 0; i < 30; ++i) messages.All.push_back(Messages::Make(std::to_string(i)));
    messages.All.push_back(Messages::Make("a secret", "", ImChatType::Private));
    Write(nullptr);
    const auto list = Hub()->Child<Kui::List>("btn_chat_big/chat_list");
    EXPECT_EQ(list->Count(), 20);
    EXPECT_EQ(Strip().back(), "29");
    Write(Messages::Make("another secret", "", ImChatType::Private));
    EXPECT_EQ(Strip().back(), "29");
    Write(Messages::Make("30"));
    EXPECT_EQ(list->Count(), 20);
    EXPECT_EQ(Strip().back(), "30");
}

TEST_F(HudTest, WhateverASenderTellsOfHimselfIsPlainText) {
    const std::string own = "{\"uuid\":\"" + GameGlobal::CharacterModule()->GetRoleId().Str() + "\",";
    const std::pair<std::string, std::string> cases[] = {
        {R"({"uuid":"x","name":"Pip"})", "Pip: hi"},
        {own + R"("name":"an older name"})", "ann: hi"},
        {"no JSON", "hi"},
        {R"({"uuid":"x","name":")" + std::string(1 << 20, 'a') + "\"}", "hi"},
        {std::string(10'000, '[') + std::string(10'000, ']'), "hi"},
        {R"({"uuid":"x","name":"[color=#ff0000]a\nb"})", "[color=#ff0000]a b: hi"},
        {R"({"uuid":"x"})", "hi"},
    };
    for (const auto& [extra, line] : cases) {
        Write(Messages::Make("hi", extra));
        EXPECT_EQ(Strip().back(), line) << extra.substr(0, 60);
    }
    Write(Messages::Make("hi", R"({"uuid":"x","name":")" + std::string(10'000, 'a') + "\"}"));
    EXPECT_LT(Strip().back().size(), 40U);
    Write(Messages::Make("on\ntwo lines"));
    EXPECT_EQ(Strip().back(), "on two lines");
}

TEST_F(HudTest, NothingThatOtherPlayersSendStopsARace) {
    const auto call = [&](int type, int index, const std::string& runner) {
        const auto notify = MakeRef<Match_LCRaceChatNotify>();
        notify->Type = type;
        notify->ChatIndex = index;
        notify->RoleId = runner;
        Push(notify);
    };
    const std::string own(GameGlobal::CharacterModule()->GetDigitId());
    const auto callNonsense = [&] {
        call(0, 987'654, own);
        call(77, 1, own);
        call(0, 1, "999999");
        call(0, 1, "nobody");
    };
    callNonsense();  // in the lobby, too
    StartAlone(1001);
    callNonsense();
    const auto layer = Part("GameOperate")->Child<Kui::Component>("chatLayerContent");
    EXPECT_EQ(layer->ChildCount(), 0);
    call(0, 1, own);
    ASSERT_EQ(layer->ChildCount(), 1);
    const auto bubble = layer->ChildAt(0).As<Kui::Component>();
    EXPECT_TRUE(bubble->IsVisible());
    EXPECT_EQ(bubble->Controller("type")->Selected(), 0);
    // Moves the clock to where the bubble is. Both can still be read.
    const auto clock = Part("GameOperate")->Child("time_face");
    clock->SetPosition({clock->Position().X, 700});
    call(1, 101, own);
    const float top = bubble->Position().Y + bubble->Child("face")->Position().Y;
    EXPECT_GE(top, clock->Position().Y + clock->Size().Y);
    EXPECT_EQ(layer->ChildCount(), 1) << "a runner has one bubble";
    EXPECT_EQ(bubble->Controller("type")->Selected(), 1);
    for (int i = 0; i < 10; ++i) Pass();
    EXPECT_FALSE(bubble->IsVisible()) << "two seconds are over";
    callNonsense();
    EXPECT_EQ(State(), EGameplayState::InProgress);
}

TEST_F(HudTest, AMapThatNoSheetKnowsShowsWhatTheLayoutSays) {
    constexpr int kUnknown = 987'654;
    const auto push = [&] {
        const auto notify = MakeRef<CLGameMatchRoomNty>();
        notify->GameMatchRoomData = MakeRef<GameMatchRoomData>();
        notify->GameMatchRoomData->GameMembers = MakeRef<Varnis::ArrayList<Ref<GameMember>>>();
        notify->GameMatchRoomData->FixedMap = MakeRef<Varnis::Array<std::int32_t>>(1);
        (*notify->GameMatchRoomData->FixedMap)[0] = kUnknown;
        home.Server().Push(notify);
        PassUntil([&] {
            const auto& room = Data().GameMatchRoom;
            return room && room->FixedMap && (*room->FixedMap)[0] == kUnknown;
        });
    };
    push();
    EXPECT_EQ(Shown(), (std::set<std::string>{"lobby", "scene"}));

    StartAlone(1001);
    Fire(EventConstants::OnEnterBattle);
    using Field = std::pair<const char*, const char*>;
    constexpr Field Fields[] = {{"GameOperate", "mapNameTxt"},
                                {"GameOperate", "targetTxt"},
                                {"GameStart", "mapNamTxt"},
                                {"GameStart", "desTxt"},
                                {"GameStart", "gameModeTxt"}};
    for (const auto& [part, field] : Fields) EXPECT_NE(Part(part)->Child(field)->Text(), "") << field;
    push();
    Data().CurrentRoundData.CurrentMapId = kUnknown;
    Fire(EventConstants::OnEnterBattle);
    Fire(EventConstants::OnGameOperate);
    for (const auto& [part, field] : Fields) {
        const auto layout = Utilities::GetGComponent(UITag::GameHUD, part);
        EXPECT_EQ(Part(part)->Child(field)->Text(), layout->Child(field)->Text()) << field;
    }
    for (int i = 0; i < 5; ++i) Pass();
    EXPECT_EQ(State(), EGameplayState::InProgress);
}

TEST_F(HudTest, NamesEachMemberOnceAndNobodyElse) {
    StartAlone(1001);
    const auto room = MakeRef<GameMatchRoomData>();
    room->GameMembers = MakeRef<Varnis::ArrayList<Ref<GameMember>>>();
    const auto add = [&](const std::string& number, const std::string& name) {
        const auto member = MakeRef<GameMember>();
        member->Role = MakeRef<QuenRoleInfo>();
        member->Role->digitID = number;
        member->Role->name = name;
        room->GameMembers->Add(member);
    };
    add("no number", "Nobody");
    add(std::string(GameGlobal::CharacterModule()->GetDigitId()),
        "[color=#ff0000]a\nb" + std::string(9'999, 'c'));
    add("5", "Twice");
    add("5", "Twice");
    for (int i = 100; i < 137; ++i) add(std::to_string(i), "Pip");
    Data().GameMatchRoom = room;
    for (int i = 0; i < 5; ++i) Frame();

    const auto names = Part("GamePlayerName")->Child<Kui::Component>("fullscreen_bg");
    std::vector<std::string> given;
    for (const auto& label : names->Children())
        if (const std::string name = label.As<Kui::Component>()->Child("name0")->Text(); !name.empty())
            given.push_back(name);
    ASSERT_EQ(given.size(), 32U);
    EXPECT_EQ(std::ranges::count(given, "Nobody"), 0);
    EXPECT_EQ(std::ranges::count(given, "Twice"), 1);
    // Only the player's own runner is there. The name is plain text in one line.
    int shown = 0;
    for (const auto& label : names->Children()) {
        if (!label->IsVisible()) continue;
        ++shown;
        const auto text = label.As<Kui::Component>()->Child("name0")->Text();
        EXPECT_TRUE(text.starts_with("[color=#ff0000]a b"));
        EXPECT_LT(text.size(), 40U);
    }
    EXPECT_EQ(shown, 1);
}

TEST_F(HudTest, AHeartMarksTeamMates) {
    StartAlone(1001);
    const auto room = MakeRef<GameMatchRoomData>();
    room->GameMembers = MakeRef<Varnis::ArrayList<Ref<GameMember>>>();
    const auto add = [&](const std::string& number, const std::string& name, const char* team) {
        const auto member = MakeRef<GameMember>();
        member->Role = MakeRef<QuenRoleInfo>();
        member->Role->digitID = number;
        member->Role->name = name;
        member->GameTeamId = team;
        room->GameMembers->Add(member);
    };
    add(std::string(GameGlobal::CharacterModule()->GetDigitId()), "Me", "hops");
    add("5", "Mate", "hops");
    add("6", "Stranger", "others");
    Data().GameMatchRoom = room;
    for (int i = 0; i < 5; ++i) Frame();
    std::string marked;
    for (const auto& label : Part("GamePlayerName")->Child<Kui::Component>("fullscreen_bg")->Children())
        if (label.As<Kui::Component>()->Child("mate")->IsVisible())
            marked += label.As<Kui::Component>()->Child("name0")->Text() + " ";
    EXPECT_EQ(marked, "Mate ");
}

// Runners around the own one, and whose names can be read.
class NamesTest : public HudTest {
protected:
    NamesTest() {
        StartAlone(1001);
        const auto room = MakeRef<GameMatchRoomData>();
        room->GameMembers = MakeRef<Varnis::ArrayList<Ref<GameMember>>>();
        const auto add = [&](int number, const std::string& name) {
            const auto member = MakeRef<GameMember>();
            member->Role = MakeRef<QuenRoleInfo>();
            member->Role->digitID = std::to_string(number);
            member->Role->name = name;
            room->GameMembers->Add(member);
        };
        for (int i = 0; i < kOthers; ++i) {
            add(kFirst + i, std::string(1, static_cast<char>('A' + i)));
            others_.push_back(Engine::Application::Current().Scenes().Create("Name"));
            others_.back()->SetActive(false);
            Anchors()[kFirst + i] = others_.back();
        }
        add(own_, "Me");
        Data().GameMatchRoom = room;
    }

    // The names that can be read when the other runners are so many metres to the right of the own one and
    // above, and all of them `ahead`.
    std::set<std::string> Read(const std::vector<Engine::Vector2>& places, float ahead = 0) {
        for (int frame = 0; frame < 60; ++frame) {
            const Engine::Transform& own = Anchors().at(own_)->Transform();
            const Engine::Transform& eye =
                Fight::FightBase::FightCtrl()->Camera.Control->RoleCamera()->Object().Transform();
            for (std::size_t i = 0; i < places.size(); ++i) {
                others_[i]->SetActive(true);
                others_[i]->Transform().SetPosition(own.Position() + eye.Right() * places[i].X +
                                                    eye.Up() * places[i].Y + eye.Forward() * ahead);
            }
            Frame();
        }
        std::set<std::string> names;
        for (const auto& label : Part("GamePlayerName")->Child<Kui::Component>("fullscreen_bg")->Children()) {
            const auto name = label.As<Kui::Component>()->Child("name0");
            if (label->IsVisible() && name->Alpha() == 1) names.insert(name->Text());
        }
        return names;
    }

    Engine::Vector3 PlaceOfFirst() const { return others_.front()->Transform().Position(); }

private:
    static constexpr int kOthers = 8, kFirst = 500;
    static std::map<int, Fight::ObjectHandle>& Anchors() {
        return Fight::FightBase::FightCtrl()->PlayerNamePos;
    }

    const int own_ = std::stoi(std::string(GameGlobal::CharacterModule()->GetDigitId()));
    std::vector<Fight::ObjectHandle> others_;
};

TEST_F(NamesTest, InACrowdTheNearestRunnerHasHisName) {
    using Names = std::set<std::string>;
    EXPECT_EQ(Read({{0.05F, 0}}), (Names{"Me"}));
    EXPECT_EQ(Read({{2, 0}}), (Names{"A", "Me"}));
    // A name over the own figure is hidden.
    EXPECT_EQ(Read({{0.2F, -1.2F}}), (Names{"Me"}));
}

TEST_F(NamesTest, WhoeverIsUnderTheFloorHasNone) {
    EXPECT_EQ(Read({{2, -2}, {-2, -3}}), (std::set<std::string>{"A", "Me"}));
    // Beside the floor, but behind its edge for whoever looks on.
    EXPECT_EQ(Read({{-12, -4}}, 10), (std::set<std::string>{"Me"}));
}

TEST_F(NamesTest, TheyStayAtTheHeadsWhileTheCameraTurns) {
    Read({{2, 0}});
    const auto& camera = Fight::FightBase::FightCtrl()->Camera.Control;
    camera->SetRotateX(camera->RotateX() + 30);
    application.Loop().Step(std::chrono::milliseconds(100));  // on a slow machine
    const auto names = Part("GamePlayerName")->Child<Kui::Component>("fullscreen_bg");
    const auto label = std::ranges::find_if(names->Children(), [](const Kui::Ref<Kui::Node>& one) {
        return one->IsVisible() && one.As<Kui::Component>()->Child("name0")->Text() == "A";
    });
    ASSERT_NE(label, names->Children().end());
    Kui::Vector2 head;
    ASSERT_TRUE(Utilities::GetUIPosFrom3D(PlaceOfFirst(), head));
    EXPECT_NEAR((*label)->Position().X, FromScreen(*names, head).X, 1);
}

TEST_F(NamesTest, SixAreEnough) {
    std::vector<Engine::Vector2> places;
    for (int i = 0; i < 8; ++i)
        places.emplace_back(i % 2 == 0 ? 1.5F : -1.5F, 0.6F * static_cast<float>(i / 2));
    const std::set<std::string> names = Read(places);
    EXPECT_EQ(names.size(), 6U);
    EXPECT_TRUE(names.contains("Me"));
}

// ---- To the match and back

TEST_F(HudTest, ARoomThatGoesAwayClosesOnlyTheWaiting) {
    const auto loseRoom = [&] {
        Data().GameMatchRoom = nullptr;
        Fire(EventConstants::OnGameMatchRoomUpdate);
        Frame();
    };
    Data().GameMode = GameMode::REST;
    UIManager::Instance().OpenUI(UITag::Shop);
    loseRoom();
    EXPECT_TRUE(IsOnTop(UITag::Shop));
    UIManager::Instance().OpenUI(UITag::Match);
    loseRoom();
    EXPECT_TRUE(IsOnTop(UITag::RaceMode));
    EXPECT_TRUE(IsOpen(UITag::Shop));
    EXPECT_FALSE(IsOpen(UITag::Match));
    Data().GameMode = GameMode::TIMING;
    UIManager::Instance().OpenUI(UITag::Match);
    loseRoom();
    EXPECT_TRUE(IsOnTop(UITag::RaceMode));
}

}  // namespace
}  // namespace Quen
