#pragma once

#include <cstdint>

#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// Tells how a game is played, as a row of the sheet "Alert" has it.
class CommonGamePlayTips : public FloatingPiece {
public:
    // An unknown row changes nothing.
    void Refresh(std::int32_t alertId);

private:
    // Only now, since other windows take the class for panels without these children.
    void Bind();

    Kui::Ref<Kui::Node> title_;
    Kui::Ref<Kui::Component> infoTxt_;
};

}  // namespace Quen
