#pragma once

#include "platform/engine/assets/Asset.h"
#include "platform/sound/Clip.h"

namespace Engine {

// The samples of a sound, for AudioSource.
class AudioClip final : public Asset, public Sound::Clip {
public:
    using Sound::Clip::Clip;
    AudioClip() : Clip(std::vector<std::int16_t>(), 1, 44100) {}

    void Describe(Fields& fields) override;
};

}  // namespace Engine
