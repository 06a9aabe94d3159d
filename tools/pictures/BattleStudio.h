#pragma once

#include <string_view>

#include "app/battle/runtime/BattleRuns.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// A battle without the game around it. Courses are made from data/battle as it is now; all else comes from
// the bundles of the build.
class BattleStudio : public Studio {
public:
    explicit BattleStudio(const Window::Screen& screen = {});

    // Makes the course of a map, whose path begins below data/battle/Map.
    Engine::Handle<Engine::GameObject> MakeCourse(std::string_view map);
    static const Lockstep::AssetDatabase& Assets() { return Fight::BattleRuns::Instance().Assets(); }

private:
    struct Paths {
        Paths();
    } const paths_;
    const Art::Palette palette_{"art/palette.txt"};
    Art::CourseMaker maker_;
};

}  // namespace Pictures
