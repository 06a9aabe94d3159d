#include "tools/pictures/BattleStudio.h"

#include "app/battle/runtime/FightBaseDebug.h"
#include "framework/engine/PathIndexer.h"

namespace Pictures {

BattleStudio::Paths::Paths() {
    using Kavra::Client::Engine::PathIndexer;
    PathIndexer::DataRootDir = "data";
    PathIndexer::Res = "build/art/res/";
}

BattleStudio::BattleStudio(const Window::Screen& screen)
    : Studio(screen), maker_(Scenes(), palette_, Assets(), LoadFont()) {
    Fight::FightBase::Creat<Fight::FightBaseDebug>();
}

Engine::Handle<Engine::GameObject> BattleStudio::MakeCourse(std::string_view map) {
    const Engine::Handle<Engine::GameObject> course = Scenes().Copy(*maker_.MakeCourse(map));
    maker_.Finish();
    course->SetName(std::string(map.substr(map.rfind('/') + 1)));
    return course;
}

}  // namespace Pictures
