#include "tools/pictures/BattleStudio.h"

#include "app/battle/runtime/FightBaseDebug.h"
#include "app/core/figures/AvatarLoader.h"
#include "framework/core/util/Random.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/scene/Scenes.h"
#include "tables/sheets/GameDataManager.h"

namespace Pictures {

namespace {

using Engine::GameObject;
using Engine::Handle;

// Dresses runners as the bots of a match. Each runner always gets the same clothes.
class DressedModels final : public Fight::ModelBaseDebug {
public:
    explicit DressedModels(Fight::ResourceBaseDebug& resource)
        : ModelBaseDebug(resource), resource_(resource) {}

    void Load(int, int playerRef, std::function<void(Handle<GameObject>)> callback) override {
        resource_.LoadBundle("anim", "Battle");  // the animations of all runners
        Varnis::Random random(static_cast<std::uint64_t>(playerRef));
        const Quen::PartMap worn = *tables_.GetRandomAvatar(random);
        Engine::Scenes& scenes = Engine::Application::Current().Scenes();
        const Handle<GameObject> store = scenes.Create("store");
        store->SetActive(false);
        std::vector<Handle<GameObject>> parts;
        for (const Quen::WornPart& part : Quen::VisibleParts(worn, Quen::AvatarModeType::l_, {}, {}))
            parts.push_back(
                scenes.Copy(*resource_.Load<Engine::Template>("avatar", part.Asset)->Root(), &*store));
        Quen::AvatarLoader loader("runner");
        loader.Build(worn, Quen::AvatarModeType::l_, parts);
        const Handle<GameObject> figure = loader.CopyAvatar(nullptr);
        store->Destroy();
        callback(figure);
    }

private:
    Fight::ResourceBaseDebug& resource_;
    const Kavra::Data::GameDataManager tables_{nullptr, "data", true};
};

class DressedFight final : public Fight::FightBaseDebug {
public:
    Fight::ModelBase& Model() override { return models_; }

private:
    DressedModels models_{Resource()};
};

}  // namespace

BattleStudio::Paths::Paths() {
    using Kavra::Client::Engine::PathIndexer;
    PathIndexer::DataRootDir = "data";
    PathIndexer::Res = "build/art/res/";
}

BattleStudio::BattleStudio(const Window::Screen& screen)
    : Studio(screen), maker_(Scenes(), palette_, Assets(), LoadFont()) {
    Fight::FightBase::Creat<DressedFight>();
}

Engine::Handle<Engine::GameObject> BattleStudio::MakeCourse(std::string_view map) {
    const Engine::Handle<Engine::GameObject> course = Scenes().Copy(*maker_.MakeCourse(map));
    maker_.Finish();
    course->SetName(std::string(map.substr(map.rfind('/') + 1)));
    return course;
}

}  // namespace Pictures
