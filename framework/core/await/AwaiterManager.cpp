#include "framework/core/await/AwaiterManager.h"

#include <atomic>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/MainThread.h"

namespace Global::Common::CoroutineAwaiter {

namespace {

std::atomic<AwaiterManager*> instance{nullptr};

}  // namespace

AwaiterManager::AwaiterManager(Engine::FrameLoop& loop) : engineContext_(loop.MainThread()), routines_(loop) {
    AwaiterManager* none = nullptr;
    if (!instance.compare_exchange_strong(none, this)) {
        throw Varnis::InvalidOperationException("There is an AwaiterManager already.");
    }
    engineContext_->SetErrorHandler(
        [](std::exception_ptr error) { Varnis::ExceptionExt::PrintStackTrace(error); });
    Varnis::MainThread::Set(engineContext_);
}

AwaiterManager::~AwaiterManager() {
    // Those who wait for a frame can never go on.
    routines_.SetActive(false);
    Varnis::MainThread::Set(nullptr);
    instance = nullptr;
}

AwaiterManager& AwaiterManager::Instance() {
    AwaiterManager* const manager = instance;
    if (manager == nullptr) throw Varnis::InvalidOperationException("There is no AwaiterManager.");
    return *manager;
}

}  // namespace Global::Common::CoroutineAwaiter
