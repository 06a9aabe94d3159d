#include "platform/desktop/sound/SoundRecorder.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>
#include <algorithm>

#include "platform/desktop/sound/Mix.h"

namespace Desktop {

namespace {

constexpr ALCint kAttributes[] = {ALC_FREQUENCY,
                                  SoundRecorder::kRate,
                                  ALC_FORMAT_CHANNELS_SOFT,
                                  ALC_STEREO_SOFT,
                                  ALC_FORMAT_TYPE_SOFT,
                                  ALC_SHORT_SOFT,
                                  ALC_HRTF_SOFT,
                                  ALC_FALSE,
                                  ALC_OUTPUT_LIMITER_SOFT,
                                  ALC_FALSE,
                                  0};

}  // namespace

SoundRecorder::SoundRecorder(const std::filesystem::path& file)
    : mix_(std::make_unique<Mix>(alcLoopbackOpenDeviceSOFT(nullptr), kAttributes)), file_(file, 2, kRate) {}

SoundRecorder::~SoundRecorder() = default;

void SoundRecorder::Play(std::span<const Sound::Voice> voices, double seconds) {
    // First write the time since the last frame, with the voices of that frame.
    for (due_ += seconds * kRate; due_ >= 1;) {
        const int count = static_cast<int>(std::min<double>(due_, kRate));
        samples_.resize(2 * static_cast<std::size_t>(count));
        alcRenderSamplesSOFT(mix_->Device(), samples_.data(), count);
        file_.Write(samples_);
        due_ -= count;
    }
    mix_->Play(voices, seconds);
}

}  // namespace Desktop
