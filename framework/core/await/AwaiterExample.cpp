#include "framework/core/await/AwaiterExample.h"

#include "framework/core/await/Awaiter.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/Format.h"
#include "platform/engine/Application.h"
#include "platform/engine/WebRequest.h"

namespace Global::Common::CoroutineAwaiter {

namespace {

Engine::StepRoutine OneFrame() {
    co_yield nullptr;
}

}  // namespace

Varnis::Task<> AwaiterExample::Run() {
    const Engine::Application& application = Engine::Application::Current();
    const auto log = Varnis::Log::LoggerFactory::GetLogger("AwaiterExample");
    const auto request =
        co_await Engine::WebRequest::Get(application.PackagedDataPath() + "/configuration.json");
    log->Log("------------- load config -------------\n" + request->Text());

    std::int64_t start = Varnis::CUtils::TickTimeMS();
    const auto logTime = [&](std::string_view format) {
        const std::int64_t now = Varnis::CUtils::TickTimeMS();
        log->Log(Varnis::Format(format, now - start,
                                static_cast<float>(application.Loop().FrameSeconds() * 1000)));
        start = now;
    };
    co_await Awaiter::Delay(1);
    logTime("Awaiter.Delay :: {0}");
    co_await Awaiter::RealtimeDelay(1);
    logTime("Awaiter.RealtimeDelay :: {0}");
    co_await Awaiter::NextFrame();
    logTime("Awaiter.NextFrame :: {0} :: {1}");
    co_await Awaiter::EndOfFrame();
    logTime("Awaiter.EndOfFrame :: {0} :: {1}");
    co_await Awaiter::FixedUpdate();
    logTime("Awaiter.FixedUpdate :: {0} :: {1}");

    int questions = 0;
    const auto isFirst = [&] {
        log->Log(Varnis::Format("question {0}", ++questions));
        return questions % 2 == 1;
    };
    co_await Awaiter::While(isFirst);
    logTime(" Awaiter.While :: {0} :: {1}");
    co_await Awaiter::Until(isFirst);
    logTime(" Awaiter.Until :: {0} :: {1}");
    co_await OneFrame();
    logTime(" Awaiter.IEnumerator :: {0} :: {1}");
}

}  // namespace Global::Common::CoroutineAwaiter
