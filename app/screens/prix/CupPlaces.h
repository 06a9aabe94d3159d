#pragma once

#include <vector>

#include "app/ui/content/RankedPlayers.h"
#include "app/ui/content/Rows.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The players with the most points in a cup. Empty when the server gives no ranking.
Varnis::Task<std::vector<RankedPlayer>> BestInCup(const Kavra::Data::Rows::PrixGame& cup);

// The ranking of a cup, and the player's own place below it.
class CupPlaces {
public:
    // `own` must be a component "own_place".
    void Begin(Kui::Ref<Kui::List> list, Kui::Ref<Kui::Component> own);
    void Fill(std::vector<RankedPlayer> players);
    bool IsEmpty() const noexcept { return places_.Data().empty(); }

private:
    Rows<RankedPlayer> places_;
    Kui::Ref<Kui::Component> own_;
};

}  // namespace Quen
