#pragma once

#include <map>
#include <string>
#include <string_view>

#include "app/battle/runtime/ViewSettings.h"
#include "app/core/Singleton.h"

namespace Fight {

// What one sees and hears of a kind of obstacle.
struct ObstacleShow {
    SkillEffectSet Effect;  // when it acts
    SkillEffectSet Ends;
    SkillEffectSet Gone;
    SkillEffectSet Touched;
    SoundSet Hum;
    bool HasGone = false;  // it says something of that, if only that there is none
};

// What art/obstacles.txt says, by the component that makes an obstacle of that kind.
class ObstacleShows : public Quen::Singleton<ObstacleShows> {
public:
    // Nothing is seen or heard of a kind that is not there.
    const ObstacleShow& Of(std::string_view component) const;
    // Takes it from another file than that of the game's bundles.
    void Read(const std::string& file);

private:
    void Init() override;

    std::map<std::string, ObstacleShow, std::less<>> shows_;
};

}  // namespace Fight
