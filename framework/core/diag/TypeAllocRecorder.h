#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/stream/TextWriter.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Counts how many objects of one family of classes exist and how many of them are in use, in total and for
// each class. The family keeps one recorder and reports to it, from any thread:
//
//     TypeAllocRecorder& BattleUnit::Alloc() {
//         static auto& recorder = *new TypeAllocRecorder("BattleUnit");
//         return recorder;
//     }
//
// A recorder stays to the end of the process, because objects still report to it while the process exits. It
// can only be made by `new`, and nobody deletes it.
class TypeAllocRecorder {
public:
    using Tuple = TypeAllocRecorder_Tuple;

    // Named after the common base of the family, or freely.
    explicit TypeAllocRecorder(const TypeInfo& baseType);
    explicit TypeAllocRecorder(std::string_view name);
    TypeAllocRecorder(const TypeAllocRecorder&) = delete;
    TypeAllocRecorder& operator=(const TypeAllocRecorder&) = delete;

    // On at the start. While it is off all recorders ignore what they are told, so their counts no longer
    // balance afterwards.
    static bool EnableStatistics() noexcept;
    static void SetEnableStatistics(bool enable) noexcept;

    // Report what happens to an object. It is counted under its own class, not the family's base, or under
    // any name.
    void RecordConstructor(const TypeInfo& type) { Record(type, {1, 1}); }
    void RecordConstructor(std::string_view typeName) { Record(typeName, {1, 1}); }
    void RecordDestructor(const TypeInfo& type) { Record(type, {-1, 0}); }
    void RecordDestructor(std::string_view typeName) { Record(typeName, {-1, 0}); }
    void RecordDispose(const TypeInfo& type) { Record(type, {0, -1}); }
    void RecordDispose(std::string_view typeName) { Record(typeName, {0, -1}); }
    void RecordReuse(const TypeInfo& type) { Record(type, {0, 1}); }
    void RecordReuse(std::string_view typeName) { Record(typeName, {0, 1}); }

    const std::string& Name() const noexcept { return name_; }
    std::int32_t AllocCount() const { return Total().AllocCount; }
    std::int32_t ActiveCount() const { return Total().ActiveCount; }
    // True when no object exists and none is in use.
    bool IsEmpty() const;

    // A title, a line for each class that has something to show, and the total: "3 / 5 = Tower" are 3 in use
    // of 5 that exist.
    void PrintStatus(IO::TextWriter& output, std::string_view prefix, std::int32_t namePlaceHolder) const;
    std::string ToString() const;

    // The sums over all recorders.
    static void GetTotalCount(std::int64_t& active, std::int64_t& total);

    // The memory of the process, then the status of each recorder that is not empty, by name.
    static void PrintMemoryStatus(IO::TextWriter& output, std::string_view prefix,
                                  std::int32_t namePlaceHolder, std::int32_t totalPlaceHolder);
    static std::string GetMemoryStatus(std::string_view prefix, std::int32_t namePlaceHolder,
                                       std::int32_t totalPlaceHolder);

    // A line for each field of `proc`, by name: usually a ProcessInformation, but any described object will
    // do. Fields with "Memory" or "WorkingSet" in their names are sizes. One that cannot be read shows its
    // error in brackets.
    static void PrintProcessStatus(IO::TextWriter& output, const Value& proc, std::string_view prefix,
                                   std::int32_t namePlaceHolder);

private:
    ~TypeAllocRecorder() = default;

    void Record(const TypeInfo& type, Tuple change);
    void Record(std::string_view typeName, Tuple change);
    Tuple Total() const;

    const std::string name_;
    mutable std::mutex lock_;
    Tuple total_;
    HashMap<std::string, Tuple> types_;
};

}  // namespace Varnis
