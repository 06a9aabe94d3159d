#pragma once

#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/IPage.h"

namespace Quen {

// The chances of all egg colours.
class GachaTips : public IPage {
public:
    void Open(const EggChances& chances);
};

}  // namespace Quen
