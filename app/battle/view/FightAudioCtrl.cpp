/*
 * Loads the sounds that a text file lists and plays them through a growing pool of placed audio
 * sources. Single sounds and loops both go through Play, which finds the name, chooses a variant,
 * rejects a single sound that would not stand out, and then moves a source to its place. A single
 * sound leaves its source free as soon as it ends, while a loop holds it until ResetAudioSource.
 * The distance to the listener decides both what is in earshot and which copies stand out.
 */
#include "app/battle/view/FightAudioCtrl.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "framework/core/util/SharedRandom.h"
#include "framework/core/util/TextNode.h"
#include "framework/core/util/TextUtils.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/Resource.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/sound/AudioListener.h"

namespace Fight {

using Engine::AudioSource;
using Engine::GameObject;
using Engine::Handle;
using Engine::Vector3;

FightAudioCtrl* FightAudioCtrl::Inst() {
    const auto& all = Engine::Application::Current().Scenes().FindComponents<FightAudioCtrl>();
    return all.empty() ? nullptr : static_cast<FightAudioCtrl*>(all.back());
}

void FightAudioCtrl::OnCreated() {
    FightBase* const fight = FightBase::Inst();
    if (!fight) return;
    if (fight->fightConfig) maxDistance = fight->fightConfig->audio3DMaxDistance;
    const std::string file = Kavra::Client::Engine::PathIndexer::Res + "battle/sounds.txt";
    const Varnis::Text list = Varnis::IO::Resource::LoadAllText(file);
    for (const Varnis::TextNode& sound : Varnis::ReadNodes(file, list)) {
        const std::vector<std::string_view> clips = Varnis::CUtils::Split(sound.Value, ' ');
        // The list gets its full size before loading starts, because the clips may arrive in any
        // order and each one is written to its own index.
        sounds_[sound.Name].Variants.resize(clips.size());
        for (std::size_t i = 0; i < clips.size(); ++i)
            fight->Resource().LoadAudioClip(
                "Level", std::string(clips[i]),
                [self = Handle<FightAudioCtrl>(*this), name = sound.Name, i](const Clip& clip) {
                    // Loading may end after this component is gone, which the handle notices.
                    if (self) self->sounds_[name].Variants[i] = clip;
                });
    }
}

float FightAudioCtrl::LoudnessFrom(const Vector3& position) const {
    // Of several listeners, the newest one that is on hears.
    const auto& listeners = Object().Home().FindComponents<Engine::AudioListener>();
    const auto ears = std::find_if(listeners.rbegin(), listeners.rend(),
                                   [](const Engine::Component* listener) { return listener->IsOn(); });
    // Without a listener everything has loudness 0, so single sounds are rejected and nothing is
    // in earshot.
    if (ears == listeners.rend()) return 0;
    const float distance = Vector3::Distance((*ears)->Object().Transform().Position(), position);
    // Falls evenly with distance: with a maxDistance of 30, a sound 12 metres away gives 0.6, and
    // one 45 metres away is raised from -0.5 to 0.
    return std::max(1 - distance / maxDistance, 0.0f);
}

bool FightAudioCtrl::IsInEarshot(const GameObject& object) const {
    return LoudnessFrom(object.Transform().Position()) > 0;
}

Handle<AudioSource> FightAudioCtrl::PlayAudio_3D(std::string_view audioName, GameObject& parent, bool loop,
                                                 float volume) {
    return Play(audioName, parent, parent.Transform().Position(), loop, volume);
}

void FightAudioCtrl::PlayAt(const SoundSet& sound, const Vector3& position) {
    Play(sound.audioName, Object(), position, false, sound.volume);
}

Handle<AudioSource> FightAudioCtrl::Play(std::string_view audioName, GameObject& parent,
                                         const Vector3& position, bool loop, float volume) {
    const auto found = sounds_.find(audioName);
    const AudioBase& audio = FightBase::Inst()->Audio();
    if (found == sounds_.end() || audio.Silence() || !audio.IsCourseHeard) return nullptr;
    const Clip clip = Choose(found->second);
    // StandsOut comes last because it records the copy as playing. A clip that is not loaded yet
    // must not be counted.
    if (!clip || (!loop && !StandsOut(found->second, clip->Seconds(), LoudnessFrom(position), volume)))
        return nullptr;
    AudioSource& source = FindSource();
    source.Object().Transform().SetParent(&parent, Engine::Stays::PlaceBelowParent);
    source.Object().Transform().SetPosition(position);
    source.Loops = loop;
    const float loudness = audio.Volume * volume;
    if (loop) {
        source.Clip = clip;
        source.Volume = loudness;
        source.Play();
    } else {
        source.PlayOnce(clip, loudness);
    }
    return source;
}

FightAudioCtrl::Clip FightAudioCtrl::Choose(Known& sound) {
    const int count = static_cast<int>(sound.Variants.size());
    // The step is at least 1 and less than the number of variants. With 3 variants and Last at 1,
    // it leads to 2 or to 3, which wraps to 0, but never back to 1.
    if (count > 1) sound.Last += 1 + static_cast<std::size_t>(Varnis::CUtils::Random().Next(count - 1));
    return sound.Variants[sound.Last %= sound.Variants.size()];
}

bool FightAudioCtrl::StandsOut(Known& sound, double seconds, float nearness, float volume) const {
    constexpr float beside = 2;  // metres from the listener
    // Turns nearness back into metres: 0.95 with a maxDistance of 30 is 1.5 metres, which counts
    // as the player's own.
    const bool isOwn = (1 - nearness) * maxDistance < beside;
    // In seconds. A crowd that runs into things must not drown what the player runs into himself.
    const double together = isOwn ? 0.05 : 0.25;
    const float loudness = nearness * volume;
    constexpr float clearly = 2;
    constexpr int most = 4;
    if (loudness <= 0) return false;
    const double now = Object().Home().Loop().RealSeconds();
    std::erase_if(sound.Copies, [&](const Known::Copy& copy) { return copy.End < now; });
    const auto isCoveredBy = [&](const Known::Copy& copy) {
        // A copy of loudness 0.3 that began 0.1 seconds ago covers a distant newcomer of 0.5, but
        // not one of 0.6. For the player's own sounds that copy is already too old to cover
        // anything.
        return now - copy.Begin < together && loudness < clearly * copy.Loudness;
    };
    // Quieter copies don't count towards the limit, so a near sound still gets through a distant
    // crowd.
    if (std::ranges::any_of(sound.Copies, isCoveredBy) ||
        std::ranges::count_if(sound.Copies, [&](const auto& copy) { return copy.Loudness >= loudness; }) >=
            most)
        return false;
    sound.Copies.push_back({now, now + seconds, loudness});
    return true;
}

AudioSource& FightAudioCtrl::FindSource() {
    // Some sources were destroyed with the objects that they were on.
    std::erase(audioSources_3d_, nullptr);
    // A loop that is stopped but not given back still has Loops set, and that keeps its source
    // from being handed to another sound.
    for (const auto& source : audioSources_3d_)
        if (source->IsOn() && !source->IsPlaying() && !source->Loops) return *source;
    const auto made = Object().Home().Create("AudioSource", Object())->AddComponent<AudioSource>();
    made->Group = Sound::Group::Effects;
    made->IsPlaced = true;
    // The source falls silent at the same distance at which LoudnessFrom reaches 0.
    made->SilentDistance = maxDistance;
    audioSources_3d_.push_back(made);
    return *made;
}

void FightAudioCtrl::ResetAudioSource(AudioSource& source) {
    source.Stop();
    source.Clip = nullptr;
    source.Volume = 1;
    source.Loops = false;
    // Back below this object, the source is no longer destroyed together with the object that
    // borrowed it. Clearing Loops above is what lets FindSource hand it out again.
    source.Object().Transform().SetParent(&Object());
}

}  // namespace Fight
