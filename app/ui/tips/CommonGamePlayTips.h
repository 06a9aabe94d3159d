#pragma once

#include <cstdint>

#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// Explains how a game is played, with a text from the design table "Alert".
class CommonGamePlayTips : public FloatingPiece {
public:
    // `alertId` is a row of the table. An unknown one changes nothing.
    void Refresh(std::int32_t alertId);

private:
    // Called at the first Refresh, not in Constructed: other windows use this class for panels without these
    // children.
    void Bind();

    Kui::Ref<Kui::Node> title_;
    Kui::Ref<Kui::Component> infoTxt_;
};

}  // namespace Quen
