/*
 * Measures Debug and DebugFormat on a logger whose level flag is RELEASE, beside a call of an
 * empty function that takes the same string.
 */
#include <benchmark/benchmark.h>

#include "framework/core/log/ConsoleLogger.h"

using namespace Varnis;
using namespace Varnis::Log;

namespace {

// Without noinline and the use of the pointer, the compiler could drop the call and the yardstick
// would time an empty loop.
[[gnu::noinline]] void EmptyFunction(const std::string& text) {
    benchmark::DoNotOptimize(text.data());
}

const std::string& Message() {
    static const std::string message = "Connected to the game server after one more attempt.";
    return message;
}

// The yardstick: a call that does nothing.
void EmptyCall(benchmark::State& state) {
    for (auto _ : state) EmptyFunction(Message());
}
BENCHMARK(EmptyCall);

void LogAtDisabledLevel(benchmark::State& state) {
    ConsoleLogger log("log");
    log.SetLevelFlag(LoggerLevel::RELEASE);
    for (auto _ : state) {
        // Makes the compiler assume that the logger may have changed, so its state is read again
        // in each iteration.
        benchmark::DoNotOptimize(&log);
        benchmark::ClobberMemory();
        log.Debug(Message());
    }
}
BENCHMARK(LogAtDisabledLevel);

void FormatAtDisabledLevel(benchmark::State& state) {
    ConsoleLogger log("log");
    log.SetLevelFlag(LoggerLevel::RELEASE);
    for (auto _ : state) {
        benchmark::DoNotOptimize(&log);
        benchmark::ClobberMemory();
        log.DebugFormat("{0} after {1} ms", Message(), 15);
    }
}
BENCHMARK(FormatAtDisabledLevel);

}  // namespace
