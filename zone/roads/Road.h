#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Host {

// Two players, Ann and Bob, who go through a zone by a script and meet everything in it: units that walk,
// fight and die, items to pick up, walls, skills, spells, the way to the next zone and back, and a lost
// connection. They see what their clients see, and do what a player at a screen can do.
class Road {
public:
    using LayerPlayer = Slave::Layer::LayerPlayer;
    using LayerZone = Slave::Layer::LayerZone;
    // The zone that the client of a player shows. Null between two zones.
    using Eyes = std::function<Ref<LayerZone>()>;

    // Both players start in scene 1 of data/GameEditor. `cutAnn` is called once and has to cut her
    // connection. The caller then connects her again.
    Road(Eyes ann, Eyes bob, std::function<void()> cutAnn);

    void Frame();
    bool IsDone() const { return step_ == steps_.size(); }
    // What the players are doing, in a few words. Empty when they have finished.
    const std::string& Doing() const;

    // Moves a player towards `goal`; has to be called in each frame. True when the distance is at most
    // `near`.
    static bool GoTo(LayerPlayer& who, const Geometry::Vector3& goal, float near = 1);

private:
    struct Step {
        std::string Doing;
        // Called in each frame until it returns true.
        std::function<bool()> Do;
    };
    using LayerUnit = Slave::Layer::LayerUnit;

    void Meet();
    void Fight();
    void Travel();
    void ComeBack();

    // Goes straight ahead, without looking for a way.
    static bool GoStraightTo(LayerPlayer& who, const Geometry::Vector3& goal, float near = 1);
    static void Stand(LayerPlayer& who);
    // The nearest unit that fits. Null if there is none.
    static LayerUnit* Nearest(const LayerPlayer& who, const std::function<bool(const LayerUnit&)>& fits);
    // Goes to the target, and uses the skill as soon as it is ready.
    static void Attack(LayerPlayer& who, const LayerUnit& target, std::int32_t skill);
    // A step in which Ann uses the skill on Bob again and again, until isSo() is true.
    Step Cast(std::string doing, std::int32_t skill, std::function<bool()> isSo);

    // Only valid while both players are in a zone.
    LayerPlayer& Ann() const { return *ann_()->Actor(); }
    LayerPlayer& Bob() const { return *bob_()->Actor(); }

    const Eyes ann_;
    const Eyes bob_;
    const std::function<void()> cutAnn_;
    std::vector<Step> steps_;
    std::size_t step_ = 0;
};

}  // namespace Varnis::Game3D::Host
