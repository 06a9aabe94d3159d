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

using Varnis::Geometry::Vector3;

float GainAt(float distance, const AudioSource::Distance& reach) {
    if (distance <= reach.loud) return 1;
    return std::max((reach.silent - distance) / (reach.silent - reach.loud), 0.0f);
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
    if (clip == nullptr || clip->Samples().empty() || !source.Object().IsActive()) return;
    playing_.push_back({++lastNumber_, source, std::move(clip), volume, Now(), std::nullopt});
}

void Sounds::Pause(const AudioSource& source) {
    for (Playing& playing : playing_) {
        if (playing.source.Get() == &source && !playing.pausedAt) playing.pausedAt = Now();
    }
}

bool Sounds::Resume(const AudioSource& source) {
    bool isOwnClipBack = false;
    for (Playing& playing : playing_) {
        if (playing.source.Get() != &source || !playing.pausedAt) continue;
        playing.begin += Now() - *playing.pausedAt;
        playing.pausedAt.reset();
        isOwnClipBack |= !playing.volume;
    }
    return isOwnClipBack;
}

void Sounds::Stop(const AudioSource& source) {
    std::erase_if(playing_, [&](const Playing& playing) { return playing.source.Get() == &source; });
}

void Sounds::StopOwnClip(const AudioSource& source) {
    std::erase_if(playing_,
                  [&](const Playing& playing) { return playing.source.Get() == &source && !playing.volume; });
}

bool Sounds::IsPlaying(const AudioSource& source) const {
    return source.Object().IsActive() &&
           std::any_of(playing_.begin(), playing_.end(), [&](const Playing& playing) {
               return playing.source.Get() == &source && !playing.pausedAt && !HasEnded(playing);
           });
}

bool Sounds::HasEnded(const Playing& playing) const {
    const bool isLooping = !playing.volume && playing.source->IsLooping();
    return !isLooping && playing.pausedAt.value_or(Now()) - playing.begin >= playing.clip->Seconds();
}

void Sounds::Update() {
    std::erase_if(playing_, [&](const Playing& playing) {
        const AudioSource* const source = playing.source.Get();
        return source == nullptr || !source->Object().IsActive() || HasEnded(playing);
    });
    for (Playing& playing : playing_) GoRound(playing);

    voices_.clear();
    const std::optional<Place> ears = Ears();
    for (const Playing& playing : playing_) {
        if (playing.pausedAt || IsPaused()) continue;
        Sound::Voice voice = VoiceOf(playing, ears);
        // What nobody hears needs no speakers; later it comes back where it is by then.
        if (voice.gain > 0) voices_.push_back(std::move(voice));
    }
    speakers_->Play(voices_, loop_.RealSeconds() - std::exchange(lastUpdate_, loop_.RealSeconds()));
}

// A loop that is switched off ends with the present round.
void Sounds::GoRound(Playing& playing) const {
    const double length = playing.clip->Seconds();
    const double rounds = std::floor((playing.pausedAt.value_or(Now()) - playing.begin) / length);
    if (rounds > 0) playing.begin += rounds * length;
}

std::optional<Sounds::Place> Sounds::Ears() {
    std::erase_if(listeners_, [](const auto& listener) { return !listener; });
    const auto found = std::find_if(listeners_.rbegin(), listeners_.rend(),
                                    [](const auto& listener) { return listener->Object().IsActive(); });
    if (found == listeners_.rend()) return std::nullopt;
    return placeOf_ != nullptr ? placeOf_((*found)->Object()) : Place();
}

Sound::Voice Sounds::VoiceOf(const Playing& playing, const std::optional<Place>& ears) const {
    const AudioSource& source = *playing.source;
    Sound::Voice voice{
        playing.number,
        playing.clip,
        Now() - playing.begin,
        !playing.volume && source.IsLooping(),
        source.Volume() * std::clamp(playing.volume.value_or(1), 0.0f, 1.0f) * mixer_.Gain(source.Group()),
        std::nullopt};
    if (!source.Reach()) return voice;
    if (!ears) {
        voice.gain = 0;
        return voice;
    }
    const Place place = placeOf_ != nullptr ? placeOf_(source.Object()) : Place();
    const Vector3 way = place.position - ears->position;
    voice.from = {Vector3::Dot(way, ears->right), Vector3::Dot(way, ears->up),
                  Vector3::Dot(way, ears->ahead)};
    voice.gain *= GainAt(way.Length(), *source.Reach());
    return voice;
}

}  // namespace Engine
