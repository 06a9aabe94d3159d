#include "framework/core/diag/TimeStatisticsRecoder.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "framework/core/collections/Ordering.h"
#include "framework/core/collections/Synchronized.h"
#include "framework/core/diag/Printer.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"

namespace Varnis::Statistics {

namespace {

using RecorderList = std::vector<TimeStatisticsRecoder*>;

Synchronized<RecorderList>& Recorders() {
    static auto& recorders = *new Synchronized<RecorderList>();
    return recorders;
}

struct Line {
    std::string id;
    TimeStatisticsRecoder::MessageInfo::Times times;
};

int Compare(const Line& a, const Line& b, TimeStatisticsRecoder::SortField field) {
    using enum TimeStatisticsRecoder::SortField;
    const DefaultOrder order;
    switch (field) {
        case NAME:
            return order(a.id, b.id);
        case COUNT:
            return order(a.times.Count, b.times.Count);
        case MIN:
            return order(a.times.Min, b.times.Min);
        case MAX:
            return order(a.times.Max, b.times.Max);
        case AVG:
            return order(a.times.Avg, b.times.Avg);
        case rNAME:
            return Compare(b, a, NAME);
        case rCOUNT:
            return Compare(b, a, COUNT);
        case rMIN:
            return Compare(b, a, MIN);
        case rMAX:
            return Compare(b, a, MAX);
        case rAVG:
            return Compare(b, a, AVG);
    }
    return 0;
}

}  // namespace

std::string TimeStatisticsRecoder::MessageInfo::Times::ToString() const {
    return Format("COUNT={0,-8} MIN={1,-6} MAX={2,-6} AVG={3,-6}", Count, Min, Max, Avg);
}

void TimeStatisticsRecoder::MessageInfo::LogTime(std::int64_t used) {
    const std::scoped_lock lock(lock_);
    const bool isFirst = times_.Count == 0;
    ++times_.Count;
    times_.Total += used;
    times_.Max = static_cast<std::int32_t>(std::max<std::int64_t>(used, times_.Max));
    times_.Min = static_cast<std::int32_t>(isFirst ? used : std::min<std::int64_t>(used, times_.Min));
    times_.Avg = static_cast<std::int32_t>(times_.Total / times_.Count);
}

TimeStatisticsRecoder::MessageInfo::Times TimeStatisticsRecoder::MessageInfo::Current() const {
    const std::scoped_lock lock(lock_);
    return times_;
}

TimeStatisticsRecoder::TimeStatisticsRecoder(std::string name) : name_(std::move(name)) {
    const std::scoped_lock lock(Recorders().Lock());
    Recorders().push_back(this);
}

void TimeStatisticsRecoder::LogTime(TextKey msgType, std::int64_t useTime) {
    if (!Enable()) return;
    statistics_.GetOrAdd(msgType, [](const std::string& id) { return MakeRef<MessageInfo>(id); })
        ->LogTime(useTime);
}

void TimeStatisticsRecoder::PrintStatus(IO::TextWriter& output, SortField sort, std::string_view prefix,
                                        std::int32_t namePlaceHolder, std::int32_t totalPlaceHolder) const {
    // Copies, since other threads may log while this sorts.
    std::vector<Line> lines;
    for (const auto& [id, info] : statistics_.ToArray()) lines.push_back({id, info->Current()});
    std::stable_sort(lines.begin(), lines.end(),
                     [sort](const Line& a, const Line& b) { return Compare(a, b, sort) < 0; });

    Printer::PrintLineSeparator(output, totalPlaceHolder);
    Printer::PrintTitle(output, name_, "Total=" + ToText(lines.size()), prefix, namePlaceHolder);
    Printer::PrintLineSeparator(output, totalPlaceHolder);
    for (const Line& line : lines)
        Printer::PrintLine(output, line.times.ToString(), line.id, prefix, namePlaceHolder, "");
    Printer::PrintLineSeparator(output, totalPlaceHolder);
}

void TimeStatisticsRecoder::PrintAllStatus(IO::TextWriter& output, SortField sort, std::string_view prefix,
                                           std::int32_t namePlaceHolder, std::int32_t totalPlaceHolder) {
    std::unique_lock lock(Recorders().Lock());
    const RecorderList recorders = Recorders();
    lock.unlock();
    for (const TimeStatisticsRecoder* recorder : recorders) {
        if (recorder->Enable())
            recorder->PrintStatus(output, sort, prefix, namePlaceHolder, totalPlaceHolder);
    }
}

}  // namespace Varnis::Statistics
