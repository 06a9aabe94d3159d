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

// All sounds of the game. At the end of each frame, the speakers get a list of what is playing. Sounds follow
// real time, not game time. Main thread only.
class Sounds {
public:
    // Null speakers play nothing.
    Sounds(FrameLoop& loop, std::shared_ptr<Sound::ISpeakers> speakers);

    // The volumes that the player has set.
    Sound::Mixer& Mixer() noexcept { return mixer_; }

    // While paused, all sounds are silent, and continue later where they were. Sounds that are started
    // meanwhile begin then.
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
        double begin;                 // in seconds, see Now
        std::optional<double> pausedAt;
    };

    void Add(AudioListener& listener);

    void Start(AudioSource& source, std::shared_ptr<const Sound::Clip> clip, std::optional<float> volume);
    void StartOwnClip(AudioSource& source);
    void Pause(const AudioSource& source);
    // Continues all paused sounds of a source. Returns whether its own clip is among them.
    bool Resume(const AudioSource& source);
    void Stop(const AudioSource& source);
    bool IsPlaying(const AudioSource& source) const;

    // Seconds of real time, without the times in which everything was paused.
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
    std::vector<Playing> playing_;  // sorted by number
    std::vector<Sound::Voice> voices_;
    std::uint64_t lastNumber_ = 0;
    std::optional<double> pausedAt_;
    double pausedSeconds_ = 0;
    double lastUpdate_ = 0;
    const Varnis::Subscription endOfFrame_;
};

}  // namespace Engine
