#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// What comes with the first top-up, and packs for less. Nothing leads there, and they show what their
// components say.
class FirstChargePage final : public IPage {};
class DiscountGiftPage final : public IPage {};

}  // namespace Quen
