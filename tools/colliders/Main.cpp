#include <iostream>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "framework/core/util/Help.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/colliders/CourseCheck.h"

namespace {

using namespace Simulation;

constexpr std::string_view Usage =
    R"(colliders            compares what is drawn with what stops people, on all maps of data/battle
colliders MAP...     the same on some of them: MillRace/MillRace
)";

// Objects that come onto courses during a match.
class Things {
public:
    Things(Art::CourseMaker& maker, const Lockstep::AssetDatabase& assets) {
        for (const auto& [id, asset] : assets.All())
            for (const std::string_view folder : {"/Ball/", "/Goods/"}) {
                const std::size_t at = asset->Path.find(folder), end = asset->Path.find('|');
                if (at == std::string::npos || end == std::string::npos) continue;
                prototypes_.push_back({id});
                const auto thing = maker.MakeThing(asset->Path.substr(at + 1, end - at - 1));
                templates_.emplace(thing->Name(), thing);
            }
    }
    Engine::Handle<Engine::GameObject> Find(const std::string& name) const {
        const auto found = templates_.find(name);
        return found == templates_.end() ? nullptr : found->second;
    }
    // Adds one object of each kind, beside the course.
    void Add(Frame& frame) const {
        std::int32_t number = 0;
        for (const auto& prototype : prototypes_)
            frame.Get<Lockstep::Transform3D>(frame.Create(prototype)).Position = {100 + 10 * number++, 50, 0};
    }

private:
    std::vector<Lockstep::AssetRef<Lockstep::EntityPrototype>> prototypes_;
    std::map<std::string, Engine::Handle<Engine::GameObject>> templates_;
};

// A battle without effects, sounds and clothes.
class PlainFight final : public ::Fight::FightBaseDebug {
public:
    explicit PlainFight(const Things& things) : resource_(things) {}
    ::Fight::ResourceBaseDebug& Resource() override { return resource_; }
    ::Fight::ModelBase& Model() override { return model_; }

private:
    struct PlainResource final : ::Fight::ResourceBaseDebug {
        explicit PlainResource(const Things& all) : things(all) {}
        void LoadEffect(const std::string&, const std::string&,
                        std::function<void(::Fight::ObjectHandle)>) override {}
        void LoadObject(const std::string& name,
                        std::function<void(::Fight::ObjectHandle)> callback) override {
            if (const auto thing = things.Find(name)) callback(thing);
        }
        const Things& things;
    } resource_;
    struct PlainModel final : ::Fight::ModelBase {
        void Load(int, int, std::function<void(::Fight::ObjectHandle)> callback) override {
            callback(Engine::Application::Current().Scenes().Create("figure"));
        }
        ::Fight::ModelSexType GetModelSex(int) override { return {}; }
    } model_;
};

// The height in metres that a head reaches with two jumps.
float JumpHeight(const Lockstep::AssetDatabase& assets) {
    const auto& role = dynamic_cast<const RoleConfig&>(*FindBattleAsset(assets, "Character/Runner"));
    const auto& jump = dynamic_cast<const CharacterController3DConfig&>(
        *FindBattleAsset(assets, "Default/CharacterController3DConfig"));
    const float first = jump.BaseJumpImpulse.ToFloat(), second = role.DoubleJumpImpulse.ToFloat();
    return (first * first + second * second) / (-2 * jump.Gravity.Y.ToFloat()) +
           role.shapeConfig.kccNormal.Height.ToFloat();
}

class Checker {
public:
    int Check(const std::vector<std::string>& maps) {
        if (JumpHeight(assets_) > Art::Site::JumpHeight) {
            std::cerr << "tools/art/course/Site.h: people jump higher than JumpHeight\n";
            ++faults_;
        }
        for (const std::string& path : maps) Check(path);
        std::cout << count_ << " comparisons on " << maps.size()
                  << " maps. The worst: " << std::lround(1000 * worst_.Outside) << " mm outside, "
                  << std::lround(1000 * worst_.Gap) << " mm away\n";
        return faults_ == 0 ? 0 : 1;
    }
    std::vector<std::string> AllMaps() const {
        std::vector<std::string> maps;
        for (const auto& [id, asset] : assets_.All())
            if (dynamic_cast<const Map*>(asset.get()))
                maps.push_back(asset->Path.substr(asset->Path.find("Map/") + 4));
        return maps;
    }

private:
    void Check(const std::string& path) {
        // Objects move, come and go for some seconds.
        constexpr int seconds = 6;
        const std::string name = "Map/" + path;
        const auto* const map = dynamic_cast<const Map*>(FindBattleAsset(assets_, name));
        if (!map) throw std::invalid_argument("data/battle has no " + name);
        const auto course = maker_.MakeCourse(path);
        maker_.Finish();
        Colliders::CourseCheck check(name, *map);
        check.CheckLand(*course);

        BotRound round(assets_, {name, LevelType::Speed, 60}, 4);
        ::Fight::FightStatus::Instance().Game = &round.Game();
        const auto shown = application_.Scenes().Copy(*course);
        shown->SetName(course->Name());
        ::Fight::EntityViewUpdater views(*shown);
        views.Observe(&round.Game());
        const auto compare = [&] {
            views.Update(1);
            application_.Loop().Step(std::chrono::milliseconds(1));
            check.CheckEntities(round.Frame(), views);
        };
        round.Tick();
        things_.Add(round.Frame());
        compare();
        for (int second = 0; second < seconds; ++second) {
            for (int tick = 0; tick < BotRound::TicksPerSecond; ++tick) round.Tick();
            compare();
        }
        views.Observe(nullptr);
        shown->Destroy();
        ::Fight::FightStatus::Instance().Game = nullptr;
        for (const std::string& fault : check.Faults()) std::cerr << "data/battle/" << fault << '\n';
        faults_ += check.Faults().size();
        count_ += check.Count();
        worst_.Outside = std::max(worst_.Outside, check.Worst().Outside);
        worst_.Gap = std::max(worst_.Gap, check.Worst().Gap);
    }

    Engine::Application application_;
    const Art::Palette palette_{"art/palette.txt"};
    const Lockstep::AssetDatabase& assets_ = ::Fight::BattleRuns::Instance().Assets();
    Art::CourseMaker maker_{application_.Scenes(), palette_, assets_};
    const Things things_{maker_, assets_};
    const PlainFight& fight_ = ::Fight::FightBase::Creat<PlainFight>(things_);
    std::size_t faults_ = 0;
    int count_ = 0;
    Colliders::Fit worst_;
};

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    const std::vector<std::string> maps(arguments + 1, arguments + count);
    if (!maps.empty() && maps[0].starts_with("-")) {
        std::cerr << Usage;
        return 2;
    }
    try {
        Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
        Checker checker;
        return checker.Check(maps.empty() ? checker.AllMaps() : maps);
    } catch (const std::exception& error) {
        std::cerr << "colliders: " << error.what() << '\n';
        return 1;
    }
}
