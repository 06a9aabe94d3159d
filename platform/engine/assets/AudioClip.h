#pragma once

#include "platform/engine/assets/Asset.h"
#include "platform/sound/Clip.h"

namespace Engine {

// A sound that sources play.
class AudioClip final : public Asset, public Sound::Clip {
public:
    using Sound::Clip::Clip;
};

}  // namespace Engine
