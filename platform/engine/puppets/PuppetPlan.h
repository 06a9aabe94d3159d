#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/assets/Asset.h"
#include "platform/engine/assets/Colour.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Fields;

// How something flat lies in what it hangs on: X leads to the right and Y up. Windows show one unit 100
// pixels large.
struct FlatPose {
    Vector2 Place;
    float Angle = 0;  // degrees, against the clock
    Vector2 Scale{1, 1};

    Matrix ToMatrix() const;
    void Describe(Fields& fields);
};

// What a slot of a puppet can show: a part of its picture.
struct Attachment {
    std::string Name;
    Vector4 Part;  // left, bottom, width and height, from 0 to 1; without a width it is nothing
    Vector2 Size{1, 1};

    void Describe(Fields& fields);
};

// What a puppet consists of, and how it can move.
class PuppetPlan final : public Asset {
public:
    struct Joint {
        std::string Name;
        std::string Parent;  // stands before it; empty for the puppet itself
        FlatPose Rest;
        std::int32_t ParentIndex = -1;
        void Describe(Fields& fields);
    };
    // The first one lies behind all others.
    struct Slot {
        std::string Name;
        std::string Joint;
        std::string Shows;  // an attachment; empty for nothing
        FlatPose Pose;      // of the middle of what it shows, below the joint
        std::int32_t JointIndex = 0;
        std::int32_t ShowsIndex = -1;
        void Describe(Fields& fields);
    };

    // Where a joint is at some time, seen from its rest: moved, turned and scaled by so much.
    struct Move {
        float Time = 0;
        FlatPose By;
        void Describe(Fields& fields);
    };
    struct Moves {
        std::string Joint;
        bool IsEven = false;  // it does not slow down at each of them
        std::vector<Move> Keys;
        std::int32_t JointIndex = 0;
        void Describe(Fields& fields);
    };
    // What a slot shows from some time on.
    struct Change {
        float Time = 0;
        std::string Shows;
        std::int32_t ShowsIndex = -1;
        void Describe(Fields& fields);
    };
    struct Changes {
        std::string Slot;
        std::vector<Change> Keys;
        std::int32_t SlotIndex = 0;
        void Describe(Fields& fields);
    };
    struct Animation {
        std::string Name;
        float Length = 1;  // in seconds
        std::vector<PuppetPlan::Moves> Moves;
        std::vector<PuppetPlan::Changes> Changes;
        void Describe(Fields& fields);
    };

    std::vector<Joint> Joints;
    std::vector<Attachment> Attachments;
    std::vector<Slot> Slots;
    std::vector<Animation> Animations;

    // Finds all indices by their names. std::invalid_argument when there is no such name, or a time that does
    // not follow the one before.
    void Link();
    void Describe(Fields& fields) override;
};

}  // namespace Engine
