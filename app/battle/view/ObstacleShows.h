#pragma once

#include <map>
#include <string>
#include <string_view>

#include "app/battle/runtime/ViewSettings.h"
#include "app/core/Singleton.h"

namespace Fight {

// The effects and sounds of a kind of obstacle.
struct ObstacleShow {
    SkillEffectSet Effect;  // when it acts
    SkillEffectSet Ends;
    SkillEffectSet Gone;
    SkillEffectSet Touched;
    SoundSet Hum;
    bool HasGone = false;  // whether the file names Gone, if only as "none"
};

// The effects and sounds from art/obstacles/kinds.txt, by the component that makes a kind of obstacle.
class ObstacleShows : public Quen::Singleton<ObstacleShows> {
public:
    // Empty for a kind that the file does not name.
    const ObstacleShow& Of(std::string_view component) const;
    // Reads another file than that of the game's bundles.
    void Read(const std::string& file);

private:
    void Init() override;

    std::map<std::string, ObstacleShow, std::less<>> shows_;
};

}  // namespace Fight
