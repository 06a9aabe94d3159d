#include "app/screens/hud/Gameoperate.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/screens/hud/BattleGuide.h"
#include "app/screens/hud/ChatLayer.h"
#include "app/screens/hud/CourseName.h"
#include "app/screens/hud/RaceChat.h"
#include "app/screens/hud/RaceControls.h"
#include "app/screens/hud/StoryGoals.h"
#include "app/screens/hud/TeamScores.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/RaceModule.h"
#include "simulation/rules/match/FightRules.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Fight::FightBase;
using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMode;
using PlayMode = Kavra::Client::Modules::RaceModule::GamePlayMode;

namespace {

constexpr const char* kDrawRule = "race_draw_rule";

std::string Green(int number) {
    return "[color=#00ff00]" + std::to_string(number) + "[/color]";
}

PlayMode Mode() {
    return GameGlobal::RaceModule()->GameMode;
}

bool IsStory() {
    return GameGlobal::GameDataModule()->GameMode == GameMode::STORY;
}

// The first steps hide everything that they do not explain.
bool IsLesson() {
    return GameGlobal::GameDataModule()->GameMode == GameMode::GUIDE;
}

// The score that wins a race for points.
int TargetScore() {
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const Simulation::Frame* const frame = controller ? controller->VerifiedFrame() : nullptr;
    return frame ? Simulation::FightRules::GetTargetScore(*frame) : 0;
}

// What the player has to do. If the teams have different tasks, the text has one for each team, with "/"
// between them.
std::string TargetOf(const Kavra::Data::Rows::Map& map) {
    const std::string targets = GameDataManager::Lang(map.TeamDes);
    if (static_cast<PlayMode>(map.MapType) != PlayMode::Oppose || targets.empty())
        return GameDataManager::Lang(map.Des);
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const int team = controller ? controller->Standings.GetTeamIndex() : 0;
    int part = 0;
    std::size_t begin = 0;
    for (std::size_t end; part < team - 1 && (end = targets.find('/', begin)) != std::string::npos; ++part)
        begin = end + 1;
    return targets.substr(begin, targets.find('/', begin) - begin);
}

}  // namespace

Gameoperate::Gameoperate() : BaseHUDComp("GameOperate") {}
Gameoperate::~Gameoperate() = default;

void Gameoperate::Init() {
    controls_ = std::make_shared<RaceControls>(gComp);
    chatContent_ = gComp->Child("chatContent");
    raceChat_ = std::make_unique<RaceChat>(gComp->Child<Kui::Component>("chatContent"));
    chatLayer_ = std::make_unique<ChatLayer>(gComp->Child<Kui::Component>("chatLayerContent"),
                                             gComp->Child("time_face"));
    story_ = std::make_unique<StoryGoals>(gComp->Child<Kui::List>("storyCondList"));
    guide_ = std::make_shared<BattleGuide>(gComp);
    gComp->Child("exitBtn")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::GameExit); });
    gComp->Child("skipLessonBtn")->OnClick().Add<&Gameoperate::AskToSkipLesson>(this);
    gComp->Child("chatBtn")->OnClick().Add<&Gameoperate::OnChatBtnClick>(this);
}

void Gameoperate::SetPage(const char* controller, int page) const {
    gComp->Controller(controller)->Select(page);
}

void Gameoperate::SetText(const char* field, const std::string& text) const {
    gComp->Child(field)->SetText(text);
}

// ---- Showing

void Gameoperate::Refresh() {
    shown_ = {};
    SetPage("showRank", 0);
    controls_->Refresh();
    SetRaceInfoByMode();
    ShowClock();
    ShowCounts();
    const Fight::FightController* const controller = FightBase::FightCtrl();
    SetPage("showWatch", controller && !controller->IsJoin() ? 1 : 0);
}

void Gameoperate::ShowAll() {
    ChatRetract();  // the phrases would cover the course
    Show();
    if (!MatchManager::Instance().IsSignle())
        SetPage(Mode() == PlayMode::Oppose ? "showScore" : "showRank", 1);
    else if (IsStory())
        SetPage("showRank", 1);
    SetPage("showWatch", 0);
}

void Gameoperate::ShowWatch() {
    Show();
    if (!MatchManager::Instance().IsSignle())
        SetPage(Mode() == PlayMode::Oppose ? "showScore" : "showRank", 1);
    SetPage("showWatch", 1);
    SetPage("showChat", 0);
}

// Hides the controls while another window covers them.
void Gameoperate::ShowThumbs(bool areShown) const {
    for (const char* const control : {"rockingBar", "gameSkillBtn", "jumpBtn"})
        gComp->Child(control)->SetAlpha(areShown ? 1.0F : 0.0F);
}

void Gameoperate::Hide() {
    BaseHUDComp::Hide();
    ChatRetract();
    // The next goal may come at once, and its result is no draw.
    if (shown_.IsNextGoal) FloatingTipsManager::Instance().Withdraw(kDrawRule);
    // The lesson may end by itself while the player is asked.
    const auto question = UIManager::Instance().GetUI(UITag::CommonConfirm);
    if (question && skipQuestion_ && question->args == skipQuestion_) question->Close();
}

void Gameoperate::SetRaceInfoByMode() {
    const bool isAlone = MatchManager::Instance().IsSignle();
    for (const char* const controller : {"showRankList", "showTime", "showScore", "isScoreTime", "showStory"})
        SetPage(controller, 0);
    SetPage("showChat", isAlone ? 0 : 1);
    SetPage("showExitBtn", isAlone ? 1 : 0);

    const auto map = GameDataManager::Instance().MapTemplates.Get(
        GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId);
    const PlayMode mode = map ? static_cast<PlayMode>(map->MapType) : PlayMode::None;
    GameGlobal::RaceModule()->GameMode = mode;
    SetPage("goods", map && map->Id == Kavra::Data::kStarHarvest);
    SetText("mapNameTxt", CourseName());
    SetText("targetTxt", map ? TargetOf(*map) : "");
    SetPage("showRaceMode", std::max(static_cast<int>(mode) - 1, 0));
    if (mode == PlayMode::integral) SetPage("showTime", 2);
    if (mode == PlayMode::Speed || mode == PlayMode::Oppose) SetPage("showTime", 1);
    if (mode == PlayMode::Oppose) {
        SetPage("showScore", 1);
        SetText("blueScoreTxt", "0");
        SetText("redScoreTxt", "0");
    }

    if (IsStory()) {
        SetPage("showStory", 1);
        story_->Show();
    } else if (IsLesson()) {
        SetPage("showRaceMode", 4);
        SetText("mapNameTxt", "");
        SetText("targetTxt", "");
        SetPage("showTime", 0);
        SetPage("showExitBtn", 0);
        if (FightBase::FightState() != Simulation::EGameplayState::InProgress) guide_->Greet();
    }
}

// ---- In each frame

void Gameoperate::OnUpdate(float) {
    chatLayer_->Update();
    if (!IsVisible()) return;
    ShowThumbs(!UIManager::Instance().IsExistWnd());
    controls_->Update();
    guide_->Update();
    const Simulation::EGameplayState state = FightBase::FightState();
    // The last goal may end the round.
    if (state == Simulation::EGameplayState::Finished) ShowTeamScores();
    if (state != Simulation::EGameplayState::InProgress) return;
    ShowClock();
    ShowCounts();
    ShowTeamScores();
}

void Gameoperate::ShowClock() {
    const auto& match = MatchManager::Instance();
    // Before the race, the clock shows how long it can last.
    const bool isRunning = FightBase::FightState() == Simulation::EGameplayState::InProgress;
    const auto passed = isRunning ? FightBase::FightStateTime() : Lockstep::Fixed();
    auto time = match.IsSignle() ? passed : match.RuntimeConfig().MaxTime - passed;
    // A draw goes on.
    if (Mode() == PlayMode::Oppose && time <= 0 && shown_.Blue == shown_.Red) {
        time += Simulation::FightRules::NextGoalTime;
        if (!std::exchange(shown_.IsNextGoal, true)) {
            SetText("targetTxt", Lang("下一球决胜！"));
            FloatingTipsManager::Instance().Fire(kDrawRule);
        }
    }
    const int seconds = std::max(time.ToInt(), 0);
    if (std::exchange(shown_.Seconds, seconds) == seconds) return;
    SetText("timeTxt", Utilities::GetFormatTime(seconds, false));
}

void Gameoperate::ShowCounts() {
    const PlayMode mode = Mode();
    if (mode == PlayMode::Oppose) return;
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const Simulation::RuntimeConfig& round = MatchManager::Instance().RuntimeConfig();
    // Where players are thrown out one by one, who is left counts, and not who has passed.
    const bool areLeft = mode == PlayMode::Eliminate;
    const int most = areLeft ? round.PlayerCount : round.MaxPassCount;
    const int counted = !controller ? 0
                        : areLeft   ? controller->Standings.CountLeft()
                                    : controller->Standings.ShowRandNum();
    const int count = std::clamp(counted, 0, most);
    const bool isAlone = IsStory() || mode == PlayMode::integral;
    if (std::exchange(shown_.Count, count) != count)
        SetText("rankTxt", isAlone ? Green(count) : Green(count) + "/" + std::to_string(most));
    if (isAlone) SetIntegralScore();
}

void Gameoperate::SetIntegralScore() {
    if (Mode() != PlayMode::integral) return;
    const int score = MatchManager::Instance().Results.GetIntegralScore();
    const int before = std::exchange(shown_.Score, score);
    if (before == score) return;
    SetText("scoreTxt", Green(score) + "/" + std::to_string(TargetScore()));
    if (before >= 0 && score > before) AudioMixerManager::Instance().PlayActiveEffectAudio("CountUp");
}

void Gameoperate::ShowTeamScores() {
    const auto scores = TeamScores();
    if (!scores) return;
    const auto [blue, red] = *scores;
    if (std::exchange(shown_.Blue, blue) != blue) SetText("blueScoreTxt", std::to_string(blue));
    if (std::exchange(shown_.Red, red) != red) SetText("redScoreTxt", std::to_string(red));
}

void Gameoperate::AskToSkipLesson() {
    const auto question = Varnis::MakeRef<CommonConfirmArgs>();
    question->Des = Lang("ask_skip_lesson");
    question->type = 2;
    // The same event as when the player has finished the first steps.
    question->ConfirmAction = [] { GameGlobal::Fire(EventConstants::OnLocalGameOver); };
    skipQuestion_ = question;
    UIManager::Instance().OpenUI(UITag::CommonConfirm, question);
}

// ---- Phrases

void Gameoperate::OnChatBtnClick() {
    isChatExpand_ ? ChatRetract() : ChatExpand();
}

void Gameoperate::ChatExpand() {
    isChatExpand_ = true;
    raceChat_->Refresh();
    ScaleChat(0, 1);
}

void Gameoperate::ChatRetract() {
    if (std::exchange(isChatExpand_, false)) ScaleChat(1, 0);
}

void Gameoperate::ScaleChat(float from, float to) {
    constexpr float chatExpandTime = 0.2F;
    // While the phrases are open, the back key closes them.
    gComp->Child<Kui::Button>("chatBtn")->SetAnswersBack(isChatExpand_);
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(*chatContent_);
    tweens.Start(from, to, chatExpandTime).SetTarget(chatContent_).OnStep([chat = chatContent_](float scale) {
        chat->SetScale(Kui::Vector2(scale));
    });
}

}  // namespace Quen
