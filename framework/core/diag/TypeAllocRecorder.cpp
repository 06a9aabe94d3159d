/*
 * Counts existing and used objects per class and turns the counts into text. Each recorder enters
 * itself in one process-wide list when it is constructed; the static methods copy that list and
 * ask the recorders one after another. Reports end in Record, which changes a class's counts and
 * the total under the recorder's own lock, and printing works on copies taken under that lock. The
 * list's lock and a recorder's lock are never held together.
 */
#include "framework/core/diag/TypeAllocRecorder.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <vector>

#include "framework/core/collections/CollectionsUtil.h"
#include "framework/core/collections/Comparers.h"
#include "framework/core/collections/Synchronized.h"
#include "framework/core/diag/Printer.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/types/Convert.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/MeasureText.h"

namespace Varnis {

namespace {

std::atomic<bool> counting{true};

using RecorderList = std::vector<TypeAllocRecorder*>;

// Built at the first call, so a recorder made during static initialisation already finds the list,
// and never destroyed, so the list lasts until the process ends.
Synchronized<RecorderList>& Recorders() {
    static auto& recorders = *new Synchronized<RecorderList>();
    return recorders;
}

// The copy is complete before the lock is released. Callers then walk it without the lock, which
// works because recorders are never deleted.
RecorderList CurrentRecorders() {
    const std::scoped_lock lock(Recorders().Lock());
    return Recorders();
}

// The counts go in the name's place and the class name in the value's, which gives "3 / 5 =
// Tower".
void PrintCounts(IO::TextWriter& output, const TypeAllocRecorder::Tuple& counts, std::string_view name,
                 std::string_view prefix, std::int32_t namePlaceHolder) {
    Printer::PrintLine(output, Format("{0} / {1}", counts.ActiveCount, counts.AllocCount), name, prefix,
                       namePlaceHolder, "");
}

// A field that fails to be read or converted yields its error as text here, so the fields after it
// are still printed.
std::string TextOfProperty(const FieldInfo& property, const Value& owner) {
    const bool isSize = property.Name.find("Memory") != std::string_view::npos ||
                        property.Name.find("WorkingSet") != std::string_view::npos;
    try {
        const Value value = property.Get(owner.Address());
        return isSize ? CUtils::ToBytesSizeString(ConvertTo<std::int64_t>(value)) : value.ToString();
    } catch (const std::exception& error) {
        return "(" + std::string(error.what()) + ")";
    }
}

}  // namespace

TypeAllocRecorder::TypeAllocRecorder(const TypeInfo& baseType) : TypeAllocRecorder(baseType.Name()) {}

TypeAllocRecorder::TypeAllocRecorder(std::string_view name) : name_(name) {
    const std::scoped_lock lock(Recorders().Lock());
    // All fields are ready by the time the body runs, so another thread may use the recorder as
    // soon as it is in the list.
    Recorders().push_back(this);
}

// Relaxed order is enough because the flag guards no other data. A thread may still count a change
// just after another has switched counting off.
bool TypeAllocRecorder::EnableStatistics() noexcept {
    return counting.load(std::memory_order_relaxed);
}
void TypeAllocRecorder::SetEnableStatistics(bool enable) noexcept {
    counting.store(enable, std::memory_order_relaxed);
}

void TypeAllocRecorder::Record(const TypeInfo& type, Tuple change) {
    // Testing the flag here saves making the name while counting is off. The overload tests again,
    // since it is also called directly with names.
    if (EnableStatistics()) Record(Printer::ToVisibleName(type), change);
}

// Class and total change under one lock, so the total stays the sum of the classes. The first
// report creates the entry whatever the change is: if an object was made while counting was off
// and is destroyed once it is on, its class can start at -1 existing.
void TypeAllocRecorder::Record(std::string_view typeName, Tuple change) {
    if (!EnableStatistics()) return;
    const std::scoped_lock lock(lock_);
    if (Tuple* counts = types_.Find(typeName)) {
        *counts += change;
    } else {
        types_.Add(std::string(typeName), change);
    }
    total_ += change;
}

TypeAllocRecorder::Tuple TypeAllocRecorder::Total() const {
    const std::scoped_lock lock(lock_);
    return total_;
}

bool TypeAllocRecorder::IsEmpty() const {
    const Tuple total = Total();
    // Below one rather than equal to zero, since a pause in counting can leave negative counts.
    return total.AllocCount < 1 && total.ActiveCount < 1;
}

void TypeAllocRecorder::PrintStatus(IO::TextWriter& output, std::string_view prefix,
                                    std::int32_t namePlaceHolder) const {
    // Classes and total are taken at the same moment. The lock is released before printing, so
    // slow output does not hold up reporting threads, and output that itself reports to this
    // recorder cannot deadlock.
    std::unique_lock lock(lock_);
    const Tuple total = total_;
    const auto types = CollectionsUtil::ToSorted(types_);
    lock.unlock();

    Printer::PrintTitle(output, name_, "Alloc Infomation", prefix, namePlaceHolder);
    for (const auto& [name, counts] : types) {
        // Skipped classes still count in the total. With Tower at 3 / 5 and another class at 0 /
        // -1, only Tower gets a line, but the total reads 3 / 4.
        if (counts.ActiveCount >= 1 || counts.AllocCount >= 1)
            PrintCounts(output, counts, name, prefix, namePlaceHolder);
    }
    PrintCounts(output, total, "[Total]", prefix, namePlaceHolder);
}

std::string TypeAllocRecorder::ToString() const {
    const auto output = StringBuilderObjectPool::AllocAutoRelease();
    PrintStatus(*output, "  ", 16);
    return output->ToString();
}

void TypeAllocRecorder::GetTotalCount(std::int64_t& active, std::int64_t& total) {
    active = 0;
    total = 0;
    // Recorders are locked one by one, so the sums are not a snapshot of a single moment while
    // other threads report.
    for (const TypeAllocRecorder* recorder : CurrentRecorders()) {
        const Tuple counts = recorder->Total();
        active += counts.ActiveCount;
        total += counts.AllocCount;
    }
}

void TypeAllocRecorder::PrintMemoryStatus(IO::TextWriter& output, std::string_view prefix,
                                          std::int32_t namePlaceHolder, std::int32_t totalPlaceHolder) {
    RecorderList recorders = CurrentRecorders();
    // Sorts the local copy only; recorders with equal names keep the order in which they were
    // made.
    std::stable_sort(recorders.begin(), recorders.end(),
                     [](const auto* a, const auto* b) { return CompareText(a->Name(), b->Name()) < 0; });
    const auto process = Statistics::ProcessInformation::OfThisProcess();
    const auto printSize = [&](std::string_view name, std::int64_t bytes) {
        Printer::PrintLine(output, name, CUtils::ToBytesSizeString(bytes), prefix, namePlaceHolder, "");
    };

    Printer::PrintLineSeparator(output, totalPlaceHolder);
    printSize("WorkingSet", process.WorkingSet);
    printSize("GC.TotalMemory", process.HeapMemory);
    Printer::PrintLineSeparator(output, totalPlaceHolder);
    for (const TypeAllocRecorder* recorder : recorders) {
        if (recorder->IsEmpty()) continue;
        recorder->PrintStatus(output, prefix, namePlaceHolder);
        Printer::PrintLineSeparator(output, totalPlaceHolder);
    }
}

std::string TypeAllocRecorder::GetMemoryStatus(std::string_view prefix, std::int32_t namePlaceHolder,
                                               std::int32_t totalPlaceHolder) {
    IO::StringWriter output;
    PrintMemoryStatus(output, prefix, namePlaceHolder, totalPlaceHolder);
    return output.ToString();
}

void TypeAllocRecorder::PrintProcessStatus(IO::TextWriter& output, const Value& proc, std::string_view prefix,
                                           std::int32_t namePlaceHolder) {
    std::vector<const FieldInfo*> properties = proc.Type().Fields();
    std::stable_sort(properties.begin(), properties.end(), [](const FieldInfo* a, const FieldInfo* b) {
        return PropertyComparer().Compare(a, b) < 0;
    });
    for (const FieldInfo* property : properties) {
        if (property->Has(FieldFlags::Private)) continue;
        Printer::PrintLine(output, property->Name, TextOfProperty(*property, proc), prefix, namePlaceHolder,
                           "");
    }
}

}  // namespace Varnis
