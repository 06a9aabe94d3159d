#pragma once

// What an Evening consists of. Precompiled for tests; Evening.h cannot be, since it names windows.

#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "app/game/Game.h"
#include "app/ui/UIManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "framework/uikit/player/Player.h"
#include "gate/households/Household.h"
#include "platform/publisher/SdkStandIn.h"
#include "tests/app/game/GuidedFinger.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/StepUntil.h"
#include "tests/framework/uikit/NamesCheck.h"
