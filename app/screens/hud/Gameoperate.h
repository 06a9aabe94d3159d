#pragma once

#include "app/core/IArgs.h"
#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

class BattleGuide;
class ChatLayer;
class RaceChat;
class RaceControls;
class StoryGoals;

// The controls of a race, with its clock, counts, rules and phrases.
class Gameoperate : public BaseHUDComp {
public:
    Gameoperate();
    ~Gameoperate() override;

    void Init() override;
    void Refresh() override;
    void Hide() override;
    void OnUpdate(float seconds) override;

    // ShowAll is for runners, ShowWatch for spectators.
    void ShowAll();
    void ShowWatch();

private:
    void SetPage(const char* controller, int page) const;
    void SetText(const char* field, const std::string& text) const;

    void ShowThumbs(bool areShown) const;
    void SetRaceInfoByMode();
    void ShowClock();
    void ShowCounts();
    void ShowTeamScores();
    void SetIntegralScore();

    // The first steps never come again.
    void AskToSkipLesson();

    void OnChatBtnClick();
    void ChatExpand();
    void ChatRetract();
    void ScaleChat(float from, float to);

    // The numbers on the screen. Texts are only made again when one of them changes.
    struct Shown {
        int Seconds = -1;
        int Count = -1;
        int Score = -1;
        int Blue = -1;
        int Red = -1;
        bool IsNextGoal = false;
    };

    std::shared_ptr<RaceControls> controls_;
    std::unique_ptr<RaceChat> raceChat_;
    std::unique_ptr<ChatLayer> chatLayer_;
    std::unique_ptr<StoryGoals> story_;
    std::shared_ptr<BattleGuide> guide_;
    Kui::Ref<Kui::Node> chatContent_;
    Varnis::Ref<IArgs> skipQuestion_;
    bool isChatExpand_ = false;
    Shown shown_;
};

}  // namespace Quen
