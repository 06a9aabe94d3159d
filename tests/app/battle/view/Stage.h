#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/view/CourseEffects.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "app/battle/view/FightAudioCtrl.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tools/art/course/CourseMaker.h"

namespace Fight {

// Notes the sounds that begin in each frame, apart from the sea, which always sounds.
struct Ears final : Sound::ISpeakers {
    void Play(std::span<const Sound::Voice> voices, double) override {
        for (const Sound::Voice& voice : voices) {
            const std::string& name = names[voice.clip.get()];
            if (!known.insert(voice.number).second || name == "sea") continue;
            takes.push_back(name);
            heard.push_back(name.substr(0, name.find_last_not_of("_123456789") + 1));
        }
    }
    std::map<const Sound::Clip*, std::string> names;
    std::set<std::uint64_t> known;
    std::vector<std::string> takes;  // "eat_2"
    std::vector<std::string> heard;  // "eat"
};

// Sets where data and bundles lie.
struct StagePaths {
    StagePaths() {
        Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
        Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
    }
};

// Loads the effects and sounds of art/ at once. Balls and goods are empty objects.
class StageFight final : public FightBaseDebug {
public:
    ResourceBaseDebug& Resource() override { return resource_; }

    inline static Ears* ears = nullptr;
    inline static std::string missing;  // an effect that cannot be loaded

private:
    struct NamedResource final : ResourceBaseDebug {
        void LoadAudioClip(const std::string& path, const std::string& name,
                           std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) override {
            ResourceBaseDebug::LoadAudioClip(path, name, [&](const std::shared_ptr<Engine::AudioClip>& clip) {
                if (ears) ears->names[clip.get()] = name;
                callback(clip);
            });
        }
        void LoadEffect(const std::string& path, const std::string& name,
                        std::function<void(ObjectHandle)> callback) override {
            if (name != missing) ResourceBaseDebug::LoadEffect(path, name, std::move(callback));
        }
        void LoadObject(const std::string& name, std::function<void(ObjectHandle)> callback) override {
            callback(Engine::Application::Current().Scenes().CreateTemplate(name));
        }
    } resource_;
};

// One obstacle map with all that shows its obstacles, tick by tick.
class Stage {
public:
    Stage() {
        StageFight::ears = speakers.get();
        FightBase::Creat<StageFight>();
    }
    ~Stage() { End(); }

    std::set<std::string> Maps() const {
        std::set<std::string> maps;
        constexpr std::string_view folder = "Map/Obstacles/";
        for (const auto& [id, asset] : runs.Assets().All())
            if (const std::size_t at = asset->Path.find(folder);
                at != std::string::npos && dynamic_cast<const Simulation::Map*>(asset.get()))
                maps.insert(asset->Path.substr(at + folder.size()));
        return maps;
    }
    void Begin(const std::string& map, Simulation::LevelType type = Simulation::LevelType::Speed) {
        End();
        Ticks = 0;
        round_ = std::make_unique<Simulation::BotRound>(
            runs.Assets(), Simulation::Course{"Map/Obstacles/" + map, type, 600}, 0);
        FightStatus::Instance().Game = &round_->Game();
        course_ = application.Scenes().Copy(*maker_.MakeCourse("Obstacles/" + map));
        course_->SetName(map);
        course_->AddComponent<FightEffectCtrl>();
        course_->AddComponent<FightAudioCtrl>()->maxDistance = 1000;
        course_->AddComponent<Engine::AudioListener>();
        views_ = std::make_unique<EntityViewUpdater>(*course_);
        views_->Observe(&round_->Game());
    }
    void End() {
        views_ = nullptr;
        if (course_) course_->Destroy();
        FightStatus::Instance().Game = nullptr;
        round_ = nullptr;
    }

    // Makes everything that is seen anew, as for a player who returns to the match.
    void ComeBack() {
        views_->Observe(nullptr);
        views_->Observe(&round_->Game());
    }

    Lockstep::EntityRef AddHero(const Engine::Vector3& place) {
        using namespace Simulation;
        Simulation::Frame& frame = Frame();
        const Lockstep::EntityRef entity = frame.Create(Lockstep::AssetRef<Lockstep::EntityPrototype>{
            runs.Assets().Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid});
        Role& role = frame.Get<Role>(entity);
        role.PlayerType = EPlayerType::Player;
        role.PlayerRef = static_cast<int>(heroes_++);
        RoleRules::Teleport(frame, role, entity, 0, Lockstep::ToFixed(place),
                            Lockstep::FixedQuaternion::Identity);
        RoleRules::StartRace(role);
        RoleRules::Spawn(frame, role);
        return entity;
    }

    // Ticks since Begin.
    int Ticks = 0;
    // Runs a tick and its picture. Returns the effects and sounds that began in it, sorted by name.
    std::vector<std::string> Tick() {
        ++Ticks;
        round_->Tick(runs.Runners().Events());
        views_->Update(1.0f / TicksPerSecond);
        speakers->heard.clear();
        application.Loop().Step(std::chrono::nanoseconds(1'000'000'000 / TicksPerSecond));
        std::vector<std::string> news = speakers->heard;
        std::set<const Engine::Component*> playing;
        for (const Engine::Component* const one : application.Scenes().FindComponents<FightEffect>()) {
            const auto& effect = static_cast<const FightEffect&>(*one);
            if (!effect.IsPlaying()) continue;
            playing.insert(one);
            if (!playing_.contains(one)) news.push_back(effect.GetName());
        }
        playing_ = playing;
        std::ranges::sort(news);
        return news;
    }

    Simulation::Frame& Frame() { return round_->Frame(); }

    // The object that shows the first entity with such a component for which `condition` holds.
    template <class T, class Condition>
    Engine::GameObject& Find(const Condition& condition) {
        for (const auto [entity, component] : Frame().template Walk<T>())
            if (condition(*component)) return views_->GetView(entity)->Object();
        throw std::invalid_argument("there is no such thing");
    }

    static constexpr int TicksPerSecond = Simulation::BotRound::TicksPerSecond;
    const std::shared_ptr<Ears> speakers = std::make_shared<Ears>();
    Engine::Application application{{.speakers = speakers}};
    const StagePaths paths;
    BattleRuns& runs = BattleRuns::Instance();

private:
    std::unique_ptr<Simulation::BotRound> round_;
    const Art::Palette palette_{"art/palette.txt"};
    Art::CourseMaker maker_{application.Scenes(), palette_, runs.Assets()};
    Engine::Handle<Engine::GameObject> course_;
    std::unique_ptr<EntityViewUpdater> views_;
    std::set<const Engine::Component*> playing_;
    std::size_t heroes_ = 0;
};

}  // namespace Fight
