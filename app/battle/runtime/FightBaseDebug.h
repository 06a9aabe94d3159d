#pragma once

#include "app/battle/runtime/FightBase.h"

namespace Fight {

// Loads from the bundles of the game, and calls back before the call returns.
class ResourceBaseDebug : public ResourceBase {
public:
    void LoadAudioClip(const std::string& path, const std::string& fileName,
                       std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) override;
    void LoadEffect(const std::string& path, const std::string& fileName,
                    std::function<void(ObjectHandle)> callback) override;
    void LoadObject(const std::string& name, std::function<void(ObjectHandle)> callback) override;
    // Puts the course of `map` into the active scene, under the name that EntityViewUpdater looks for. Null
    // for a map without a scene.
    ObjectHandle MakeCourse(const std::string& map);

    // LoadBundle("avatar", "l_Pip") reads "avatar/l_pip.ab" below the resources. Null, with an error in the
    // log, when there is no such file.
    std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& folder, const std::string& name);
    // The asset in a bundle that has the name of the bundle; null when there is none.
    template <class T>
    std::shared_ptr<T> Load(const std::string& folder, const std::string& name) {
        const std::shared_ptr<Engine::Bundle> bundle = LoadBundle(folder, name);
        return bundle ? bundle->Find<T>(name) : nullptr;
    }

private:
    std::map<std::string, std::shared_ptr<Engine::Bundle>> bundles_;
};

// Dresses players in one of eight outfits, by their number in the match.
class ModelBaseDebug : public ModelBase {
public:
    explicit ModelBaseDebug(ResourceBaseDebug& resource) : resource_(resource) {}

    void Load(int userId, int playerRef, std::function<void(ObjectHandle)> callback) override;
    ModelSexType GetModelSex(int) override { return ModelSexType::Male; }

private:
    ResourceBaseDebug& resource_;
};

class AudioBaseDebug final : public AudioBase {
public:
    explicit AudioBaseDebug(ResourceBaseDebug& resource) : resource_(resource) {}

    void PlayBGM() override;
    void PlaySpeech(Simulation::SpeechType type) override;

private:
    ResourceBaseDebug& resource_;
};

// A battle without the game around it, for tools that show nothing else. PathIndexer tells where data and
// bundles are.
class FightBaseDebug : public FightBase {
public:
    ResourceBaseDebug& Resource() override { return resource_; }
    ModelBase& Model() override { return model_; }
    AudioBase& Audio() override { return audio_; }
    void EventDispatch(EventDispatchType) override {}

private:
    ResourceBaseDebug resource_;
    ModelBaseDebug model_{resource_};
    AudioBaseDebug audio_{resource_};
};

}  // namespace Fight
