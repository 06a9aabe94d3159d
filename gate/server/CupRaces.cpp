#include "gate/server/CupRaces.h"

#include "client/data/KindOfCup.h"

namespace Gate::Server {

using Kavra::Data::Info::GameMode;

bool IsGrandPrix(GameMode mode) {
    return mode == GameMode::PrixClassicGame || mode == GameMode::PrixInKindGame ||
           mode == GameMode::PrixTimingGame;
}

Ref<const Kavra::Data::Table::Data::PrixGame> CupOf(const Lobby& lobby, std::int32_t teamTemplate) {
    for (const auto& cup : lobby.Tables().PrixGameTemplates.Values())
        if (cup->Map == teamTemplate) return cup;
    return nullptr;
}

GameMode PaidAs(const Lobby& lobby, GameMode mode, std::int32_t teamTemplate) {
    const auto cup = IsGrandPrix(mode) ? CupOf(lobby, teamTemplate) : nullptr;
    if (cup == nullptr) return mode;
    switch (Kavra::Data::KindOfCup(cup->Id)) {
        case 1:
            return GameMode::PrixClassicGame;
        case 2:
            return GameMode::PrixInKindGame;
        default:
            return GameMode::PrixTimingGame;
    }
}

}  // namespace Gate::Server
