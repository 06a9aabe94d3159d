#pragma once

#include "gate/server/Lobby.h"
#include "protocol/data/GameEnums.schema.h"

// Which races belong to a grand prix.
namespace Gate::Server {

bool IsGrandPrix(Kavra::Data::Info::GameMode mode);
// The cup that is raced by teams of this kind, or null.
Ref<const Kavra::Data::Table::Data::PrixGame> CupOf(const Lobby& lobby, std::int32_t teamTemplate);
// How a race is paid. Clients call all cups timed ones, but each kind has prizes of its own.
Kavra::Data::Info::GameMode PaidAs(const Lobby& lobby, Kavra::Data::Info::GameMode mode,
                                   std::int32_t teamTemplate);

}  // namespace Gate::Server
