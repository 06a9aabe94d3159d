#include <chrono>
#include <exception>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "framework/core/await/Awaiter.h"
#include "framework/core/await/AwaiterExample.h"
#include "framework/core/base/ExceptionExt.h"
#include "framework/core/collections/MessageQueue.h"
#include "framework/core/diag/AllocTestObject.h"
#include "framework/core/diag/ObjectPoolsReport.h"
#include "framework/core/diag/TimeStatisticsRecoder.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "framework/core/util/Clock.h"
#include "framework/io/LanguageManager.h"
#include "platform/engine/Application.h"

// What ./play starts until there is a client: the ground floor at work, in the terminal, for a few seconds.

namespace {

using namespace Varnis;
using namespace Global::Common::CoroutineAwaiter;

constexpr int kSeconds = 6;

class Demonstration {
public:
    Demonstration(const LanguageManager& texts) : texts_(texts) {}

    void Run() {
        ObjectPools::SetEnableObjectPool(true);
        ObjectPools::SetEnableStatistics(true);
        Say("play_title", kSeconds);
        Say("play_frame", loop_.FrameRate());

        const auto update = loop_.On(Engine::Phase::Update, [this] { Update(); });
        const auto failing = loop_.On(Engine::Phase::LateUpdate, [this] { FailOnce(); });
        timers_.AddTimePeriodicMS(
            1500, [this](TimeTaskMS& timer) { Say("play_timer", "1.5 s", timer.TickCount() + 1); });
        const Task<> waits = WaitForThings();
        application_.Scenes().Create("example")->AddComponent<AwaiterExample>();

        std::thread producers[] = {Produce(1, 700), Produce(2, 1100)};
        const std::int64_t start = CUtils::TickTimeMS();
        loop_.Run();
        const std::int64_t elapsed = CUtils::TickTimeMS() - start;
        for (std::thread& producer : producers) producer.join();

        Say("play_reports");
        PrintReports();
        Say("play_end", loop_.FrameNumber(), elapsed / 1000);
    }

private:
    struct Message {
        int thread;
        int number;
        Ref<AllocTestObject> cargo;
    };

    template <class... Args>
    void Say(std::string_view key, const Args&... args) {
        log_->Info(texts_.GetFormatString(key, args...));
    }

    void Update() {
        timers_.Update();
        messages_.ProcessMessages([this](const Message& message) {
            const std::int64_t start = CUtils::TickTimeMS();
            Say("play_post", message.thread, message.number, loop_.FrameNumber());
            message.cargo->Dispose();
            delivered_.push_back(message.cargo);
            times_.LogTime("thread " + std::to_string(message.thread), CUtils::TickTimeMS() - start);
        });
        if (loop_.RealSeconds() >= kSeconds) loop_.Stop();
    }

    void FailOnce() {
        if (loop_.FrameNumber() != 60) return;
        Say("play_failure");
        throw InvalidOperationException(texts_.GetString("play_failure_text"));
    }

    Task<> WaitForThings() {
        co_await Awaiter::NextFrame();
        Say("play_wait_frame", loop_.FrameNumber());
        co_await Awaiter::Delay(2.5f);
        Say("play_wait_seconds", 2.5f);
    }

    std::thread Produce(int thread, int intervalMS) {
        return std::thread([this, thread, intervalMS] {
            for (int number = 1; number * intervalMS < kSeconds * 1000; ++number) {
                std::this_thread::sleep_for(std::chrono::milliseconds(intervalMS));
                messages_.Enqueue(
                    {thread, number, MakeRef<AllocTestObject>("cargo " + std::to_string(thread))});
            }
        });
    }

    void PrintReports() {
        IO::StringWriter report;
        report.WriteLine(texts_.GetString("play_allocations"));
        TypeAllocRecorder::PrintMemoryStatus(report, "  ", 20, 60);
        report.WriteLine(texts_.GetString("play_times"));
        times_.PrintStatus(report, Statistics::TimeStatisticsRecoder::SortField::NAME, "  ", 44, 60);
        report.WriteLine(texts_.GetString("play_pools"));
        ObjectPools::PrintStatus(report, "  ", 20, 60);
        log_->PrintText(report.ToString(), Log::LoggerLevel::INFO);
    }

    const LanguageManager& texts_;
    const Ref<Log::Logger> log_ = Log::LoggerFactory::GetLogger("play");
    Engine::Application application_{{.packagedData = "data"}};
    Engine::FrameLoop& loop_ = application_.Loop();
    CollectionPool pool_;
    SystemTimeTaskQueue timers_{pool_};
    MessageQueue<Message> messages_;
    std::vector<Ref<AllocTestObject>> delivered_;  // kept, so that the report has something to count
    Statistics::TimeStatisticsRecoder& times_ = *new Statistics::TimeStatisticsRecoder("play");
};

}  // namespace

int main(int count, char** arguments) {
    try {
        const std::string language = count > 1 ? arguments[1] : "en";
        const auto languages = LanguageManager::LoadLanguages("data/languages", "lang.properties");
        const Ref<LanguageManager> texts = languages.Get(language);
        if (!texts) {
            Log::LoggerFactory::GetLogger("play")->Error("There are no texts for the language " + language);
            return 1;
        }
        Demonstration(*texts).Run();
        return 0;
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
        return 1;
    }
}
