#include "client/core/EventHandle.h"

#include "framework/core/log/LoggerFactory.h"

namespace Kavra::Client::Detail {

void LogListenerFailure(const std::exception_ptr& failure) {
    const auto log = Varnis::Log::LoggerFactory::GetLogger("GateClientManager");
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& error) {
        log->Error(error.what(), error);
    } catch (...) {
        log->Error("A listener threw something that is no exception.");
    }
}

}  // namespace Kavra::Client::Detail
