#include "gate/server/LogFailure.h"

#include "framework/core/log/LoggerFactory.h"

namespace Gate::Server {

void LogFailure(const std::exception_ptr& error) {
    Varnis::Log::LoggerFactory::GetLogger("LobbyServer")->Error("A service failed", error);
}

}  // namespace Gate::Server
