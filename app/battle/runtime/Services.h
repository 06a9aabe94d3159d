#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/GameObject.h"
#include "simulation/model/Enumerations.schema.h"

// Services that the view of a battle needs from the game around it.
namespace Fight {

using ObjectHandle = Engine::Handle<Engine::GameObject>;

class ResourceBase {
public:
    virtual ~ResourceBase() = default;

    // All loads call back on the main thread, and never when the asset does not exist.
    virtual void LoadAudioClip(const std::string& path, const std::string& fileName,
                               std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) = 0;
    // `callback` gets an original, of which copies are shown.
    virtual void LoadEffect(const std::string& path, const std::string& fileName,
                            std::function<void(ObjectHandle)> callback) = 0;
    // Like LoadEffect, for objects that come onto a course during a round, by the name of their view.
    virtual void LoadObject(const std::string&, std::function<void(ObjectHandle)>) {}
};

enum class ModelSexType { None = 0, Male = 1, Female = 2 };

class ModelBase {
public:
    virtual ~ModelBase() = default;

    // `callback` gets a figure for the player with the number `playerRef` in the match, and owns it. It gets
    // null when the figure cannot be made.
    virtual void Load(int userId, int playerRef, std::function<void(ObjectHandle)> callback) = 0;
    virtual ModelSexType GetModelSex(int userId) = 0;
};

class AudioBase {
public:
    virtual ~AudioBase() = default;

    bool Silence() const noexcept { return silence_; }
    // Also pauses all sounds of the application, or lets them go on.
    void SetSilence(bool silence);
    float Volume = 1;
    bool IsCourseHeard = true;  // false while the course is hidden, as behind a curtain

    virtual void PlayBGM() {}
    virtual void PlaySpeech(Simulation::SpeechType) {}

private:
    bool silence_ = false;
};

// A text for the log that tells what a voice says.
std::string GetSpeechDesc(Simulation::SpeechType type);

}  // namespace Fight
