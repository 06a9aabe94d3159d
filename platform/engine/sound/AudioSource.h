#pragma once

#include <memory>
#include <optional>

#include "platform/engine/scene/Component.h"
#include "platform/sound/Clip.h"
#include "platform/sound/Mixer.h"

namespace Engine {

// Plays sounds from where its object is: one of its own, with which it starts and stops, and any number of
// others over it. All of them end in time, by the clock of the frames, also where there is no device. They
// end at once when the object is switched off or destroyed.
class AudioSource final : public Component {
public:
    // How a sound fades with the distance from the listener, in a straight line.
    struct Distance {
        float loud = 1;      // up to here it is as loud as it gets
        float silent = 500;  // from here on nothing is heard
    };

    using Component::Component;

    const std::shared_ptr<const Sound::Clip>& Clip() const noexcept { return clip_; }
    // Another clip ends the one that is playing.
    void SetClip(std::shared_ptr<const Sound::Clip> clip);

    // Off at first. Switched off while the clip plays, it plays to its end.
    bool IsLooping() const noexcept { return isLooping_; }
    void SetLooping(bool looping) noexcept { isLooping_ = looping; }

    // From 0 to 1, which it is at first, for all that it plays. Values beyond become these.
    float Volume() const noexcept { return volume_; }
    void SetVolume(float volume) noexcept;

    Sound::Group Group() const noexcept { return group_; }
    void SetGroup(Sound::Group group) noexcept { group_ = group; }

    // Null, as at first, is heard the same from everywhere.
    const std::optional<Distance>& Reach() const noexcept { return reach_; }
    void SetReach(std::optional<Distance> reach) noexcept { reach_ = reach; }

    // Plays the clip from its beginning. After Pause it goes on where it was, and all others with it. Nothing
    // happens without a clip or while the object is off.
    void Play();
    // Plays a clip once, over whatever else this source plays.
    void PlayOnce(std::shared_ptr<const Sound::Clip> clip, float volume = 1);
    void Pause();
    // Ends everything that it plays.
    void Stop();

    // Until the last sound has ended; not while paused.
    bool IsPlaying() const;

private:
    std::shared_ptr<const Sound::Clip> clip_;
    bool isLooping_ = false;
    float volume_ = 1;
    Sound::Group group_ = Sound::Group::Master;
    std::optional<Distance> reach_;
};

}  // namespace Engine
