#include "app/screens/shop/gacha/GachaTips.h"

#include "framework/core/util/Format.h"

namespace Quen {

void GachaTips::Open(const EggChances& chances) {
    for (std::size_t colour = 1; colour < chances.size(); ++colour)
        Part("row" + std::to_string(colour) + "/chance")
            ->SetText(Varnis::Format("{0:0.#}%", chances.at(colour)));
    Show();
}

}  // namespace Quen
