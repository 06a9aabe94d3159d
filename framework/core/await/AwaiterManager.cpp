#include "framework/core/await/AwaiterManager.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/MainThread.h"

namespace Global::Common::CoroutineAwaiter {

void AwaiterManager::Init() {
    engineContext_ = Object().Home().Loop().MainThread();
    if (!engineContext_->IsCurrent()) {
        throw Varnis::InvalidOperationException("The main thread has to make the AwaiterManager.");
    }
    // Logs as the application itself does, but with the call stacks.
    engineContext_->SetErrorHandler([](std::exception_ptr error) {
        const std::exception& exception = Varnis::ExceptionExt::ErrorOf(error);
        Engine::Application::Current().Log().Error(Varnis::ExceptionExt::ToFullMessage(exception));
    });
    Varnis::MainThread::Set(engineContext_);
}

void AwaiterManager::OnDestroyed() {
    Varnis::MainThread::Set(nullptr);
}

}  // namespace Global::Common::CoroutineAwaiter
