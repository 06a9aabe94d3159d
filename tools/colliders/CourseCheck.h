#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "app/battle/view/EntityViewUpdater.h"
#include "simulation/model/assets/Map.h"
#include "tools/art/course/Site.h"
#include "tools/colliders/Fit.h"

namespace Colliders {

// Compares what a course shows with its colliders, and collects the faults.
class CourseCheck {
public:
    // `name` begins the text of each fault.
    CourseCheck(std::string name, const Simulation::Map& map);

    // Checks everything that never moves. The course must be as it is at the start.
    void CheckLand(const Engine::GameObject& course);
    // Checks all entities at the places that they have in this frame.
    void CheckEntities(const Simulation::Frame& frame, const Fight::EntityViewUpdater& views);

    const std::set<std::string>& Faults() const noexcept { return faults_; }
    int Count() const noexcept { return count_; }
    // The largest numbers of all comparisons.
    const Fit& Worst() const noexcept { return worst_; }

private:
    void Note(const std::string& what, const Fit& fit);
    void Fail(const std::string& what, const std::string& reason);
    void CheckEntity(const Simulation::Frame& frame, Lockstep::EntityRef entity,
                     const Lockstep::Collider3D& collider, const Engine::GameObject* object);
    Fit CompareArea(const Simulation::Frame& frame, Lockstep::EntityRef entity,
                    const Lockstep::Shape3D& shape, const std::vector<Triangle>& drawn) const;
    // Checks that the colliders of round ground reach its rim.
    void CheckRims();
    // Whether a player can touch a part of the triangle that belongs to no collider.
    bool IsInTheWay(const Triangle& triangle) const;
    // Looks for such triangles in all that an object shows.
    void CheckScenery(const Engine::GameObject& object);

    const std::string name_;
    const Simulation::Map& map_;
    const Art::Site site_;
    // Static colliders that stop people.
    struct Static {
        std::string Name;
        Solid Shape;
        Matrix FromWorld;
        bool IsRound;   // it is a part of round ground
        bool IsUnseen;  // an object other than the land shows it

        float DistanceTo(const Vector3& point) const {
            return Shape.DistanceTo(Vector3::Transform(point, FromWorld));
        }
    };
    std::vector<Static> statics_;
    // Round ground, which consists of several boxes, and half its size.
    struct Round {
        std::string Name;
        Vector3 Centre;
        Vector3 Half;
    };
    std::vector<Round> rounds_;
    std::set<std::string> faults_;
    int count_ = 0;
    Fit worst_;
    std::map<std::string, Fit> known_;  // by look and shape: equal ones fit alike
};

}  // namespace Colliders
