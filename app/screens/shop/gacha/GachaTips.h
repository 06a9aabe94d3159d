#pragma once

#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/IPage.h"

namespace Quen {

// How likely each colour of eggs is.
class GachaTips : public IPage {
public:
    void Open(const EggChances& chances);
};

}  // namespace Quen
