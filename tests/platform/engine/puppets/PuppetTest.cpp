/*
 * Plays animations on a puppet with two joints and checks where its parts are drawn, what its
 * slots show and when it reports the end of an animation. The fixture builds a PuppetPlan, gives
 * it to the puppet and collects the names of ended animations in a string. Tests start an
 * animation on a track, step the application's loop by a chosen time and then draw into a Sheet,
 * whose vertices reveal the pose.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/puppets/Puppet.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

class PuppetTest : public testing::Test {
protected:
    PuppetTest() {
        // Places at rest are relative to the parent: the arm at 1 and the hand 1 further on put
        // the hand at X = 2.
        plan->Joints = {{.Name = "arm", .Parent = "", .Rest = {{1, 0}}},
                        {.Name = "hand", .Parent = "arm", .Rest = {{1, 0}}}};
        plan->Attachments = {{"red", {0, 0, 0.5f, 1}}, {"blue", {0.5f, 0, 0.5f, 1}}};
        // An empty name in Shows is allowed and means that the slot draws nothing.
        plan->Slots = {{.Name = "left", .Joint = "hand", .Shows = "red", .Pose = {}},
                       {.Name = "right", .Joint = "arm", .Shows = "", .Pose = {}}};
        // "lift" raises the arm by 2 within one second. Half-way, the hand turns blue.
        plan->Animations = {
            {.Name = "lift",
             .Length = 1,
             .Moves = {{"arm", true, {{0, {}}, {1, {{0, 2}}}}}},
             .Changes = {{"left", {{0.5f, "blue"}}}}},
            {.Name = "turn", .Length = 1, .Moves = {{"arm", true, {{0, {{}, 90}}}}}, .Changes = {}}};
        puppet->SetPlan(plan);
        // The name is noted before the reaction runs, so a reaction that changes or clears the
        // puppet cannot lose the entry.
        puppet->Ended.Add([this](Puppet::Playing& playing) {
            ended += playing.Animation->Name + " ";
            if (react) react();
        });
        // A first frame passes before the test starts, while no animation is playing, so its 16 ms
        // do not count in the times below.
        Frame(16ms);
    }
    void Frame(std::chrono::milliseconds time) { application.Loop().Step(time); }
    // The centre of the part that the first slot shows.
    Vector3 Hand() const {
        Sheet sheet;
        puppet->Draw({}, sheet);
        // Vertices 0 and 2 are opposite corners of the part, so their middle is its centre. at()
        // throws if nothing was drawn.
        return (sheet.Vertices.at(0).Place + sheet.Vertices.at(2).Place) / 2;
    }
    static testing::AssertionResult IsAt(const Vector3& place, float x, float y) {
        // Returns an AssertionResult rather than a bool, so that a failure prints the place that
        // was found.
        if (Vector3::Distance(place, {x, y, 0}) < 1e-4f) return testing::AssertionSuccess();
        return testing::AssertionFailure() << place.X << " " << place.Y << " " << place.Z;
    }

    // Declared before the application, whose log function counts in it, so that it is initialised
    // before anything can be logged.
    int errors = 0;
    Application application{
        {.show = [](const std::string&) {},
         .log = [this](LogLevel level, const std::string&) { errors += level == LogLevel::Error; }}};
    Handle<Puppet> puppet = application.Scenes().Create("puppet")->AddComponent<Puppet>();
    std::shared_ptr<PuppetPlan> plan = std::make_shared<PuppetPlan>();
    std::string ended;
    std::function<void()> react;
};

TEST_F(PuppetTest, MovesJointsWithAllThatHangsOnThem) {
    EXPECT_TRUE(IsAt(Hand(), 2, 0));
    puppet->Play(0, "lift", false);
    // A quarter of the second raises the arm by a quarter of 2, and the hand follows by 0.5.
    Frame(250ms);
    EXPECT_TRUE(IsAt(Hand(), 2, 0.5f));
    // If two tracks move the same joint, the higher track wins.
    puppet->Play(1, "turn", false);
    Frame(250ms);
    // By now "lift" alone would have raised the arm by 1. "turn" replaces its place as well as its
    // angle, so the arm is back at (1, 0), and the hand's offset of (1, 0), turned by 90 degrees,
    // ends at (1, 1).
    EXPECT_TRUE(IsAt(Hand(), 1, 1));
    puppet->Clear();
    // A frame without any time is enough to bring the joints back to rest after clearing.
    Frame(0ms);
    EXPECT_TRUE(IsAt(Hand(), 2, 0));
    // An unknown animation is an error in the log and a null result, not an exception, and the
    // puppet goes on.
    EXPECT_EQ(puppet->Play(0, "dance", false), nullptr);
    EXPECT_EQ(errors, 1);
}

TEST_F(PuppetTest, WhatSlotsShowCanBeReadSetAndCopied) {
    Puppet::Slot& left = *puppet->FindSlot("left");
    Puppet::Slot& right = *puppet->FindSlot("right");
    EXPECT_EQ(puppet->FindSlot("middle"), nullptr);
    EXPECT_EQ(left.Shows.Name, "red");
    Sheet sheet;
    puppet->Draw({}, sheet);
    // A part has four vertices. The right slot is empty at first, and filling it makes eight.
    EXPECT_EQ(sheet.Vertices.size(), 4);
    right.Shows = left.Shows;
    sheet = {};
    puppet->Draw({}, sheet);
    EXPECT_EQ(sheet.Vertices.size(), 8);

    // An animation changes a slot only at the moment of that change. A value that code sets later stays until
    // the animation comes there again.
    puppet->Play(0, "lift", true);
    // The change is due at 0.5 s. At 0.4 s nothing has happened, and the next 200 ms step passes
    // it.
    Frame(400ms);
    EXPECT_EQ(left.Shows.Name, "red");
    Frame(200ms);
    EXPECT_EQ(left.Shows.Name, "blue");
    left.Shows = right.Shows;
    Frame(200ms);
    EXPECT_EQ(left.Shows.Name, "red");
    // The time goes from 0.8 to 1.6 s, that is to 0.6 s in the second round, so the change at 0.5
    // is passed again and overrides the value set by code.
    Frame(800ms);
    EXPECT_EQ(left.Shows.Name, "blue");
}

TEST_F(PuppetTest, TellsEachEndOnceAndTheNextAnimationShowsInThatFrame) {
    const auto lifting = puppet->Play(0, "lift", true);
    Frame(900ms);
    EXPECT_EQ(ended, "");
    // The total is now 2.1 s, so the ends at 1 s and 2 s fall into one frame, and both are told.
    Frame(1200ms);
    EXPECT_EQ(ended, "lift lift ");
    lifting->Start = 0.25f;
    lifting->End = 0.5f;
    // Time counts from Start: after 125 ms the animation is at 0.25 + 0.125 = 0.375, which raises
    // the arm by 0.75.
    lifting->Time = 0;
    Frame(125ms);
    EXPECT_TRUE(IsAt(Hand(), 2, 0.75f));

    ended.clear();
    react = [&] {
        react = nullptr;
        puppet->Play(0, "turn", false);
    };
    puppet->Play(0, "lift", false)->End = 0.5f;
    Frame(400ms);
    EXPECT_EQ(ended, "");
    Frame(200ms);
    EXPECT_EQ(ended, "lift ");
    // "turn" was started from within the event and is already visible in the same frame, with no
    // frame at rest in between.
    EXPECT_TRUE(IsAt(Hand(), 1, 1));
    Frame(1s);
    Frame(1s);
    // Two seconds go by, but an animation that does not repeat ends once. Its last pose stays
    // afterwards.
    EXPECT_EQ(ended, "lift turn ");
    EXPECT_TRUE(IsAt(Hand(), 1, 1));

    react = [&] { puppet->SetPlan(nullptr); };
    puppet->Play(0, "lift", true);
    // Three seconds would hold three ends of this repeating animation. The first takes the plan
    // away, so the others must not be told.
    Frame(3s);
    EXPECT_EQ(ended, "lift turn lift ");
}

TEST_F(PuppetTest, ACopyBeginsAtRest) {
    puppet->Play(0, "lift", false);
    puppet->FindSlot("left")->Shows = {};
    Frame(1s);
    // The original is at the top of its lift, with an empty left slot. The copy has the plan but
    // neither of these: it shows the part again, at its place of rest.
    const auto copy = application.Scenes().Copy(puppet->Object())->GetComponent<Puppet>();
    Frame(16ms);
    Sheet sheet;
    copy->Draw({}, sheet);
    ASSERT_EQ(sheet.Vertices.size(), 4);
    EXPECT_TRUE(IsAt((sheet.Vertices[0].Place + sheet.Vertices[2].Place) / 2, 2, 0));
}

TEST_F(PuppetTest, RefusesNamesThatLeadNowhere) {
    // Each entry spoils one thing: a ring of parents, a slot without a joint, unknown names, a
    // move without keys, and a key at 3 s in an animation of 1 s.
    const std::function<void(PuppetPlan&)> mistakes[] = {
        [](PuppetPlan& broken) { broken.Joints[0].Parent = "hand"; },
        [](PuppetPlan& broken) { broken.Slots[0].Joint = ""; },
        [](PuppetPlan& broken) { broken.Slots[0].Shows = "green"; },
        [](PuppetPlan& broken) { broken.Animations[0].Moves[0].Joint = "leg"; },
        [](PuppetPlan& broken) { broken.Animations[0].Moves[0].Keys.clear(); },
        [](PuppetPlan& broken) { broken.Animations[0].Moves[0].Keys[0].Time = 3; },
        [](PuppetPlan& broken) { broken.Animations[0].Changes[0].Slot = "middle"; }};
    for (const auto& mistake : mistakes) {
        // Works on a copy of the plan, so that a mistake does not carry over to the next one or
        // into the plan in use.
        const auto broken = std::make_shared<PuppetPlan>(*plan);
        mistake(*broken);
        EXPECT_THROW(puppet->SetPlan(broken), std::invalid_argument) << &mistake - mistakes;
    }
    // A refused plan leaves the former one in place.
    EXPECT_EQ(puppet->Plan(), plan);
}

}  // namespace
}  // namespace Engine
