#pragma once

#include "app/core/IArgs.h"

namespace Quen {

struct WelfareWndArgs final : IArgs {
    // The pages of the window: goods, the month card and the piggy bank.
    enum class OpenType { Consume, SubscribeCard, PigBank };

    explicit WelfareWndArgs(OpenType type = OpenType::Consume) : openType(type) {}

    OpenType openType;
};

}  // namespace Quen
