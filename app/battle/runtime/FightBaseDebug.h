#pragma once

#include "app/battle/runtime/FightBase.h"

namespace Fight {

// Gives at once what lies in the bundles of the game.
class ResourceBaseDebug : public ResourceBase {
public:
    void LoadAudioClip(const std::string& path, const std::string& fileName,
                       std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) override;
    void LoadEffect(const std::string& path, const std::string& fileName,
                    std::function<void(ObjectHandle)> callback) override;
    void LoadObject(const std::string& name, std::function<void(ObjectHandle)> callback) override;
    // A course in the active scene, as EntityViewUpdater looks for it. Null for a map without a scene.
    ObjectHandle MakeCourse(const std::string& map);

    // "avatar/l_pip.ab" below the resources. Null, with an error in the log, when there is none.
    std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& folder, const std::string& name);
    // What has the same name in it.
    template <class T>
    std::shared_ptr<T> Load(const std::string& folder, const std::string& name) {
        const std::shared_ptr<Engine::Bundle> bundle = LoadBundle(folder, name);
        return bundle ? bundle->Find<T>(name) : nullptr;
    }

private:
    std::map<std::string, std::shared_ptr<Engine::Bundle>> bundles_;
};

// Everybody wears one of the outfits, by his number in the match.
class ModelBaseDebug : public ModelBase {
public:
    explicit ModelBaseDebug(ResourceBaseDebug& resource) : resource_(resource) {}

    void Load(int skinId, int playerRef, std::function<void(ObjectHandle)> callback) override;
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

// A battle without the game around it, for programs that show one alone. PathIndexer says where its data and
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
