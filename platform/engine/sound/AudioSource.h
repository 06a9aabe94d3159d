#pragma once

#include <memory>

#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/Component.h"
#include "platform/sound/Mixer.h"

namespace Engine {

// Plays sounds from where its object is: its own clip, and any number of others over it. All of them end in
// time, by the clock of the frames, also where there is no device. They end at once when the source is
// switched off.
class AudioSource final : public Component {
public:
    using Component::Component;

    // Another one ends the one that is playing.
    std::shared_ptr<const AudioClip> Clip;
    // Of its own clip. Switched off while that plays, it plays to its end.
    bool Loops = false;
    // From 0 to 1, for all that it plays.
    float Volume = 1;
    Sound::Group Group = Sound::Group::Master;

    // Whether it is heard from its place. Otherwise it is everywhere the same.
    bool IsPlaced = false;
    // How far the listener may be until it gets quieter, and until nothing is heard; between them the volume
    // falls in a straight line.
    float LoudDistance = 1;
    float SilentDistance = 500;

    // Plays the clip from its beginning. After Pause it goes on where it was, and all others with it. Nothing
    // happens without a clip or while the source is off.
    void Play();
    // Plays a clip once, over whatever else this source plays.
    void PlayOnce(std::shared_ptr<const AudioClip> clip, float volume = 1);
    void Pause();
    // Ends everything that it plays.
    void Stop();

    // Until the last sound has ended; not while paused.
    bool IsPlaying() const;

    void Describe(Fields& fields) override;

private:
    void OnDisabled() override { Stop(); }
};

}  // namespace Engine
