#pragma once

#include <map>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "framework/engine/PathIndexer.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/art/effects/Effects.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Moves.h"

namespace Pictures {

// What battles need, made from the sources of art/ as they are now.
class PictureStock {
public:
    explicit PictureStock(Engine::Scenes& scenes);

    // Of a map below data/battle/Map.
    Engine::Handle<Engine::GameObject> MakeCourse(std::string_view map);
    const Lockstep::AssetDatabase& Assets() const { return Fight::BattleRuns::Instance().Assets(); }

private:
    friend class PictureFight;

    struct Paths {
        Paths() { Kavra::Client::Engine::PathIndexer::DataRootDir = "data"; }
    } const paths_;
    Engine::Scenes& scenes_;
    const Art::Palette palette_{"art/palette.txt"};
    const Art::Wardrobe wardrobe_{"art/figures", palette_};
    const Art::Effects effects_{"art/effects", palette_};
    Art::CourseMaker maker_;
    std::vector<Engine::Handle<Engine::GameObject>> runners_;  // one in each outfit
    std::map<std::string, Engine::Handle<Engine::GameObject>> things_;
    std::map<std::string, Engine::Handle<Engine::GameObject>> madeEffects_;
};

// A battle that shows them, without a sound.
class PictureFight final : public Fight::FightBase {
public:
    // Both have to be set before anything is shown.
    void Take(PictureStock& stock) { resource_.stock = model_.stock = &stock; }

    Fight::ResourceBase& Resource() override { return resource_; }
    Fight::ModelBase& Model() override { return model_; }
    Fight::AudioBase& Audio() override { return audio_; }
    void EventDispatch(Fight::EventDispatchType) override {}

private:
    struct Things final : Fight::ResourceBase {
        void LoadAudioClip(const std::string&, const std::string&,
                           std::function<void(std::shared_ptr<Engine::AudioClip>)>) override {}
        void LoadEffect(const std::string& path, const std::string& name,
                        std::function<void(Fight::ObjectHandle)> callback) override;
        void LoadObject(const std::string& name, std::function<void(Fight::ObjectHandle)> callback) override;
        PictureStock* stock = nullptr;
    } resource_;
    struct People final : Fight::ModelBase {
        void Load(int skinId, int playerRef, std::function<void(Fight::ObjectHandle)> callback) override;
        Fight::ModelSexType GetModelSex(int) override { return Fight::ModelSexType::Male; }
        PictureStock* stock = nullptr;
    } model_;
    struct Quiet final : Fight::AudioBase {
    } audio_;
};

}  // namespace Pictures
