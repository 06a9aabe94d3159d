#pragma once

#include <vector>

#include "app/ui/content/RankedPlayers.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Who has the most points in a cup, with the player's own place below.
class CupPlaces {
public:
    // `own` is a component "own_place".
    void Begin(Kui::Ref<Kui::List> list, Kui::Ref<Kui::Component> own);
    void Fill(std::vector<RankedPlayer> players);
    bool IsEmpty() const noexcept { return places_.Data().empty(); }

private:
    void ShowPlayer(const RankedPlayer& one, Kui::Component& row);

    Rows<RankedPlayer> places_;
    Kui::Ref<Kui::Component> own_;
};

}  // namespace Quen
