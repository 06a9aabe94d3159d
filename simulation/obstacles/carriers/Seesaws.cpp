#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

void SetTargets(ItemSeesaw& seesaw) {
    const FixedVector3 rest = seesaw.startRotation.EulerAngles();
    seesaw.targetRotationRight = FixedQuaternion::Euler(rest + -seesaw.axis * seesaw.limit);
    seesaw.targetRotationLeft = FixedQuaternion::Euler(rest + seesaw.axis * seesaw.limit);
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity) {
    if (!HasPlace(frame, entity)) return;
    seesaw.startRotation = frame.Get<Transform3D>(entity).Rotation;
    SetTargets(seesaw);
    IListExtensions::Renew(frame, seesaw.contactInfos, 8);
    seesaw.awake = true;
}

void ItemRules::Update(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity) {
    if (!seesaw.awake) return;
    Transform3D& transform = frame.Get<Transform3D>(entity);
    const auto contacts = frame.Heap().Resolve(seesaw.contactInfos);
    // All contacts, as seen from the middle of the seesaw. Those on opposite sides cancel out.
    FixedVector3 load;
    for (const SeesawContactInfo& contact : contacts) load += transform.ToLocal(contact.contactPoint);
    if (seesaw.isCenter) {
        seesaw.axis = FixedVector3::Cross(load, transform.Up()).Normalized();
        SetTargets(seesaw);
    }

    const Fixed arm = FixedVector3::Cross(seesaw.axis, load).Y;
    Fixed rate = seesaw.resumeSpeed;
    FixedQuaternion target = seesaw.startRotation;
    if (arm != 0) {
        const Fixed length = Lockstep::FixedMath::Abs(arm);
        rate = seesaw.speed * (load.Y * arm > 0 ? length : -length);
        target = rate > 0 ? seesaw.targetRotationRight : seesaw.targetRotationLeft;
        seesaw.resumeCD = 1;
    } else {
        seesaw.resumeCD -= frame.DeltaTime();
        if (seesaw.resumeCD > 0) return;
    }
    seesaw.lastForce = Lockstep::FixedMath::Lerp(seesaw.lastForce, rate, frame.DeltaTime() * 10);
    const Fixed share = Lockstep::FixedMath::Clamp(Lockstep::FixedMath::Abs(rate) * frame.DeltaTime(), 0, 1);
    transform.Rotation = FixedQuaternion::SlerpUnclamped(transform.Rotation, target, share);
    if (FixedQuaternion::Angle(transform.Rotation, target) < 1) transform.Rotation = target;
    contacts.Clear();
}

void ItemRules::OnCharacterCollision(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef,
                                     const Lockstep::Hit3D& hit) {
    if (seesaw.awake) frame.Heap().Resolve(seesaw.contactInfos).Add({hit.Normal, hit.Point});
}

}  // namespace Simulation
