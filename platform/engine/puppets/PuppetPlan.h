#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/assets/Asset.h"
#include "platform/engine/assets/Colour.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Fields;

// The place of something flat, relative to its parent: X leads to the right and Y up. In windows, one unit is
// 100 pixels.
struct FlatPose {
    Vector2 Place;
    float Angle = 0;  // degrees, counterclockwise
    Vector2 Scale{1, 1};

    Matrix ToMatrix() const;
    void Describe(Fields& fields);
};

// Something that a slot of a puppet can show: a part of its picture.
struct Attachment {
    std::string Name;
    Vector4 Part;  // left, bottom, width and height, from 0 to 1; nothing if the width is 0
    Vector2 Size{1, 1};

    void Describe(Fields& fields);
};

// The parts of a puppet, and its animations.
class PuppetPlan final : public Asset {
public:
    struct Joint {
        std::string Name;
        std::string Parent;  // comes earlier in the list; empty for the puppet itself
        FlatPose Rest;
        std::int32_t ParentIndex = -1;
        void Describe(Fields& fields);
    };
    // A place that shows an attachment. The first slot lies behind all others.
    struct Slot {
        std::string Name;
        std::string Joint;
        std::string Shows;  // the name of an attachment; empty for nothing
        FlatPose Pose;      // the middle of the attachment, relative to the joint
        std::int32_t JointIndex = 0;
        std::int32_t ShowsIndex = -1;
        void Describe(Fields& fields);
    };

    // A key: how far a joint is moved, turned and scaled from its rest at some time.
    struct Move {
        float Time = 0;
        FlatPose By;
        void Describe(Fields& fields);
    };
    struct Moves {
        std::string Joint;
        bool IsEven = false;  // moves at an even speed, instead of slowing down at each key
        std::vector<Move> Keys;
        std::int32_t JointIndex = 0;
        void Describe(Fields& fields);
    };
    // A key: what a slot shows from some time on.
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

    // Finds all indices by their names. Throws std::invalid_argument for an unknown name, and for keys that
    // are missing or not sorted by time.
    void Link();
    void Describe(Fields& fields) override;
};

}  // namespace Engine
