#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Host {

// Two players who go through a zone by a script, and meet everything that there is: others who walk, fight
// and fall, things to pick up, walls, skills, spells, the way to the next zone and back, and a lost
// connection. They see what their clients see, and do what a player at a screen can do.
class Road {
public:
    using LayerPlayer = Slave::Layer::LayerPlayer;
    using LayerZone = Slave::Layer::LayerZone;
    // Null between two zones.
    using Eyes = std::function<Ref<LayerZone>()>;

    // The zone is scene 1 of data/GameEditor. `cutAnn` is called once, and breaks off her connection; whoever
    // has made the road brings her back.
    Road(Eyes ann, Eyes bob, std::function<void()> cutAnn);

    void Frame();
    bool IsDone() const { return step_ == steps_.size(); }
    // What they are doing, in a few words. Empty when they have done all.
    const std::string& Doing() const;

    // Leads a player along a way, once in each frame. True when he is there, or near enough.
    static bool GoTo(LayerPlayer& who, const Geometry::Vector3& goal, float near = 1);

private:
    struct Step {
        std::string Doing;
        // In each frame, until it is true.
        std::function<bool()> Do;
    };
    using LayerUnit = Slave::Layer::LayerUnit;

    void Meet();
    void Fight();
    void Travel();
    void ComeBack();

    // Without looking for a way.
    static bool GoStraightTo(LayerPlayer& who, const Geometry::Vector3& goal, float near = 1);
    static void Stand(LayerPlayer& who);
    // The nearest one that fits; null when there is none.
    static LayerUnit* Nearest(const LayerPlayer& who, const std::function<bool(const LayerUnit&)>& fits);
    // Goes there, and uses the skill as soon as it is ready.
    static void Attack(LayerPlayer& who, const LayerUnit& target, std::int32_t skill);
    // Until something becomes so behind a skill that is launched again and again.
    Step Cast(std::string doing, std::int32_t skill, std::function<bool()> isSo);

    // While both are somewhere, and alive.
    LayerPlayer& Ann() const { return *ann_()->Actor(); }
    LayerPlayer& Bob() const { return *bob_()->Actor(); }

    const Eyes ann_;
    const Eyes bob_;
    const std::function<void()> cutAnn_;
    std::vector<Step> steps_;
    std::size_t step_ = 0;
};

}  // namespace Varnis::Game3D::Host
