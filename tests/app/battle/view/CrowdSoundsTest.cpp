/*
 * Plays a crowd's sounds into a WAV file and measures the loudest sample. The application runs
 * inside RecordCrowd alone, so it is gone before the test reads the file back. The peak must lie
 * between -12 and -1 decibels of full scale.
 */
#include <cmath>
#include <gtest/gtest.h>

#include "framework/core/stream/FileStream.h"
#include "platform/desktop/sound/SoundRecorder.h"
#include "tests/app/battle/view/Stage.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Fight {
namespace {

// Records ten seconds of 32 runners who never stop jumping on trampolines, with the player among them, and
// the music.
void RecordCrowd(const std::filesystem::path& file) {
    Engine::Application application{{.speakers = std::make_shared<Desktop::SoundRecorder>(file)}};
    const StagePaths paths;
    // This is static and outlasts a test, so it could still point to the speakers of an earlier
    // one.
    StageFight::ears = nullptr;
    FightBase::Creat<StageFight>().Audio().PlayBGM();
    const auto course = application.Scenes().Create("course");
    course->AddComponent<Engine::AudioListener>();
    const auto sounds = course->AddComponent<FightAudioCtrl>();
    // 600 steps of 16.667 ms make the ten seconds.
    for (int frame = 0; frame < 600; ++frame) {
        for (int runner = 0; runner < 32; ++runner) {
            // Each runner jumps every 25 frames, shifted by 11 from the one before: runner 0 in
            // frame 0, runner 1 in frame 14. So the 32 spread over all 25 frames, with one or two
            // jumps in each.
            if ((frame + 11 * runner) % 25 != 0) continue;
            const Engine::Vector3 place(static_cast<float>(runner % 8) - 4, 0,
                                        static_cast<float>(runner / 8) * 2);
            sounds->PlayAt({"trampoline"}, place);
            if (runner == 0) sounds->PlayAt({"jump"}, {});
        }
        application.Loop().Step(std::chrono::microseconds(16'667));
    }
}

TEST(CrowdSoundsTest, AFloodOfSoundsHasRoomBelowTheCeiling) {
    const TempFolder folder;
    const std::filesystem::path file = folder.Path() / "crowd.wav";
    RecordCrowd(file);
    // Starts at 1 because the logarithm of 0 is not finite; silence then gives about -90 decibels
    // and fails the lower bound.
    int peak = 1;
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes(file.string());
    // Skips the 44 bytes of the header and joins each pair of bytes, the low one first, to a
    // signed sample.
    for (std::size_t i = 44; i + 1 < bytes.size(); i += 2)
        peak = std::max(peak, std::abs(static_cast<std::int16_t>(bytes[i] | bytes[i + 1] << 8)));
    const double decibels = 20 * std::log10(peak / 32768.0);
    // A peak of about 29204 at most, and by the next line of at least about 8231.
    EXPECT_LT(decibels, -1);
    EXPECT_GT(decibels, -12) << "one hears nearly nothing";
}

}  // namespace
}  // namespace Fight
