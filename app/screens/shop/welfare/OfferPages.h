#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// The bonus of the first payment, and cheaper packs. No button leads to these pages, and they show only what
// their components contain.
class FirstChargePage final : public IPage {};
class DiscountGiftPage final : public IPage {};

}  // namespace Quen
