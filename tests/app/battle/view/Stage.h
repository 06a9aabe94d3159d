#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/CourseEffects.h"
#include "app/battle/view/FightAudioCtrl.h"
#include "app/battle/view/ObstacleViews.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/sound/AudioListener.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "tools/art/course/CourseMaker.h"

namespace Fight {

// What sounded in each frame.
struct Ears final : Sound::ISpeakers {
    void Play(std::span<const Sound::Voice> voices, double) override {
        for (const Sound::Voice& voice : voices)
            if (known.insert(voice.number).second) heard.push_back(names[voice.clip.get()]);
    }
    std::map<const Sound::Clip*, std::string> names;
    std::set<std::uint64_t> known;
    std::vector<std::string> heard;
};

// The effects and sounds of art/, at once.
class StageFight final : public FightBase {
public:
    explicit StageFight() : resource_(std::make_unique<Stock>()) {}
    ResourceBase& Resource() override { return *resource_; }
    ModelBase& Model() override { throw std::logic_error("nobody is dressed here"); }
    AudioBase& Audio() override { return audio_; }
    void EventDispatch(EventDispatchType) override {}

    inline static Ears* ears = nullptr;

private:
    struct Stock final : ResourceBase {
        template <class T>
        std::shared_ptr<T> Load(const std::string& folder, const std::string& path, const std::string& name) {
            std::shared_ptr<Engine::Bundle>& bundle = bundles[name];
            if (!bundle) {
                const std::vector<std::uint8_t> bytes =
                    Varnis::IO::ReadAllBytes("build/art/res/" + folder + "/" + Varnis::ToLower(path) + "/" +
                                             Varnis::ToLower(name) + ".ab");
                bundle = Engine::Application::Current().Bundles().Load(
                    Engine::ByteSource(std::as_bytes(std::span(bytes))));
            }
            return bundle->template Find<T>(name);
        }
        void LoadAudioClip(const std::string& path, const std::string& name,
                           std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) override {
            const auto clip = Load<Engine::AudioClip>("audio", path, name);
            if (ears) ears->names[clip.get()] = name;
            callback(clip);
        }
        void LoadEffect(const std::string& path, const std::string& name,
                        std::function<void(ObjectHandle)> callback) override {
            callback(Load<Engine::Template>("effect", path, name)->Root());
        }
        std::map<std::string, std::shared_ptr<Engine::Bundle>> bundles;
    };

    const std::unique_ptr<Stock> resource_;
    struct Quiet : AudioBase {
    } audio_;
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
        const Lockstep::AssetBase& asset = *runs.GetDetsimAsset("Map/Obstacles/" + map);
        Simulation::RuntimeConfig config;
        config.Seed = 7;
        Simulation::SetMap(config, runs.Assets(), asset);
        config.LevelType = type;
        config.MaxTime = 600;
        config.GameMode = Simulation::GameMode::CommonMatch;
        config.PlayerCount = 4;
        game = std::make_unique<Lockstep::Game>(definition_, config, nullptr, runs.Assets(), TicksPerSecond,
                                                0, log_);
        game->Initialize();
        Simulation::FightRules::OnPlayerConnected(Frame(), Frame().fight());
        FightStatus::Instance().Game = game.get();
        course_ = application.Scenes().Copy(*maker_.MakeCourse("Obstacles/" + map));
        course_->AddComponent<FightEffectCtrl>();
        course_->AddComponent<FightAudioCtrl>()->maxDistance = 1000;
        course_->AddComponent<Engine::AudioListener>();
        AddCourseEffects(*course_);
    }
    void End() {
        for (auto& [entity, object] : views_)
            if (object) object->Destroy();
        views_.clear();
        if (course_) course_->Destroy();
        FightStatus::Instance().Game = nullptr;
        game = nullptr;
    }

    Lockstep::EntityRef AddHero(const Engine::Vector3& place) {
        using namespace Simulation;
        Simulation::Frame& frame = Frame();
        const Lockstep::EntityRef entity = frame.Create(Lockstep::AssetRef<Lockstep::EntityPrototype>{
            runs.Assets().Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid});
        Role& role = frame.Get<Role>(entity);
        role.PlayerType = EPlayerType::Player;
        role.PlayerRef = static_cast<int>(heroes_++);
        RoleRules::Teleport(frame, role, entity, 0,
                            {Lockstep::Fixed::FromFloat(place.X), Lockstep::Fixed::FromFloat(place.Y),
                             Lockstep::Fixed::FromFloat(place.Z)},
                            Lockstep::FixedQuaternion::Identity);
        RoleRules::StartRace(role);
        RoleRules::Spawn(frame, role);
        return entity;
    }

    // Since Begin.
    int Ticks = 0;
    // A tick and its picture. Gives what came to be seen or heard in it, in the order of the alphabet.
    std::vector<std::string> Tick() {
        ++Ticks;
        game->Simulate({});
        game->DeliverEvents(runs.Runners().Events(), false);
        UpdateViews();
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

    Simulation::Frame& Frame() { return static_cast<Simulation::Frame&>(game->Frame()); }
    Engine::Handle<Engine::GameObject> Find(Lockstep::EntityRef entity) { return views_[entity]; }

    static constexpr int TicksPerSecond = 30;
    const std::shared_ptr<Ears> speakers = std::make_shared<Ears>();
    Engine::Application application{{.speakers = speakers}};
    struct Paths {
        Paths() {
            Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
            Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
        }
    } const paths;
    BattleRuns& runs = BattleRuns::Instance();
    std::unique_ptr<Lockstep::Game> game;

private:
    // Gives each entity its object where it is, as the updater of the entity views does.
    void UpdateViews() {
        const Simulation::Frame& frame = Frame();
        for (const auto [entity, place] : frame.Walk<Lockstep::Transform3D>()) {
            auto& object = views_[entity];
            if (!object) {
                object = FindObject(entity);
                const auto view = object->AddComponent<EntityView>();
                view->Entity = entity;
                AddObstacleViews(*view, frame);
            }
            object->Transform().SetPosition(
                {place->Position.X.ToFloat(), place->Position.Y.ToFloat(), place->Position.Z.ToFloat()});
        }
        std::erase_if(views_, [&](auto& view) {
            if (frame.Exists(view.first)) return false;
            if (view.second) view.second->Destroy();
            return true;
        });
    }
    Engine::Handle<Engine::GameObject> FindObject(Lockstep::EntityRef entity) {
        const auto* const link = Frame().TryGet<Lockstep::MapEntityLink>(entity);
        const auto& names = dynamic_cast<const Simulation::Map&>(*Frame().Map()).Names;
        Engine::GameObject* const own =
            link ? course_->Transform().Find(names[static_cast<std::size_t>(link->MapEntity)]) : nullptr;
        return own ? *own : application.Scenes().Create("entity", *course_);
    }

    const Simulation::RulesDefinition definition_{"."};
    const Lockstep::LogSink log_ = [](Lockstep::LogLevel, std::string_view) {};
    const Art::Palette palette_{"art/palette.txt"};
    Art::CourseMaker maker_{application.Scenes(), palette_, runs.Assets()};
    Engine::Handle<Engine::GameObject> course_;
    std::map<Lockstep::EntityRef, Engine::Handle<Engine::GameObject>> views_;
    std::set<const Engine::Component*> playing_;
    std::size_t heroes_ = 0;
};

}  // namespace Fight
