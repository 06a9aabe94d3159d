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

// Compares what a course shows with what stops people there, and notes the faults.
class CourseCheck {
public:
    // `name` stands before each fault.
    CourseCheck(std::string name, const Simulation::Map& map);

    // What never moves. The course is as it begins.
    void CheckLand(const Engine::GameObject& course);
    // All entities, where this frame has them.
    void CheckEntities(const Simulation::Frame& frame, const Fight::EntityViewUpdater& views);

    const std::set<std::string>& Faults() const noexcept { return faults_; }
    int Count() const noexcept { return count_; }
    // The worst numbers of all.
    const Fit& Worst() const noexcept { return worst_; }

private:
    void Note(const std::string& what, const Fit& fit);
    void Fail(const std::string& what, const std::string& reason);
    void CheckEntity(const Simulation::Frame& frame, Lockstep::EntityRef entity,
                     const Lockstep::Collider3D& collider, const Engine::GameObject* object);
    Fit CompareArea(const Simulation::Frame& frame, Lockstep::EntityRef entity,
                    const Lockstep::Shape3D& shape, const std::vector<Triangle>& drawn) const;
    // Whether round ground reaches its rim.
    void CheckRims();
    // Whether somebody can touch a part of it that belongs to nothing solid.
    bool IsInTheWay(const Triangle& triangle) const;
    // The same for all that an object shows.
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
        bool IsUnseen;  // something else shows it

        float DistanceTo(const Vector3& point) const {
            return Shape.DistanceTo(Vector3::Transform(point, FromWorld));
        }
    };
    std::vector<Static> statics_;
    // Ground for which several boxes stand, and half its size.
    struct Round {
        std::string Name;
        Vector3 Centre;
        Vector3 Half;
    };
    std::vector<Round> rounds_;
    std::set<std::string> faults_;
    int count_ = 0;
    Fit worst_;
    std::map<std::string, Fit> known_;  // what looks the same and has the same shape fits alike
};

}  // namespace Colliders
