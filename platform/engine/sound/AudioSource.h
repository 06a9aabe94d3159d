#pragma once

#include <memory>

#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/Component.h"
#include "platform/sound/Mixer.h"

namespace Engine {

// Plays sounds from the place of its object: its own clip, and any number of others over it. Sounds end by
// the clock of the frames, also without a sound device. They end at once when the source is switched off.
class AudioSource final : public Component {
public:
    using Component::Component;

    // The source's own clip. Setting another one ends the clip that is playing.
    std::shared_ptr<const AudioClip> Clip;
    // Repeats the own clip. If set to false while the clip plays, it plays to its end.
    bool Loops = false;
    // From 0 to 1, for all sounds of the source.
    float Volume = 1;
    Sound::Group Group = Sound::Group::Master;

    // Whether the sound depends on the place of the source. Otherwise it is the same everywhere.
    bool IsPlaced = false;
    // Distances to the listener in metres: up to LoudDistance the volume is full, from SilentDistance on it
    // is 0, and between them it falls in a straight line.
    float LoudDistance = 1;
    float SilentDistance = 500;

    // Plays the clip from its beginning, or, after Pause, continues all paused sounds. Does nothing without a
    // clip or while the source is off.
    void Play();
    // Plays a clip once, together with all other sounds of this source. `volume` is from 0 to 1.
    void PlayOnce(std::shared_ptr<const AudioClip> clip, float volume = 1);
    void Pause();
    // Ends all sounds of the source.
    void Stop();

    // True until the last sound has ended, except while paused.
    bool IsPlaying() const;

    void Describe(Fields& fields) override;

private:
    void OnDisabled() override { Stop(); }
};

}  // namespace Engine
