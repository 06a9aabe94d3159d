/*
 * Plays sounds through an application whose speakers are SilentSpeakers and reads from their list
 * of voices what would be heard. Time goes in frames of 100 ms, so the position of a voice follows
 * from the frames since it began. A source answers IsPlaying at once, while the voices are looked
 * at after a frame. The two are checked apart because a source can be playing without having a
 * voice, for instance when its group is turned down.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <vector>

#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/sound/SilentSpeakers.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// The samples are all zero, as only the length matters: ClipOf(5) has 40000 of them. Lengths such
// as 0.35 end in the middle of a frame, so rounding cannot decide in which frame a sound is over.
std::shared_ptr<const AudioClip> ClipOf(double seconds) {
    return std::make_shared<AudioClip>(std::vector<std::int16_t>(static_cast<std::size_t>(seconds * 8000)), 1,
                                       8000);
}

class SoundsTest : public testing::Test {
protected:
    void Frames(int count) {
        for (int i = 0; i < count; ++i) application.Loop().Step(100ms);
    }
    // The positions of all voices, in tenths of a second.
    std::vector<long> Tenths() const {
        // Rounding keeps small errors in the summed seconds out of the comparison.
        std::vector<long> tenths;
        for (const Sound::Voice& voice : speakers->Voices())
            tenths.push_back(std::lround(voice.seconds * 10));
        return tenths;
    }
    using List = std::vector<long>;

    // Has to exist before the application, which gets it as a setting. The test shares it to read
    // the voices.
    const std::shared_ptr<Sound::SilentSpeakers> speakers = std::make_shared<Sound::SilentSpeakers>();
    Application application{{.speakers = speakers}};
    Scenes& scenes = application.Scenes();
    Handle<GameObject> object = scenes.Create("radio");
    Handle<AudioSource> source = object->AddComponent<AudioSource>();
};

TEST_F(SoundsTest, ASourcePlaysUntilItsLastSoundHasEnded) {
    source->Play();
    EXPECT_FALSE(source->IsPlaying()) << "there is no clip";

    source->Clip = ClipOf(0.35);
    source->Play();
    source->PlayOnce(ClipOf(0.55));
    EXPECT_TRUE(source->IsPlaying());
    Frames(1);
    EXPECT_EQ(Tenths(), (List{1, 1}));
    source->PlayOnce(ClipOf(0.15));
    Frames(1);
    EXPECT_EQ(Tenths(), (List{2, 2, 1}));
    // Only the clip's own voice is replaced. One frame later the 0.55 s sound is at 3, the 0.15 s
    // one is over, and the new voice stands last, at 1.
    source->Play();
    Frames(1);
    EXPECT_EQ(Tenths(), (List{3, 1})) << "the clip began anew, over the others";
    Frames(2);
    EXPECT_EQ(Tenths(), (List{5, 3}));
    // Ends both: 0.6 s is past 0.55, and 0.4 s is past 0.35.
    Frames(1);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(Tenths(), List{});
}

TEST_F(SoundsTest, ALoopGoesOnUntilItIsSwitchedOff) {
    source->Clip = ClipOf(0.35);
    source->Loops = true;
    source->Play();
    // 0.9 s are two rounds of 0.35 s and 0.2 s of the third.
    Frames(9);
    EXPECT_EQ(Tenths(), List{2});
    EXPECT_TRUE(speakers->Voices()[0].isLooping);
    source->Loops = false;
    Frames(1);
    EXPECT_EQ(Tenths(), List{3}) << "the round is played to its end";
    Frames(1);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(SoundsTest, PausedSoundsGoOnWhereTheyWere) {
    source->Clip = ClipOf(0.95);
    source->Play();
    Frames(3);
    // Finding the same number after both pauses shows that the voice itself went on, and was not
    // replaced by a new one at the same position.
    const std::uint64_t number = speakers->Voices().at(0).number;
    source->Pause();
    EXPECT_FALSE(source->IsPlaying());
    Frames(20);
    EXPECT_EQ(Tenths(), List{});
    source->Play();
    Frames(1);
    EXPECT_EQ(Tenths(), List{4});

    // Unlike the source's own Pause, this leaves IsPlaying true, and a sound begun meanwhile waits
    // at its beginning.
    application.Sounds().SetPaused(true);
    const Handle<AudioSource> other = object->AddComponent<AudioSource>();
    other->PlayOnce(ClipOf(0.95));
    Frames(20);
    EXPECT_EQ(Tenths(), List{});
    EXPECT_TRUE(source->IsPlaying());
    application.Sounds().SetPaused(false);
    Frames(1);
    EXPECT_EQ(Tenths(), (List{5, 1}));
    EXPECT_EQ(speakers->Voices()[0].number, number);

    source->Stop();
    source->Play();
    Frames(1);
    EXPECT_EQ(Tenths(), (List{2, 1})) << "after a stop it begins anew";
}

TEST_F(SoundsTest, WhatIsGoneFallsSilent) {
    const auto play = [&] {
        source->Clip = ClipOf(5);
        source->Play();
        source->PlayOnce(ClipOf(5));
        Frames(1);
        // A failed ASSERT leaves only this lambda, not the test.
        ASSERT_EQ(speakers->Voices().size(), 2u);
    };
    play();
    source->Clip = nullptr;
    Frames(1);
    EXPECT_EQ(Tenths(), List{2}) << "only the source's own clip ends with it";
    // Ends the sound that is left, so that the next play() finds exactly two voices again.
    source->Stop();

    play();
    object->SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
    // Playing while switched off is lost and not put off: nothing is heard once the object is on
    // again.
    source->Play();
    Frames(1);
    object->SetActive(true);
    Frames(1);
    EXPECT_EQ(Tenths(), List{});

    play();
    object->Destroy();
    Frames(1);
    EXPECT_EQ(Tenths(), List{});
}

TEST_F(SoundsTest, GroupsAndVolumesMultiply) {
    source->Group = Sound::Group::Effects;
    source->Volume = 0.5f;
    source->PlayOnce(ClipOf(5), 0.5f);
    application.Sounds().Mixer().SetVolume(Sound::Group::Effects, -20);
    Frames(1);
    // 0.5 * 0.5 * 0.1, since -20 dB is a tenth of the amplitude.
    EXPECT_FLOAT_EQ(speakers->Voices().at(0).gain, 0.025f);
    // At -80 the group counts as silent: the voice leaves the speakers, yet the source goes on
    // playing.
    application.Sounds().Mixer().SetVolume(Sound::Group::Effects, -80);
    Frames(1);
    EXPECT_TRUE(speakers->Voices().empty());
    EXPECT_TRUE(source->IsPlaying());
}

TEST_F(SoundsTest, DistanceAndDirectionAreThoseFromTheListener) {
    source->IsPlaced = true;
    source->LoudDistance = 2;
    source->SilentDistance = 12;
    source->PlayOnce(ClipOf(60));
    Frames(1);
    EXPECT_TRUE(speakers->Voices().empty()) << "there is no listener";

    scenes.Create("camera")->AddComponent<AudioListener>();
    // Of two listeners, the one added last is the one that hears.
    const Handle<AudioListener> ears = scenes.Create("player")->AddComponent<AudioListener>();
    ears->Object().Transform().SetPosition({0, 0, 10});
    ears->Object().Transform().SetAngles({0, 90, 0});  // faces along X
    // Between the two distances the gain falls in a straight line, (12 - distance) / 10, so 7
    // gives 0.5. The direction is the listener's own: facing along X it has -Z on its right, so a
    // source 7 away along -Z is at (7, 0, 0).
    const struct {
        Vector3 position;
        float gain;
        Vector3 from;
    } cases[] = {{{1, 0, 10}, 1, {0, 0, 1}},  // so near that it does not get louder
                 {{0, 0, 3}, 0.5f, {7, 0, 0}},
                 {{-4.5f, 0, 10}, 0.75f, {0, 0, -4.5f}},
                 {{0, 11.5f, 10}, 0.05f, {0, 11.5f, 0}}};
    for (const auto& [position, gain, from] : cases) {
        object->Transform().SetPosition(position);
        Frames(1);
        ASSERT_EQ(speakers->Voices().size(), 1u);
        EXPECT_FLOAT_EQ(speakers->Voices()[0].gain, gain);
        EXPECT_LT(Vector3::Distance(*speakers->Voices()[0].from, from), 0.0001f);
    }
    // Exactly 12 from the player, and thus silent, but only 2 from the camera's listener at the
    // origin.
    object->Transform().SetPosition({0, 0, -2});
    Frames(1);
    EXPECT_TRUE(speakers->Voices().empty());
    ears->SetEnabled(false);
    Frames(1);
    ASSERT_EQ(speakers->Voices().size(), 1u) << "the other listener takes over";
    EXPECT_EQ(speakers->Voices()[0].from, Vector3(0, 0, -2));
}

TEST_F(SoundsTest, ACopyHasTheSettingsAndBeginsAnew) {
    source->Clip = ClipOf(1);
    source->Group = Sound::Group::Music;
    source->SilentDistance = 30;
    source->Play();
    const Handle<AudioSource> copy = scenes.Copy(*object)->GetComponent<AudioSource>();
    EXPECT_EQ(copy->Clip, source->Clip);
    EXPECT_EQ(copy->Group, Sound::Group::Music);
    EXPECT_EQ(copy->SilentDistance, 30);
    EXPECT_FALSE(copy->IsPlaying());
}

}  // namespace
}  // namespace Engine
