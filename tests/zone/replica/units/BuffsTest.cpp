/*
 * Checks buffs and auras on a unit, driven by the launch and stop events of the server. The
 * fixture adds one template with the ID 90, which tests change in place before they launch it, and
 * its handlers write a sign and the sender's ID into told. DoEvent acts at once, and Frame lets
 * the time pass.
 */
#include <gtest/gtest.h>

#include "tests/zone/replica/units/Made.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

class BuffsTest : public TestZone {
protected:
    void SetUp() override {
        TestZone::SetUp();
        unit = AddUnit(7, 1, {4, 6, 0.5f});
        buff = MakeRef<BuffTemplate>();
        buff->ID = 90;
        AddTemplate(*zone, buff);
        unit->OnBuffAdded.Add(Writes("+"));
        unit->OnBuffChanged.Add(Writes("~"));
        unit->OnBuffRemoved.Add(Writes("-"));
    }

    std::function<void(LayerUnit&, const Ref<BuffState>&)> Writes(const char* sign) {
        return [this, sign](LayerUnit&, const Ref<BuffState>& one) {
            told += sign + std::to_string(one->SenderID()) + " ";
        };
    }
    void Give(std::uint32_t sender, std::int32_t passTimeMS = 0, std::int32_t totalTimeMS = 1000) {
        unit->DoEvent(
            MakeRef<UnitLaunchBuffEvent>(7, 90, sender, totalTimeMS, false, 1, std::uint8_t{2}, passTimeMS));
    }
    void Stop(std::uint32_t sender) {
        const auto stop = About<UnitStopBuffEvent>();
        stop->buffTemplateID = 90;
        stop->senderID = sender;
        unit->DoEvent(stop);
    }

    Ref<LayerUnit> unit;
    Ref<BuffTemplate> buff;
    std::string told;
};

Ref<BuffTemplate_KeyFrame> FrameAt(std::int32_t timeMS, const char* effect) {
    auto frame = MakeRef<BuffTemplate_KeyFrame>();
    frame->FrameMS = timeMS;
    frame->Effect = MakeEffect(effect);
    return frame;
}

}  // namespace

TEST_F(BuffsTest, AreOneOrOneForEachSender) {
    Give(8);
    // Without IsDuplicating a second sender just changes the buff, which stays that of 8. GetBuff
    // and the stop event then find it whatever sender they name.
    Give(9);
    EXPECT_EQ(unit->Buffs().Count(), 1);
    EXPECT_EQ(unit->GetBuff(90, 5)->SenderID(), 8u);
    Stop(9);
    EXPECT_EQ(told, "+8 ~8 -8 ");

    told.clear();
    buff->IsDuplicating = true;
    Give(8);
    Give(9);
    Give(9);
    EXPECT_EQ(unit->Buffs().Count(), 2);
    EXPECT_EQ(unit->GetBuff(90)->SenderID(), 8u);
    EXPECT_EQ(unit->GetBuff(90, 5), nullptr);
    // Now the sender must match, and 0 does not stand for all of them.
    Stop(0);
    Stop(8);
    EXPECT_EQ(told, "+8 +9 ~9 -8 ");
    EXPECT_EQ(unit->GetBuff(90)->SenderID(), 9u);
    EXPECT_EQ(unit->GetBuff(90)->OverlayLevel(), 2);
}

TEST_F(BuffsTest, PlayTheirEffectsInTime) {
    buff->KeyFrames->Add(FrameAt(100, "b"));
    buff->KeyFrames->Add(FrameAt(0, "a"));
    buff->HitIntervalMS = 100;
    buff->HitKeyFrame = FrameAt(0, "hit");
    buff->EndKeyFrame = FrameAt(0, "end");
    ShownEffects shown(*zone);
    const auto play = [&](int frames) {
        std::string all;
        for (int i = 0; i < frames; ++i) {
            Frame(50);
            all += shown.Take() + "| ";
        }
        return all;
    };
    Give(8);
    // The frames end at 50, 100, 150, 200 and 250. Hits are due at 0, 100 and 200 and show in the
    // frame that reaches them, while the key frame at 100 shows one frame later.
    EXPECT_EQ(play(5), "a7 hit7 | hit7 | b7 | hit7 | | ");
    // This sets the running buff back from 250 to 60, so the hit and "b" at 100 come again, but
    // "a" at 0 does not.
    Give(8, 60);
    EXPECT_EQ(play(2), "hit7 | b7 | ") << "it was further; what lies before is not played";
    // One frame leads from 150 to 200 of 1000, which leaves 800 and makes the amount 0.2.
    Give(8, 150);
    EXPECT_EQ(play(1), "hit7 | ");
    EXPECT_EQ(unit->GetBuff(90)->LeftTimeMS(), 800);
    EXPECT_FLOAT_EQ(unit->GetBuff(90)->CDAmount(), 0.2f);
    Frame(5000);
    EXPECT_TRUE(unit->GetBuff(90)->IsDone()) << "the server ends it";
    EXPECT_EQ(unit->GetBuff(90)->LeftTimeMS(), 0);
    // Drops what the long frame has shown, so that the last check sees the effect of the stop
    // alone.
    shown.Take();
    Stop(8);
    EXPECT_EQ(shown.Take(), "end7 ");
}

TEST_F(BuffsTest, ChangeTheBody) {
    const auto avatar = MakeRef<BuffAvatarChangeAbility>();
    avatar->BodyHitSize = 0.9f;
    // The block size is not set in the ability, so it must stay as it was.
    buff->Abilities->Add(avatar);
    const float hitSize = unit->BodyHitSize(), size = unit->BodyBlockSize();
    Give(8);
    EXPECT_EQ(unit->BodyHitSize(), 0.9f);
    EXPECT_EQ(unit->BodyBlockSize(), size);
    Stop(8);
    EXPECT_EQ(unit->BodyHitSize(), hitSize);
}

TEST_F(BuffsTest, AurasAreAsTheServerSaysThem) {
    const auto launch = About<UnitLaunchAuraEvent>();
    const auto stop = About<UnitStopAuraEvent>();
    stop->auraTemplateID = 1;
    unit->DoEvent(stop);
    for (const std::int32_t id : {1, 1, 99}) {
        launch->auraTemplateID = id;
        // The ranges are 4, 8 and 12. The second launch of aura 1 replaces the first, and 99 adds
        // nothing.
        launch->range += 4;
        unit->DoEvent(launch);
    }
    EXPECT_EQ(unit->Auras().Count(), 1);
    EXPECT_EQ(unit->Auras()[1].Range, 8);
    unit->DoEvent(stop);
    EXPECT_EQ(unit->Auras().Count(), 0);
}

}  // namespace Varnis::Game3D::Slave::Layer
