/*
 * Plays the guided lesson course inside a running client and checks how it goes on, waits, is
 * skipped and gets reported. Each test calls Begin, which sets up the newcomer before it starts
 * the match, and then lets frames pass until the newcomer's lessons or its end mark show the
 * wanted state. The runner's input comes from one poll callback in the fixture, so a flag decides
 * whether he plays the course or does nothing.
 */
#include "app/battle/runtime/TeachBase.h"
#include "client/modules/GuideModule.h"
#include "framework/uikit/text/TextField.h"
#include "platform/window/ScriptedWindow.h"
#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/game/Newcomer.h"

namespace Quen {
namespace {

class TutorialTest : public BattleEvening {
protected:
    TutorialTest() {
        // The flag is read at each poll, not when the callback is added, so a test can set it
        // after construction. While it is false, the poll gets an empty input and lessons don't
        // get done by playing.
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.VerifiedFrame());
            poll.Set(runs ? player_.Play(frame, poll.Player) : Simulation::Input());
        });
    }
    void Begin() {
        // A second Begin in the same test replaces the newcomer, so lessons and the end of an
        // earlier round can't satisfy the waits of the next one.
        newcomer.emplace();
        Data().GameMode = GameMode::GUIDE;
        match.StartSingleGame(1031, nullptr, MatchState::TimeSingle);
    }
    // Commands one step for each look at the lessons until the newest is the wanted one, and none
    // before the first lesson has begun. Going from 2 to 4, it commands while the newest is 2 or 3
    // and stops at 4. Ask only for a lesson that is still ahead, since a step never leads back.
    void GoOnTo(int lesson) {
        PassUntil([&] {
            const bool isThere = !newcomer->Lessons.empty() && newcomer->Lessons.back() == lesson;
            if (!isThere && !newcomer->Lessons.empty())
                Fight::FightBase::Inst()->Teach().SendCommand_NextStep();
            return isThere;
        });
    }
    static constexpr const char* kSkips = "CommonConfirmWnd/bg/rightButton";
    Window::ScriptedWindow& TheWindow() {
        // The cast to a reference throws if the application runs with another kind of window.
        return dynamic_cast<Window::ScriptedWindow&>(application.Window());
    }

    std::optional<Newcomer> newcomer;
    bool runs = false;

private:
    Simulation::CoursePlayer player_;
};

TEST_F(TutorialTest, LeadsThroughItsLessonsWithinAMinute) {
    runs = true;
    Begin();
    const double begun = application.Loop().RealSeconds();
    PassUntil([&] { return newcomer->IsThrough; });
    EXPECT_LT(application.Loop().RealSeconds() - begun, 60);
    EXPECT_EQ(newcomer->Lessons, Newcomer::All());
    EXPECT_EQ(exits, 1);
    EXPECT_EQ(Fight::FightBase::Game(), nullptr);
}

TEST_F(TutorialTest, WhoeverIsSlowHasTimeForEachStep) {
    Begin();
    // Nobody plays here, so GoOnTo has to bring up each lesson. The clock starts after the lesson
    // is reached, and the wait ends either after 60 seconds or, as a failure, with the course.
    for (const int lesson : {2, 3, 4, 5}) {
        GoOnTo(lesson);
        const double begun = application.Loop().RealSeconds();
        PassUntil([&] { return newcomer->IsThrough || application.Loop().RealSeconds() - begun > 60; });
        ASSERT_FALSE(newcomer->IsThrough) << lesson;
    }
}

TEST_F(TutorialTest, OneCanLeaveItAtAnyMoment) {
    for (const bool isInRace : {false, true}) {
        SCOPED_TRACE(isInRace);
        Begin();
        // The first round leaves as soon as the skip button can be tapped, by Escape; the second
        // waits for a lesson and uses the button. Both meet the same question.
        PassUntil([&] { return isInRace ? !newcomer->Lessons.empty() : CanTap("skipLessonBtn"); });
        if (isInRace)
            Tap("skipLessonBtn");
        else
            TheWindow().Strike(Window::Key::Escape);
        Tap(kSkips);
        PassUntil([&] { return newcomer->IsThrough; });
        EXPECT_EQ(Fight::FightBase::Game(), nullptr);
        EXPECT_TRUE(CanTap("btn_battle"));
        PassUntil([] { return !GameGlobal::Client()->GuideModule->HasToTellFightGuide(); });
    }
}

TEST_F(TutorialTest, NEndsATalkAndNothingElse) {
    // A talk counts as shown as long as the guide component has children.
    const auto isTold = [this] {
        return !player->Find("gameGuide").As<Kui::Component>()->Children().empty();
    };
    const auto press = [this] {
        TheWindow().Strike(Window::Key::N);
        Frame();
    };
    Begin();
    PassUntil([&] { return CanTap("skipLessonBtn") && isTold(); });
    press();
    EXPECT_FALSE(isTold()) << "the greeting";
    PassUntil([&] { return !newcomer->Lessons.empty(); });

    // The course has no lesson that waits for a talk, so the first one becomes one, with the greeting.
    const auto* const teach = Fight::FightBase::VerifiedFrame()->TryGetSingleton<Simulation::Teach>();
    // Written through the frame's own pointer, so the lesson that is already running becomes a
    // talk, without a new one being started.
    const_cast<Simulation::Teach*>(teach)->mainTeachData.teachType = Simulation::TeachType::Talk;
    Data().FightGuideId = 1;
    GameGlobal::Fire(EventConstants::OnFightGuideAdd);
    press();
    // This second press must not end lesson 3 as well. The eight passes further down give a wrong
    // step time to show itself.
    press();
    PassUntil([&] { return newcomer->Lessons.back() == 3; });
    for (int i = 0; i < 8; ++i) Pass();
    EXPECT_EQ(newcomer->Lessons.back(), 3);
}

TEST_F(TutorialTest, NobodyIsAskedWhetherToSkipWhatIsOver) {
    Begin();
    PassUntil([&] { return !newcomer->Lessons.empty(); });
    Tap("skipLessonBtn");
    // The question is left open without an answer while the course ends, and must not outlast it.
    Until([&] { return CanTap(kSkips); });
    PassUntil([&] { return newcomer->IsThrough; });
    EXPECT_FALSE(IsOpen(UITag::CommonConfirm));
}

TEST_F(TutorialTest, TheServerHearsOfItAlsoBehindALostConnection) {
    Begin();
    PassUntil([&] { return CanTap("skipLessonBtn"); });
    Tap("skipLessonBtn");
    Until([&] { return CanTap(kSkips); });
    // The question has to be open before the connection is cut, so that the answer falls into the
    // time without a server. The report then stays pending until ComeBack.
    player->Pause();
    home.Server().Cut();
    Tap(kSkips);
    PassUntil([&] { return newcomer->IsThrough; });
    ComeBack();
    PassUntil([] { return !GameGlobal::Client()->GuideModule->HasToTellFightGuide(); });
}

TEST_F(TutorialTest, ItsWordsGoByWhatThePlayerHolds) {
    // These two keys print other letters, as on a French keyboard, while S and D keep theirs. WASD
    // therefore has to read ZQSD in the first case below.
    for (const auto& [key, printed] : {std::pair(Window::Key::W, "Z"), std::pair(Window::Key::A, "Q")})
        TheWindow().Print(key, printed);
    Begin();
    PassUntil([&] { return !newcomer->Lessons.empty(); });
    // Each event comes from another device, and the words follow the latest one after a single
    // frame.
    const std::pair<Window::Event, const char*> cases[] = {
        {Window::KeyChange{.key = Window::Key::W, .isDown = true}, "Run with ZQSD or the arrow keys"},
        {Window::FingerChange{.position = {600, 500}}, "Push the stick and take a walk."},
        {Window::StickMove{Window::Stick::Left, {0, 1}}, "Run with the left stick"},
    };
    for (const auto& [event, words] : cases) {
        TheWindow().Arrive(event);
        Frame();
        EXPECT_EQ(player->Find("gameGuide/1/words/title").As<Kui::TextField>()->ShownText(), words);
    }
}

TEST_F(TutorialTest, AnArrowShowsAFingerItsControl) {
    Begin();
    // A touch comes first, as the arrow is meant for fingers.
    TheWindow().Tap({600, 500});
    for (const auto& [lesson, control] : {std::pair(2, "rockingBar"), std::pair(4, "jumpBtn")}) {
        GoOnTo(lesson);
        const auto arrow = player->Find("gameGuide/0"), target = player->Find(control);
        EXPECT_TRUE(player->Find("gameGuide/0/face")->IsOnScreen());
        // Takes the middle of the arrow's far edge as its tip and converts it into the control's
        // own coordinates. There, half the width and a Y of 0 mean the middle of the edge where Y
        // begins.
        const Kui::Vector2 tip = arrow->To(*target)({arrow->Size().X, arrow->Size().Y / 2});
        EXPECT_NEAR(tip.X, target->Size().X / 2, 8) << control;
        EXPECT_NEAR(tip.Y, 0, 24) << control;
    }
}

}  // namespace
}  // namespace Quen
