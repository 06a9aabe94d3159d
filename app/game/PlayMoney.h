#pragma once

#include "platform/publisher/SdkStandIn.h"

namespace Quen {

// Whoever plays on a machine without a publisher. He agrees to all of its screens at once, but for payments:
// there he is asked, and told that nobody really pays.
void AnswerPublisher(Publisher::SdkStandIn& sdk, Publisher::SdkStandIn::Screen screen);

}  // namespace Quen
