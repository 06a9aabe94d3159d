/*
 * Keeps a list of the sounds being played and turns it into voices for the speakers at the end of
 * each frame. A sound stores when it began on the clock of Now, and its position follows from
 * that, so nothing is advanced per frame. Pausing one sound later shifts its beginning, while
 * pausing everything stops the clock. A sound without its own volume is the source's own clip, and
 * this decides about looping, replacement and when it ends.
 */
#include "platform/engine/sound/Sounds.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/sound/SilentSpeakers.h"

namespace Engine {

namespace {

float GainAt(float distance, const AudioSource& source) {
    if (distance <= source.LoudDistance) return 1;
    // NaN gives silence. If SilentDistance is not above LoudDistance, the function ends here, so
    // the divisor below is always positive.
    if (!(distance < source.SilentDistance)) return 0;
    // From 1 to 500 metres, a distance of 250.5 gives 249.5 / 499 = 0.5.
    return (source.SilentDistance - distance) / (source.SilentDistance - source.LoudDistance);
}

}  // namespace

Sounds::Sounds(FrameLoop& loop, std::shared_ptr<Sound::ISpeakers> speakers)
    : loop_(loop),
      speakers_(speakers != nullptr ? std::move(speakers) : std::make_shared<Sound::SilentSpeakers>()),
      endOfFrame_(loop.On(Phase::EndOfFrame, [this] { Update(); })) {}

void Sounds::SetPaused(bool paused) noexcept {
    if (paused == IsPaused()) return;
    if (paused) {
        pausedAt_ = Now();
    } else {
        // Not a sum, since pausedAt_ already leaves out earlier pauses. Paused at 10 and resumed
        // at 15 gives 5; paused again at 20, when Now is 15, and resumed at 22 gives 7.
        pausedSeconds_ = loop_.RealSeconds() - *pausedAt_;
        pausedAt_.reset();
    }
}

double Sounds::Now() const noexcept {
    return pausedAt_.value_or(loop_.RealSeconds() - pausedSeconds_);
}

void Sounds::Add(AudioListener& listener) {
    listeners_.push_back(listener);
}

void Sounds::Start(AudioSource& source, std::shared_ptr<const Sound::Clip> clip,
                   std::optional<float> volume) {
    // Update divides by the length of a clip, so empty ones must not get into the list.
    if (clip == nullptr || clip->Samples().empty() || !source.IsOn()) return;
    playing_.push_back({++lastNumber_, source, std::move(clip), volume, Now(), std::nullopt});
}

void Sounds::StartOwnClip(AudioSource& source) {
    // Removes the own clip even if it is paused, so a source has at most one. Sounds from PlayOnce
    // go on.
    std::erase_if(playing_,
                  [&](const Playing& playing) { return playing.source.Get() == &source && !playing.volume; });
    Start(source, source.Clip, std::nullopt);
}

void Sounds::Pause(const AudioSource& source) {
    for (Playing& playing : playing_) {
        // Sounds that are already paused keep their first moment, or they would skip ahead on
        // Resume.
        if (playing.source.Get() == &source && !playing.pausedAt) playing.pausedAt = Now();
    }
}

bool Sounds::Resume(const AudioSource& source) {
    bool isOwnClipBack = false;
    for (Playing& playing : playing_) {
        if (playing.source.Get() != &source || !playing.pausedAt) continue;
        // Begun at 10, paused at 13 and resumed at 20, a sound now begins at 17 and is still at
        // second 3.
        playing.begin += Now() - *playing.pausedAt;
        playing.pausedAt.reset();
        // If Clip was replaced during the pause, the old one has ended, and Play starts the new
        // one.
        isOwnClipBack |= !playing.volume && !HasEnded(playing);
    }
    return isOwnClipBack;
}

void Sounds::Stop(const AudioSource& source) {
    std::erase_if(playing_, [&](const Playing& playing) { return playing.source.Get() == &source; });
}

// Stays true while SetPaused holds everything, as only the pause of the single sound is checked.
bool Sounds::IsPlaying(const AudioSource& source) const {
    return std::any_of(playing_.begin(), playing_.end(), [&](const Playing& playing) {
        return playing.source.Get() == &source && !playing.pausedAt && !HasEnded(playing);
    });
}

bool Sounds::HasEnded(const Playing& playing) const {
    const AudioSource* const source = playing.source.Get();
    if (source == nullptr) return true;
    const bool isOwnClip = !playing.volume;
    // This is how setting another Clip ends the old one, without a call from the source.
    if (isOwnClip && playing.clip != source->Clip) return true;
    return !(isOwnClip && source->Loops) && SecondsOf(playing) >= playing.clip->Seconds();
}

void Sounds::Update() {
    // Must come first: it also removes sounds whose source is gone, which VoiceOf would
    // dereference.
    std::erase_if(playing_, [&](const Playing& playing) { return HasEnded(playing); });
    voices_.clear();
    const AudioListener* const ears = Ears();
    for (Playing& playing : playing_) {
        // Each round of a looping clip counts as a new beginning, so that the clip can end with any round.
        const double length = playing.clip->Seconds();
        // With a length of 4, a beginning at 10 and Now at 19, two rounds have passed and the
        // beginning moves to 18.
        playing.begin += std::floor(SecondsOf(playing) / length) * length;

        if (playing.pausedAt || IsPaused()) continue;
        Sound::Voice voice = VoiceOf(playing, ears);
        // Inaudible voices are left out. When they become audible, they continue at their current position.
        if (voice.gain > 0) voices_.push_back(std::move(voice));
    }
    // Called even without voices. The second value is the real time since the last update, which
    // runs on during a pause.
    speakers_->Play(voices_, loop_.RealSeconds() - std::exchange(lastUpdate_, loop_.RealSeconds()));
}

// Null when no listener is on.
const AudioListener* Sounds::Ears() {
    std::erase_if(listeners_, [](const auto& listener) { return !listener; });
    // New listeners are added at the back, so the search from there finds the newest that is on.
    const auto found = std::find_if(listeners_.rbegin(), listeners_.rend(),
                                    [](const auto& listener) { return listener->IsOn(); });
    return found != listeners_.rend() ? found->Get() : nullptr;
}

Sound::Voice Sounds::VoiceOf(const Playing& playing, const AudioListener* ears) const {
    const AudioSource& source = *playing.source;
    const float volume = source.Volume * playing.volume.value_or(1);
    Sound::Voice voice{.number = playing.number,
                       .clip = playing.clip,
                       .seconds = SecondsOf(playing),
                       .isLooping = !playing.volume && source.Loops,
                       .gain = std::clamp(volume, 0.0f, 1.0f) * mixer_.Gain(source.Group),
                       .from = std::nullopt};
    if (!source.IsPlaced) return voice;
    // Without a listener, placed sounds are silent but the others can still be heard.
    if (ears == nullptr) {
        voice.gain = 0;
        return voice;
    }
    const Transform& head = ears->Object().Transform();
    const Vector3 way = source.Object().Transform().Position() - head.Position();
    voice.gain *= GainAt(way.Length(), source);
    // Turns the way into the axes of the head. For a listener turned by 90 degrees around Y, a
    // source 3 metres along X is at (0, 0, 3), straight ahead.
    voice.from = Space::Turn(Quaternion::Conjugate(head.Rotation()), way);
    return voice;
}

}  // namespace Engine
