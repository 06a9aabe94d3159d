/*
 * Compares position updates field by field, and derives the presence flags of a skill request from
 * its fields.
 */
#include "zone/messages/UnitActions.schema.h"

namespace Orbel::Data::Message {

bool UnitUpdatePosAction::DataEquals(const Ref<const UnitUpdatePosAction>& o) const {
    return o != nullptr && pos == o->pos && d == o->d && st == o->st && subst == o->subst;
}

// Call this after the last change to these fields, because the flags do not follow them. An ID of
// 0 counts as absent.
void UnitLaunchSkillRequest::MarkPresent() {
    mask.Set(1, TargetObjID != 0);
    mask.Set(2, SpellTargetPos.has_value());
    mask.Set(3, SummonID != 0);
    mask.Set(4, !LaunchArgs.IsNull());
}

}  // namespace Orbel::Data::Message
