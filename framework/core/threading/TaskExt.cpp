#include "framework/core/threading/TaskExt.h"

#include "framework/core/log/LazyLogger.h"

namespace Varnis::TaskExt::Detail {

void LogFailure(const std::exception_ptr& failure) {
    static auto& log = *new Log::LazyLogger("Task");
    log.Error(failure);
}

}  // namespace Varnis::TaskExt::Detail
