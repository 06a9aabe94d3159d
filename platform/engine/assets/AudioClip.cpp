/*
 * Passes a sound's format and samples through copies, then rebuilds the sound from them.
 */
#include "platform/engine/assets/AudioClip.h"

#include "platform/engine/scene/Fields.h"

namespace Engine {

void AudioClip::Describe(Fields& fields) {
    std::int32_t channels = Channels();
    std::int32_t rate = Rate();
    std::vector<std::int16_t> samples = Samples();
    fields("channels", channels);
    fields("rate", rate);
    fields.Block("samples", samples);
    // Replaces only the Sound::Clip part; the asset keeps its name.
    static_cast<Sound::Clip&>(*this) = Sound::Clip(std::move(samples), channels, rate);
}

}  // namespace Engine
