/*
 * Plays tones through a whole application whose speakers are a recorder, then measures the
 * recorded file. Each test sets up the source, steps the loop by hand and changes volume, place or
 * clip between the steps, so a frame number tells which setting was in force. Side must come after
 * the last step, since it destroys the application before it reads the file. Level then turns
 * spans of frames into dB, which the tests compare.
 */
#include <chrono>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <memory>
#include <numbers>
#include <vector>

#include "platform/desktop/sound/SoundRecorder.h"
#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/engine/sound/AudioSource.h"

namespace Desktop {
namespace {

using namespace std::chrono_literals;

// A tone of 441 Hz with a constant volume.
std::shared_ptr<const Engine::AudioClip> Tone(double seconds, int channels) {
    std::vector<float> samples;
    for (int i = 0; i < seconds * SoundRecorder::kRate; ++i) {
        const double value = std::sin(2 * std::numbers::pi * 441 * i / SoundRecorder::kRate);
        samples.insert(samples.end(), static_cast<std::size_t>(channels), static_cast<float>(value) * 0.5f);
    }
    return std::make_shared<Engine::AudioClip>(samples, channels, SoundRecorder::kRate);
}

class SoundRecorderTest : public testing::Test {
protected:
    // Samples per channel in one frame. This fits the 20 ms of each step in Frames, so the two
    // must change together.
    static constexpr int kFrame = SoundRecorder::kRate / 50;

    void Frames(int count) {
        for (int i = 0; i < count; ++i) application->Loop().Step(20ms);
    }

    // Ends the game, and reads one side of the recording: 0 is left, 1 is right.
    std::vector<double> Side(int side) {
        application.reset();
        std::ifstream stream(file, std::ios::binary);
        const std::vector<char> bytes{std::istreambuf_iterator<char>(stream), {}};
        std::vector<double> values;
        // The samples follow a head of 44 bytes. Left and right take turns with two bytes each, so
        // one side comes up every four bytes.
        for (std::size_t at = 44 + 2 * static_cast<std::size_t>(side); at + 1 < bytes.size(); at += 4) {
            // The low byte must lose its sign before the two are joined, while the high byte keeps
            // it: F0 FF gives 240 | -256 = -16.
            values.push_back(
                static_cast<std::int16_t>(static_cast<unsigned char>(bytes[at]) | bytes[at + 1] << 8));
        }
        return values;
    }
    // The volume of `count` frames in dB, from the frame `first` on, counted from 0.
    static double Level(const std::vector<double>& values, int first, int count) {
        double sum = 0;
        for (int i = first * kFrame; i < (first + count) * kFrame; ++i) sum += std::pow(values.at(i), 2);
        // The floor keeps the logarithm finite in pure silence. Values are steps of a 16-bit
        // sample, so a level below 0 means a mean square below 1.
        return 10 * std::log10(std::max(sum, 1e-9) / (count * kFrame));
    }

    // The order of these members matters: the recorder needs the path, and the source needs the
    // application.
    const std::filesystem::path file = "mix.wav";
    std::unique_ptr<Engine::Application> application = std::make_unique<Engine::Application>(
        Engine::Application::Settings{.speakers = std::make_shared<SoundRecorder>(file)});
    Engine::Handle<Engine::AudioSource> source =
        application->Scenes().Create("source")->AddComponent<Engine::AudioSource>();
};

TEST_F(SoundRecorderTest, VolumeAndDistanceMakeASoundAsMuchQuieterAsTheySay) {
    application->Scenes().Create("listener")->AddComponent<Engine::AudioListener>();
    Engine::Transform& place = source->Object().Transform();
    Sound::Mixer& mixer = application->Sounds().Mixer();
    source->Clip = Tone(1, 1);
    source->Loops = true;
    source->IsPlaced = true;
    source->LoudDistance = 0;
    source->SilentDistance = 40;
    source->Group = Sound::Group::Effects;
    source->Play();

    place.SetPosition({0, 0, 4});
    Frames(10);
    mixer.SetVolume(Sound::Group::Effects, -40);
    Frames(10);
    mixer.SetVolume(Sound::Group::Effects, 0);
    place.SetPosition({0, 0, 22});
    Frames(10);
    place.SetPosition({4, 0, 0});
    Frames(10);
    place.SetPosition({0, 0, 40});
    Frames(11);

    const std::vector<double> left = Side(0), right = Side(1);
    // The first five frames after each change are skipped, so that a measured span holds one
    // setting only.
    const double near = Level(left, 5, 5);
    EXPECT_NEAR(Level(left, 15, 5) - near, -40, 0.1);
    // The volume falls evenly from 0 to 40: 1 - 4/40 = 0.9 and 1 - 22/40 = 0.45, which is half, or
    // about -6 dB.
    EXPECT_NEAR(Level(left, 25, 5) - near, 20 * std::log10(0.5), 0.1);
    EXPECT_NEAR(Level(right, 5, 5) - near, 0, 0.1);
    EXPECT_GT(Level(right, 35, 5), Level(left, 35, 5) + 6) << "what is on the right sounds there";
    EXPECT_LT(Level(right, 45, 5), 0);
}

TEST_F(SoundRecorderTest, EverySoundIsWholeAndEndsWithoutAClick) {
    const double length = 0.213;  // ends within a frame
    source->PlayOnce(Tone(length, 1));
    Frames(20);
    source->Clip = Tone(5, 2);
    source->Play();
    Frames(20);
    source->Stop();
    Frames(20);

    const std::vector<double> left = Side(0);
    // A sound begins one frame late, since that frame is recorded before it. Silence may contain small
    // values.
    const auto last = std::find_if(left.rend() - 20 * kFrame, left.rend(),
                                   [](double value) { return std::abs(value) > 4; });
    // Counts the samples up to the last loud one: one frame of 0.02 s and 0.213 s of tone make
    // 0.233 s.
    EXPECT_NEAR(static_cast<double>(left.rend() - last) / SoundRecorder::kRate, length + 0.02, 0.002);
    EXPECT_NEAR(Level(left, 25, 5), Level(left, 5, 5), 0.1) << "one channel is as loud as two";
    // The largest jump between neighbours from the second tone on. This span includes the moment
    // of Stop, where a hard cut would show.
    double step = 0;
    for (std::size_t i = 20 * kFrame + 1; i < left.size(); ++i)
        step = std::max(step, std::abs(left[i] - left[i - 1]));
    // The tone itself never changes faster than this.
    EXPECT_LT(step, 0.5 * 32768 * 2 * std::numbers::pi * 441 / SoundRecorder::kRate * 1.05);
    EXPECT_LT(Level(left, 50, 5), 0);
}

}  // namespace
}  // namespace Desktop
