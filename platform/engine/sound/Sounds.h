#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/scene/Handle.h"
#include "platform/sound/ISpeakers.h"
#include "platform/sound/Mixer.h"

namespace Engine {

class AudioListener;
class AudioSource;

// All that sounds in the game. At the end of each frame the speakers get it as plain data. Sounds follow real
// time, not that of the game. Main thread only.
class Sounds {
public:
    // Null speakers are silent ones.
    Sounds(FrameLoop& loop, std::shared_ptr<Sound::ISpeakers> speakers);

    // The volumes that the player has set.
    Sound::Mixer& Mixer() noexcept { return mixer_; }

    // Paused, everything is silent, and goes on later where it was. What is started meanwhile begins then.
    bool IsPaused() const noexcept { return pausedAt_.has_value(); }
    void SetPaused(bool paused) noexcept;

private:
    friend class AudioListener;
    friend class AudioSource;

    struct Playing {
        std::uint64_t number;
        Handle<AudioSource> source;
        std::shared_ptr<const Sound::Clip> clip;
        std::optional<float> volume;  // null for the source's own clip
        double begin;                 // by the clock of the sounds
        std::optional<double> pausedAt;
    };

    void Add(AudioListener& listener);

    void Start(AudioSource& source, std::shared_ptr<const Sound::Clip> clip, std::optional<float> volume);
    void StartOwnClip(AudioSource& source);
    void Pause(const AudioSource& source);
    // Whether the source's own clip is among what goes on.
    bool Resume(const AudioSource& source);
    void Stop(const AudioSource& source);
    bool IsPlaying(const AudioSource& source) const;

    // Stands still while everything is paused.
    double Now() const noexcept;
    double SecondsOf(const Playing& playing) const {
        return playing.pausedAt.value_or(Now()) - playing.begin;
    }
    bool HasEnded(const Playing& playing) const;

    void Update();
    const AudioListener* Ears();
    Sound::Voice VoiceOf(const Playing& playing, const AudioListener* ears) const;

    FrameLoop& loop_;
    const std::shared_ptr<Sound::ISpeakers> speakers_;
    Sound::Mixer mixer_;
    std::vector<Handle<AudioListener>> listeners_;
    std::vector<Playing> playing_;  // in the order of their numbers
    std::vector<Sound::Voice> voices_;
    std::uint64_t lastNumber_ = 0;
    std::optional<double> pausedAt_;
    double pausedSeconds_ = 0;
    double lastUpdate_ = 0;
    const Varnis::Subscription endOfFrame_;
};

}  // namespace Engine
