/*
 * Checks how a player's skills run on the client while the server's messages confirm them,
 * contradict them or come late. The player acts through SendUnitLaunchSkill and Push, the server
 * through Launch, Say and Answer, and frames of 50 ms carry both on, so the order of these calls
 * is the scenario. A skill the player asks for plays at once, before any answer. Whether it played
 * on or was begun anew is told by comparing the action objects.
 */
#include <algorithm>
#include <cmath>
#include <functional>

#include "tests/zone/replica/TestZone.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/messages/SystemMessages.schema.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

using enum UnitActionStatus;

class PlayerSkillsTest : public TestZone {
protected:
    // Some tests call this again themselves, to go on with a new zone and player.
    void SetUp() override {
        TestZone::SetUp();
        player = AddPlayer(7, {10, 10, GroundZ});
        Frame(50);
    }

    // The server begins a skill.
    void Launch(std::int32_t skill, std::uint32_t target = 0,
                const std::optional<Vector3>& place = std::nullopt) {
        const auto launch = MakeRef<UnitLaunchSkillEvent>();
        launch->object_id = 7;
        launch->skill_id = skill;
        launch->target_object_id = target;
        if (place) launch->spell_target_pos.emplace(*place);
        zone->ProcessMessage(launch);
        // The state goes along with the launch, so the server also reports him as being in the
        // skill.
        Say(Skill);
    }
    void Say(UnitActionStatus state) {
        const auto told = MakeRef<SyncPosEvent>();
        UnitSyncPos of;
        of.Begin(7);
        of.SetUnitMainState(static_cast<std::uint8_t>(state));
        told->readed_units_pos->Add(of);
        zone->ProcessMessage(told);
    }
    Ref<UnitLaunchSkillResponse> Answer(const UnitLaunchSkillRequest& request, bool isLaunched) {
        auto answer = MakeRef<UnitLaunchSkillResponse>();
        answer->object_id = 7;
        // The message id ties the answer to one request, which matters when several requests for
        // the same skill are open.
        answer->SetMessageID(request.MessageID());
        answer->IsLaunched = isLaunched;
        zone->ProcessMessage(answer);
        return answer;
    }
    // Pushes the stick along Y in frames of 50 ms. Returns how far the player got.
    float Push(int frames) {
        const float y = player->Y();
        for (; frames > 0; --frames) {
            player->SendUnitAxisAngle(1.5707963f, 1, 1.5707963f);
            Frame(50);
        }
        return player->Y() - y;
    }

    Ref<LayerPlayer> player;
};

}  // namespace

// The skill has three actions: the player prepares, whirls about as the stick says, and is dizzy until he
// walks on.
TEST_F(PlayerSkillsTest, AreSteeredAndBrokenOffByTheStick) {
    std::vector<std::int32_t> begun;
    player->OnSkillActionStart.Add(
        [&](LayerUnit&, const UnitSkillAction& action) { begun.push_back(action.CurrentActionIndex()); });
    Launch(2);
    Frame(50);
    EXPECT_EQ(player->CurrentState(), Skill);
    // The frame before and these seven make 400 ms of preparation, in which the stick neither
    // moves nor turns him.
    EXPECT_EQ(Push(7), 0);
    EXPECT_EQ(player->Direction(), 0);

    sent.clear();
    EXPECT_GT(Push(10), 2) << "whirling";
    EXPECT_NE(LastSent<UnitAxisAction>(), nullptr) << "the server hears what steers him";
    EXPECT_EQ(LastSent<UnitUpdatePosAction>()->pos, player->Position());
    EXPECT_EQ(LastSent<UnitUpdatePosAction>()->st, NA);
    const float y = player->Y();
    // In these 1200 ms the whirling ends and the third action begins, while without the stick he
    // does not drift.
    for (int frame = 0; frame < 24; ++frame) Frame(50);
    EXPECT_EQ(player->Y(), y) << "nobody steers";
    ASSERT_NE(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentSkillAction()->CurrentActionIndex(), 2);
    EXPECT_EQ(begun, (std::vector{0, 1, 2}));

    sent.clear();
    EXPECT_GT(Push(1), 0) << "walks in the frame in which he wants to";
    EXPECT_EQ(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentState(), Move);
    ASSERT_GE(sent.size(), 2u);
    EXPECT_NE(sent[0].As<UnitAxisAction>(), nullptr) << "what ends the skill comes before the step";
    // Now the server has heard that the skill was broken off.
    Say(Idle);
    EXPECT_GT(Push(2), 0);
    EXPECT_EQ(player->CurrentState(), Move);
}

TEST_F(PlayerSkillsTest, DashAheadOfTheServer) {
    // After 100 ms the player runs 3 cells in 300 ms, and stops in front of his target.
    const auto added = MakeRef<PlayerSkillAddedEvent>();
    added->object_id = 7;
    added->Skill = MakeRef<SkillTemplate>();
    added->Skill->ID = 50;
    added->Skill->AttackBodyTouchRange = 0.5f;
    const auto action = MakeRef<UnitActionData>();
    action->Action->TimeMS = 500;
    action->IsFaceToTarget = true;
    // The key frame starts the run 100 ms into an action of 500 ms, so the run is over after 400
    // ms and the action a little later.
    action->KeyFrames->Add(MakeRef<UnitActionData_KeyFrame>());
    (*action->KeyFrames)[0]->FrameMS = 100;
    (*action->KeyFrames)[0]->Move = MakeRef<StartMove>();
    (*action->KeyFrames)[0]->Move->KeepTimeMS = 300;
    added->Skill->ActionQueue->Add(action);
    zone->ProcessMessage(added);

    const auto other = AddUnit(8, 2, {10, 14.7f, GroundZ});
    // One frame for the launch comes on top of the given number. So dash(12) makes 650 ms, longer
    // than the whole action, and dash(4) makes 250 ms, which is in the middle of the run.
    const auto dash = [&](std::int32_t frames) {
        Launch(50, 8);
        Frame(50);
        EXPECT_NEAR(player->Direction(), 1.5707963f, 1e-4f) << "towards the target";
        for (; frames > 0; --frames) Frame(50);
    };
    dash(12);
    EXPECT_EQ(player->CurrentSkillAction(), nullptr);
    // The player is still at his old place on the server, which must not pull him back.
    EXPECT_NEAR(player->Y(), 13, 1e-3f);
    // A free run of 3 from here would end at 15, beyond the target at 14.7. He has to stop more
    // than 1.5 short of it, but not before he has run 0.4.
    player->ForceSyncPos({10, 12, GroundZ});
    dash(12);
    EXPECT_LT(player->Y(), other->Y() - 1.5f);
    EXPECT_GT(player->Y(), 12.4f);

    player->ForceSyncPos({10, 10, GroundZ});
    dash(4);
    const auto stop = MakeRef<PlayerSkillStopEvent>();
    stop->object_id = 7;
    stop->SkillID = 50;
    zone->ProcessMessage(stop);
    // One frame takes in the stop. After it his place must not change, although the run had time
    // left.
    Frame(50);
    const float stopped = player->Y();
    EXPECT_GT(stopped, 10);
    Frame(50);
    EXPECT_EQ(player->Y(), stopped);
}

TEST_F(PlayerSkillsTest, DashesTellHowFarTheyAre) {
    const auto move = MakeRef<StartMove>();
    move->SpeedSEC = 10;
    move->KeepTimeMS = 100;
    SkillDash& dash = player->PreSkillMove(move);
    EXPECT_EQ(dash.TotalTimeMS(), 100);
    EXPECT_FALSE(dash.Update(50));
    EXPECT_FALSE(dash.IsEnd());
    EXPECT_NEAR(dash.TotalDistance(), 0.5f, 1e-4f);
    // It ends before a target, whatever time is left.
    dash.SetMoveTarget(AddUnit(8, 2, {11.5f, 10, GroundZ}), 1);
    // At 10 per second he has run 0.5 in 50 ms, from x 10 to 10.5. The target at 11.5 is then 1
    // away, the distance given with it, so the dash ends early and adds nothing.
    EXPECT_TRUE(dash.Update(10));
    EXPECT_TRUE(dash.IsEnd());
    EXPECT_NEAR(dash.TotalDistance(), 0.5f, 1e-4f);
}

TEST_F(PlayerSkillsTest, EndWithTheServersState) {
    Launch(2);
    Frame(50);
    ASSERT_NE(player->CurrentSkillAction(), nullptr);
    Say(Damage);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentState(), Damage);

    const auto next = MakeRef<UnitSkillActionChangeEvent>();
    next->object_id = 7;
    // The skill has the actions 0 to 2. Index 2 skips straight to the last one, while the 9 used
    // further down lies beyond them and ends the skill.
    next->ActionIndex = 2;
    Launch(2);
    zone->ProcessMessage(next);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction()->CurrentActionIndex(), 2);
    next->ActionIndex = 9;
    zone->ProcessMessage(next);
    Frame(50);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), nullptr);
}

// Messages need 200 ms.
TEST_F(PlayerSkillsTest, BeginBeforeTheServerHasAnswered) {
    std::vector<std::int32_t> begun;
    player->OnSkillActionStart.Add(
        [&](LayerUnit&, const UnitSkillAction& action) { begun.push_back(action.CurrentActionIndex()); });
    player->SendUnitLaunchSkill(2);
    const auto request = LastSent<UnitLaunchSkillRequest>();
    ASSERT_NE(request, nullptr);
    EXPECT_EQ(player->CurrentState(), Skill);
    Say(Idle);
    for (int frame = 0; frame < 10; ++frame) Frame(50);
    const auto action = player->CurrentSkillAction();
    ASSERT_NE(action, nullptr) << "what the server said before it knew of the skill is old";
    EXPECT_EQ(begun, (std::vector{0, 1}));
    EXPECT_GT(Push(2), 0);

    const auto skill = player->GetSkillState(2);
    const std::int32_t passed = skill->PassTimeMS();
    // The confirmation meets a skill that is already running. It must keep the action object, not
    // set back the passed time and begin no action a second time.
    Launch(2);
    Answer(*request, true);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), action) << "it plays on";
    EXPECT_GE(skill->PassTimeMS(), passed) << "and cools down";
    EXPECT_EQ(begun, (std::vector{0, 1}));
    // An Idle was passed over above, but this one ends the skill, because the server has launched
    // it in the meantime.
    Say(Idle);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), nullptr) << "now the server counts";
    EXPECT_EQ(player->CurrentState(), Idle);
}

TEST_F(PlayerSkillsTest, AreTakenBackWhenTheServerRefuses) {
    player->SendUnitLaunchSkill(2);
    Frame(50);
    Answer(*LastSent<UnitLaunchSkillRequest>(), false);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentState(), Idle);
    // The refusal must leave no cooldown behind, or he would have to wait for a skill that was not
    // used.
    EXPECT_FALSE(player->GetSkillState(2)->IsCD());
    EXPECT_GT(Push(1), 0);

    // The skill was broken off before the server has begun it. It must not begin again.
    player->SendUnitLaunchSkill(3);
    Frame(50);
    EXPECT_GT(Push(2), 0);
    // Walking has broken the skill off here while its request was still under way. This launch is
    // the late echo of that request, so he must keep walking.
    Launch(3);
    EXPECT_GT(Push(2), 0);
    EXPECT_EQ(player->CurrentState(), Move);
    // The server reports the end of the former skill while the next one is already played.
    player->SendUnitLaunchSkill(2);
    const auto stop = MakeRef<PlayerSkillStopEvent>();
    stop->object_id = 7;
    // Names skill 3 while 2 is playing. A stop has to be matched by skill, or it would end the
    // wrong one.
    stop->SkillID = 3;
    zone->ProcessMessage(stop);
    Frame(50);
    ASSERT_NE(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentSkillAction()->SkillData().ID, 2);
}

// On guard, the server strikes for the player. It may do so before it hears of a strike of his own, which is
// over here by then.
TEST_F(PlayerSkillsTest, OfTheServerAreShownBesidesHisOwn) {
    player->SendUnitLaunchSkill(1);
    while (player->CurrentSkillAction()) Frame(50);
    // The skill id is that of his own strike, but his request named neither this target nor a
    // place. It must be shown, and not taken for an echo of the strike that is over.
    Launch(1, 8, Vector3(12, 10, GroundZ));
    Frame(50);
    EXPECT_NE(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentState(), Skill);
}

// The host may also use the skill of the player's request otherwise than he began it here.
TEST_F(PlayerSkillsTest, BeginAnewWhenTheHostUsesThemOtherwise) {
    const struct {
        const char* What;
        bool IsAnew;
        std::function<void(UnitLaunchSkillEvent&)> Change;
    } cases[] = {
        {"the same", false, [](auto&) {}},
        {"the times of the template", false,
         [&](auto& told) {
             // Read when the case runs, after the skill has begun, so these are the times of the
             // action now playing.
             const auto& times = player->CurrentSkillAction()->ActionTimeArray();
             told.action_time_array = MakeRef<Varnis::Array<std::int32_t>>(std::ssize(times));
             std::ranges::copy(times, told.action_time_array->begin());
         }},
        {"other times", true,
         [](auto& told) {
             told.action_time_array = MakeRef<Varnis::Array<std::int32_t>>(1);
             (*told.action_time_array)[0] = 700;
         }},
        {"another target", true, [](auto& told) { told.target_object_id = 9; }},
        {"faster", true, [](auto& told) { told.fast_action_rate = 2; }},
    };
    for (const auto& one : cases) {
        // Each case needs a player without a running skill, so zone, player and target are set up
        // again.
        SetUp();
        AddUnit(8, 2, {12, 10, GroundZ});
        player->SendUnitLaunchSkill(2, 8);
        const auto early = player->CurrentSkillAction();
        ASSERT_NE(early, nullptr);
        const auto told = MakeRef<UnitLaunchSkillEvent>();
        told->object_id = 7;
        told->skill_id = 2;
        told->target_object_id = 8;
        // Up to here the event repeats the request exactly, skill 2 on target 8. The case then
        // changes at most one thing about it.
        one.Change(*told);
        zone->ProcessMessage(told);
        Frame(50);
        ASSERT_NE(player->CurrentSkillAction(), nullptr) << one.What;
        EXPECT_EQ(player->CurrentSkillAction() != early, one.IsAnew) << one.What;
    }
}

// However late a refusal comes, the player stands and can move.
TEST_F(PlayerSkillsTest, DoNotHoldHimWhenTheyAreRefusedLate) {
    const auto refuse = [&] {
        Answer(*LastSent<UnitLaunchSkillRequest>(), false);
        Frame(50);
        EXPECT_EQ(player->CurrentState(), Idle);
        EXPECT_FALSE(player->GetSkillState(3)->IsCD());
        EXPECT_GT(Push(1), 0);
        // Releases the stick, so that the next skill begins from standing.
        player->SendUnitAxisAngle(0, 0, 0);
        Frame(50);
    };
    player->SendUnitLaunchSkill(3);
    for (int frame = 0; frame < 20; ++frame) Frame(50);
    refuse();
    // The hit that was the reason for the refusal was reported earlier.
    player->SendUnitLaunchSkill(3);
    Frame(50);
    // Damage and Idle have replaced the early skill before its refusal arrives. The refusal must
    // still leave him free to move and without a cooldown.
    for (const UnitActionStatus state : {Damage, Idle}) {
        Say(state);
        Frame(50);
        EXPECT_EQ(player->CurrentState(), state);
    }
    refuse();
}

// The player uses a strike again as soon as possible, while the answers of the server are late.
TEST_F(PlayerSkillsTest, BeginWhileFormerOnesAreOnTheirWay) {
    std::vector<Ref<UnitLaunchSkillRequest>> requests;
    for (int strike = 0; strike < 3; ++strike) {
        player->SendUnitLaunchSkill(1);
        requests.push_back(LastSent<UnitLaunchSkillRequest>());
        ASSERT_NE(player->CurrentSkillAction(), nullptr);
        // 600 ms are enough for a strike to make way for the next. After the third just 100 ms
        // pass, so it is still playing when the answers come.
        for (int frame = 0; frame < (strike < 2 ? 12 : 2); ++frame) Frame(50);
    }
    const auto last = player->CurrentSkillAction();
    // Launch and first answer belong to the first strike, and the Idle after them must not end the
    // third. All three requests are for skill 1, so the message id has to tell whose refusal it
    // is.
    Launch(1);
    Answer(*requests[0], true);
    Frame(50);
    Say(Idle);
    Answer(*requests[1], false);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), last) << "only the one before was refused";
    Answer(*requests[2], false);
    Frame(50);
    EXPECT_EQ(player->CurrentSkillAction(), nullptr);
    EXPECT_EQ(player->CurrentState(), Idle);
}

// A listener may call any function of the player at once.
TEST_F(PlayerSkillsTest, ListenersMayCallAnything) {
    const std::function<void()> inputs[] = {
        [&] { player->SendUnitAxisAngle(1, 1, 1); },
        [&] { player->SendUnitAxisAngle(1, 0, 1); },
        [&] {
            player->SendUpdatePos({11, 10, GroundZ}, 1, ClientCustom, "sits");
        },
    };
    const std::function<void()> wishes[] = {
        [&] { player->SendUnitStopMove(); },
        [&] { player->SendUnitPickObject(9); },
        [&] { player->SendUnitLaunchSkill(2); },
        [&] { zone->Dispose(); },
    };
    // Three inputs with four calls make twelve runs. Each begins with SetUp, since one of the
    // calls disposes of the zone.
    for (const auto& input : inputs) {
        for (const auto& wish : wishes) {
            SetUp();
            // Starts in Jump, so that each input has another state to change to and the listener
            // is heard.
            player->SendUpdatePos({10, 10, GroundZ}, 0, Jump, nullptr);
            Frame(50);
            int heard = 0;
            player->OnActionChanged.Add([&](auto&, auto, auto&) {
                // Calls back on the first change alone. The call may change the state itself and
                // lead here again, which could otherwise go on without end.
                if (++heard == 1) wish();
            });
            input();
            Frame(50);
            EXPECT_GT(heard, 0);
        }
    }
}

TEST_F(PlayerSkillsTest, AreAskedForAndAnswered) {
    std::vector<Ref<UnitLaunchSkillResponse>> answers;
    const auto ask = [&](std::int32_t skill) {
        const auto launch = MakeRef<UnitLaunchSkillRequest>();
        launch->SkillID = skill;
        player->SendUnitLaunchSkill(launch, [&](const auto& answer) { answers.push_back(answer); });
        return launch;
    };
    sent.clear();
    ask(99);
    // For a skill he does not have, the callback gets null at once and nothing is sent, so a
    // callback has to expect null.
    EXPECT_EQ(answers, std::vector<Ref<UnitLaunchSkillResponse>>{nullptr});
    EXPECT_TRUE(sent.empty());

    const auto answer = Answer(*ask(2), true);
    Launch(2);
    Frame(50);
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_EQ(answers[1], answer);

    // The next skill does not let the player walk, so asking for it stops him while he still whirls about.
    Push(10);
    EXPECT_GT(Push(1), 0);
    const float y = player->Y();
    player->SendUnitAxisAngle(1, 1, 1);
    // The stick is still pushed, and no answer has come yet: asking is enough to stop him.
    ask(1);
    Frame(50);
    EXPECT_EQ(player->Y(), y);
}

TEST_F(PlayerSkillsTest, HitFirstWhoStandsBeforeHim) {
    const auto skill = MakeRef<SkillTemplate>();
    skill->AttackShape->AShape = UnitActionData_AttackShape_Shape::Fan;
    skill->AttackShape->AttackRange = 5;
    skill->AttackShape->AttackAngle = 1;
    bool turns = true;
    // The flag goes in as true, so the false below shows that it is written even when nobody is
    // found.
    EXPECT_EQ(player->PreGetSkillAttackableFirstTarget(*skill, turns), nullptr);
    EXPECT_FALSE(turns);
    AddUnit(8, 2, {6, 10, GroundZ});
    const auto nearest = AddUnit(9, 2, {10, 8, GroundZ});
    AddUnit(10, 2, {30, 10, GroundZ});
    // He stands at 10, 10 and looks along +X. Unit 8 is 4 behind him, 9 is 2 to the side, and 10
    // is 20 ahead, beyond the range of 5. Nobody is in the fan, so the nearest is taken and he has
    // to turn.
    EXPECT_EQ(player->PreGetSkillAttackableFirstTarget(*skill, turns), nearest.Get());
    EXPECT_TRUE(turns);
    const auto ahead = AddUnit(11, 2, {14, 10, GroundZ});
    // Unit 11 is 4 away, farther than 9, but it is in the fan, so it goes first and no turn is
    // needed.
    EXPECT_EQ(player->PreGetSkillAttackableFirstTarget(*skill, turns), ahead.Get());
    EXPECT_FALSE(turns);
}

}  // namespace Varnis::Game3D::Slave::Layer
