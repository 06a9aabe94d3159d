#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/GameObject.h"
#include "simulation/model/Enumerations.schema.h"

// What the view of a battle wants of the game around it.
namespace Fight {

using ObjectHandle = Engine::Handle<Engine::GameObject>;

class ResourceBase {
public:
    virtual ~ResourceBase() = default;

    // Both call back on the main thread, and never when there is no such thing.
    virtual void LoadAudioClip(const std::string& path, const std::string& fileName,
                               std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) = 0;
    // An object that copies are made of.
    virtual void LoadEffect(const std::string& path, const std::string& fileName,
                            std::function<void(ObjectHandle)> callback) = 0;
    // The same for what comes onto courses during a round, by the name of its view.
    virtual void LoadObject(const std::string&, std::function<void(ObjectHandle)>) {}
};

enum class ModelSexType { None = 0, Male = 1, Female = 2 };

class ModelBase {
public:
    virtual ~ModelBase() = default;

    // A figure for the player with that number, which belongs to whoever asked; null when it cannot be made.
    virtual void Load(int skinId, int playerRef, std::function<void(ObjectHandle)> callback) = 0;
    virtual ModelSexType GetModelSex(int skinId) = 0;
};

class AudioBase {
public:
    virtual ~AudioBase() = default;

    bool Silence() const noexcept { return silence_; }
    // Also pauses all sounds of the game, or lets them go on.
    void SetSilence(bool silence);
    float Volume = 1;

    virtual void PlayBGM() {}
    virtual void PlaySpeech(Simulation::SpeechType) {}

private:
    bool silence_ = false;
};

// What a voice says there, for the log.
std::string GetSpeechDesc(Simulation::SpeechType type);

}  // namespace Fight
