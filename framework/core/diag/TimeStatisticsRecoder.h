#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ConcurrentHashMap.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/stream/TextWriter.h"

namespace Varnis::Statistics {

// Collects how long something took, under a text that says what it was, and prints the number of samples and
// their shortest, longest and average time for each text. All times are in milliseconds.
//
// Any thread may log. A recorder stays to the end of the process: keep a reference to one made by `new`.
class TimeStatisticsRecoder {
public:
    // The order of report lines; fields whose names begin with r sort downwards.
    using SortField = TimeStatisticsRecoder_SortField;

    // The samples of one text.
    class MessageInfo {
    public:
        struct Times {
            std::int32_t Count = 0;
            std::int32_t Avg = 0;  // without its fraction
            std::int32_t Max = 0;
            std::int32_t Min = 0;
            std::int64_t Total = 0;

            // "COUNT=3        MIN=2      MAX=8      AVG=5     "
            std::string ToString() const;
        };

        explicit MessageInfo(std::string id) : id_(std::move(id)) {}

        const std::string& ID() const noexcept { return id_; }
        void LogTime(std::int64_t used);

        // All figures of one moment. The functions below return single ones.
        Times Current() const;
        std::int32_t Count() const { return Current().Count; }
        std::int32_t MinUseTime() const { return Current().Min; }
        std::int32_t MaxUseTime() const { return Current().Max; }
        std::int32_t AvgUseTime() const { return Current().Avg; }
        std::string GetStatus() const { return Current().ToString(); }

    private:
        const std::string id_;
        mutable std::mutex lock_;
        Times times_;
    };

    explicit TimeStatisticsRecoder(std::string name);
    TimeStatisticsRecoder(const TimeStatisticsRecoder&) = delete;
    TimeStatisticsRecoder& operator=(const TimeStatisticsRecoder&) = delete;

    const std::string& Name() const noexcept { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }

    // On at the start. While it is off, samples are ignored and PrintAllStatus passes this recorder over.
    bool Enable() const noexcept { return enable_.load(std::memory_order_relaxed); }
    void SetEnable(bool enable) noexcept { enable_.store(enable, std::memory_order_relaxed); }

    void LogTime(TextKey msgType, std::int64_t useTime);

    // A title with the number of texts, and a line for each of them, between separators.
    void PrintStatus(IO::TextWriter& output, SortField sort, std::string_view prefix,
                     std::int32_t namePlaceHolder, std::int32_t totalPlaceHolder) const;
    // Every recorder that is on, in the order in which they were made.
    static void PrintAllStatus(IO::TextWriter& output, SortField sort, std::string_view prefix,
                               std::int32_t namePlaceHolder, std::int32_t totalPlaceHolder);

private:
    ~TimeStatisticsRecoder() = default;

    std::string name_;
    std::atomic<bool> enable_{true};
    ConcurrentHashMap<std::string, Ref<MessageInfo>> statistics_;
};

}  // namespace Varnis::Statistics
