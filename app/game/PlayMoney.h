#pragma once

#include "platform/publisher/SdkStandIn.h"

namespace Quen {

// Answers the publisher's screens on a machine without a publisher. It agrees to all of them at once, except
// for payments: there the player is asked, and told that no real money is paid.
void AnswerPublisher(Publisher::SdkStandIn& sdk, Publisher::SdkStandIn::Screen screen);

}  // namespace Quen
