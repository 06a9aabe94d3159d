/*
 * Gives tests of the views a battle without art. PlainFight answers each request for a figure, an
 * effect or a thing with an empty object before the call returns, so no test has to wait for
 * loading. CourseScene owns the application, the course and the updater that shows the entities of
 * a game. The game belongs to the caller and is only pointed to, so it must live until End or
 * until the views observe another one.
 */
#pragma once

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"

namespace Fight {

// A battle in which figures, effects and things are empty objects, which come at once.
class PlainFight final : public FightBaseDebug {
public:
    ModelBase& Model() override { return model_; }
    ResourceBaseDebug& Resource() override { return resource_; }
    std::vector<std::string> Asked;  // names of the things that were loaded

private:
    struct PlainResource final : ResourceBaseDebug {
        explicit PlainResource(PlainFight& owner) : fight(owner) {}
        // Noting each request lets a test tell whether copies were made of one loaded thing or
        // each was loaded anew.
        void LoadObject(const std::string& name, std::function<void(ObjectHandle)> callback) override {
            fight.Asked.push_back(name);
            callback(Engine::Application::Current().Scenes().CreateTemplate(name));
        }
        void LoadEffect(const std::string&, const std::string& name,
                        std::function<void(ObjectHandle)> callback) override {
            callback(Engine::Application::Current().Scenes().CreateTemplate(name));
        }
        // Stays valid because the resource is itself a member of this fight.
        PlainFight& fight;
    } resource_{*this};
    struct PlainModel final : ModelBase {
        void Load(int, int, std::function<void(ObjectHandle)> callback) override {
            callback(Engine::Application::Current().Scenes().Create("figure"));
        }
        ModelSexType GetModelSex(int) override { return ModelSexType::Female; }
    } model_;
};

// A course of which the entities in `seen` have objects, and the views that show them.
class CourseScene {
public:
    // The named objects are put on the course before the updater is made for it. With an empty
    // list, what is to be seen has to be loaded through the fight.
    void Begin(const std::string& map, const std::vector<std::string>& seen, Lockstep::Game& game) {
        if (course) course->Destroy();
        course = application.Scenes().Create(map);
        for (const std::string& name : seen) application.Scenes().Create(name, *course);
        FightStatus::Instance().Game = &game;
        views = std::make_unique<EntityViewUpdater>(*course);
        views->Observe(&game);
    }
    // The views go first, while FightStatus still has the game they observe.
    void End() {
        views = nullptr;
        FightStatus::Instance().Game = nullptr;
    }

    // Sets the static paths in its constructor. It has to stay the first member, so that they are
    // set before the application and the fight are built.
    struct Paths {
        Paths() {
            Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
            Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
        }
    } const paths;
    Engine::Application application;
    PlainFight& fight = FightBase::Creat<PlainFight>();
    BattleRuns& runs = BattleRuns::Instance();
    ObjectHandle course;
    std::unique_ptr<EntityViewUpdater> views;
};

}  // namespace Fight
