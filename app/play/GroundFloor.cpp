#include "app/play/GroundFloor.h"

#include <chrono>
#include <string>

#include "framework/core/await/Awaiter.h"
#include "framework/core/await/AwaiterExample.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/diag/ObjectPoolsReport.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/util/Clock.h"

namespace Play {

using namespace Varnis;
using namespace Global::Common::CoroutineAwaiter;

namespace {

constexpr int kSeconds = 3;

}  // namespace

void GroundFloor::OnStart() {
    ObjectPools::SetEnableObjectPool(true);
    ObjectPools::SetEnableStatistics(true);
    Say("play_title", kSeconds);
    Say("play_frame", loop_.FrameRate());

    start_ = loop_.RealSeconds();
    firstFrame_ = loop_.FrameNumber();
    failing_ = loop_.On(Engine::Phase::LateUpdate, [this] { FailOnce(); });
    timers_.AddTimePeriodicMS(
        1500, [this](TimeTaskMS& timer) { Say("play_timer", "1.5 s", timer.TickCount() + 1); });
    waits_ = WaitForThings();
    // Tells its times in the log.
    Object().AddComponent<AwaiterExample>();
    producers_.push_back(Produce(1, 700));
    producers_.push_back(Produce(2, 1100));
}

void GroundFloor::OnUpdate() {
    timers_.Update();
    messages_.ProcessMessages([this](const Message& message) {
        const std::int64_t start = CUtils::TickTimeMS();
        Say("play_post", message.thread, message.number, loop_.FrameNumber());
        message.cargo->Dispose();
        delivered_.push_back(message.cargo);
        times_.LogTime("thread " + std::to_string(message.thread), CUtils::TickTimeMS() - start);
    });
    if (loop_.RealSeconds() - start_ < kSeconds) return;
    Say("play_reports");
    PrintReports();
    Say("play_end", loop_.FrameNumber() - firstFrame_, kSeconds);
    end_();
    Object().Destroy();
}

void GroundFloor::OnDestroyed() {
    for (std::thread& producer : producers_) producer.join();
}

void GroundFloor::FailOnce() {
    if (loop_.FrameNumber() - firstFrame_ != 60) return;
    Say("play_failure");
    throw InvalidOperationException(texts_->GetString("play_failure_text"));
}

Task<> GroundFloor::WaitForThings() {
    co_await Awaiter::NextFrame();
    Say("play_wait_frame", loop_.FrameNumber());
    co_await Awaiter::Delay(2.5f);
    Say("play_wait_seconds", 2.5f);
}

std::thread GroundFloor::Produce(int thread, int intervalMS) {
    return std::thread([this, thread, intervalMS] {
        for (int number = 1; number * intervalMS < kSeconds * 1000; ++number) {
            std::this_thread::sleep_for(std::chrono::milliseconds(intervalMS));
            messages_.Enqueue({thread, number, MakeRef<AllocTestObject>("cargo " + std::to_string(thread))});
        }
    });
}

void GroundFloor::PrintReports() {
    IO::StringWriter report;
    report.WriteLine(texts_->GetString("play_allocations"));
    TypeAllocRecorder::PrintMemoryStatus(report, "  ", 20, 60);
    report.WriteLine(texts_->GetString("play_times"));
    times_.PrintStatus(report, Statistics::TimeStatisticsRecoder::SortField::NAME, "  ", 44, 60);
    report.WriteLine(texts_->GetString("play_pools"));
    ObjectPools::PrintStatus(report, "  ", 20, 60);
    Engine::Application::Current().Show(report.ToString());
}

}  // namespace Play
