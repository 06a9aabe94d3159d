#pragma once

#include "framework/uikit/nodes/Component.h"
#include "protocol/messages/race/Seasons.schema.h"

namespace Quen {

// Shows a race in the parts "mapIconLoader", "modeTxt", "rankTxt" and "recordTxt" of a row.
void ShowRace(const Kavra::Data::Proto::SeasonRaceItem& race, Kui::Component& row);

}  // namespace Quen
