#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <stdexcept>
#include <vector>

#include "platform/sound/Clip.h"
#include "platform/sound/Limiter.h"
#include "platform/sound/Mixer.h"

namespace Sound {
namespace {

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

TEST(ClipTest, CountsTheSamplesOfAllChannelsTogether) {
    const std::vector<float> samples(22051);
    EXPECT_EQ(Clip(samples, 2, 11025).Seconds(), 1);  // an incomplete last sample is dropped
    EXPECT_EQ(Clip(std::vector<std::int16_t>(22050), 1, 11025).Seconds(), 2);
    EXPECT_THROW(Clip(samples, 0, 11025), std::invalid_argument);
    EXPECT_THROW(Clip(samples, 3, 11025), std::invalid_argument);
    EXPECT_THROW(Clip(samples, 1, 0), std::invalid_argument);
}

TEST(ClipTest, CutsOffWhatIsTooLoud) {
    const float infinity = std::numeric_limits<float>::infinity();
    const std::vector<float> samples = {0.5f, -1, 1, 7, -7, infinity, -infinity, kNaN};
    EXPECT_EQ(Clip(samples, 1, 44100).Samples(),
              (std::vector<std::int16_t>{16384, -32768, 32767, 32767, -32768, 32767, -32768, 0}));
}

TEST(LimiterTest, LeavesRoomForAllAtOnceAndComesBack) {
    constexpr double frame = 0.02;
    // The first tenth of a second is silent.
    std::vector<float> samples(8000, 0.5f);
    std::fill_n(samples.begin(), 800, 0.0f);
    const auto clip = std::make_shared<const Clip>(samples, 1, 8000);
    const auto voices = [&](std::size_t count, double seconds, float gain = 1) {
        return std::vector<Voice>(
            count, Voice{.number = 1, .clip = clip, .seconds = seconds, .gain = gain, .from = {}});
    };
    Limiter limiter;
    EXPECT_EQ(limiter.Next(voices(1, 0.2), frame).All, 1);
    EXPECT_EQ(limiter.Next(voices(9, 0), frame).All, 1) << "none of them is loud yet";
    EXPECT_NEAR(limiter.Next(voices(4, 0.2), frame).All, Limiter::kCeiling / 2, 0.001);
    const float soon = limiter.Next(voices(4, 0.2, 0.1f), frame).All;
    EXPECT_GT(soon, Limiter::kCeiling / 2);
    EXPECT_LT(soon, 0.6f) << "one would hear the jump";
    EXPECT_EQ(limiter.Next({}, 1).All, 1);

    // The first voice is not turned down before the second one begins.
    std::vector<Voice> both = voices(2, 0.2);
    limiter.Next({both.data(), 1}, frame);
    both[1].number = 2;
    const Limiter::Gains gains = limiter.Next(both, frame);
    EXPECT_NEAR(0.5f + 0.5f * gains.All * gains.New, Limiter::kCeiling, 0.001);
    EXPECT_EQ(limiter.Next(both, frame).New, 1);
}

TEST(MixerTest, CountsInDecibels) {
    Mixer mixer;
    EXPECT_EQ(mixer.Gain(Group::Music), 1);
    mixer.SetVolume(Group::Music, -40);
    mixer.SetVolume(Group::Master, -20);
    EXPECT_FLOAT_EQ(mixer.Gain(Group::Music), 0.001f);
    EXPECT_FLOAT_EQ(mixer.Gain(Group::Effects), 0.1f);
    EXPECT_FLOAT_EQ(mixer.Gain(Group::Master), 0.1f);

    mixer.SetVolume(Group::Effects, 7);
    EXPECT_EQ(mixer.Volume(Group::Effects), 0);
    for (const float silence : {-80.0f, -1000.0f, kNaN}) {
        mixer.SetVolume(Group::Music, silence);
        EXPECT_EQ(mixer.Gain(Group::Music), 0);
    }
    mixer.SetVolume(Group::Master, -80);
    EXPECT_EQ(mixer.Gain(Group::Effects), 0);
}

}  // namespace
}  // namespace Sound
