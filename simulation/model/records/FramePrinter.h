#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "framework/core/types/TypeInfo.h"
#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/behaviour/Blackboard.h"
#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/numbers/Bool32.h"
#include "platform/lockstep/numbers/Fixed.h"
#include "simulation/model/records/Fields.h"

namespace Simulation {

// Writes what lies in a frame as text, a value a line and nested ones indented, so that two frames can be
// compared line by line.
class FramePrinter {
public:
    // Without a heap, lists and dictionaries show their handles alone.
    explicit FramePrinter(const Lockstep::FrameHeap* heap = nullptr) noexcept : heap_(heap) {}

    const std::string& Text() const noexcept { return text_; }

    void ScopeBegin(std::string_view name);
    void ScopeEnd() noexcept { --depth_; }
    void PrintLine(std::string_view name, std::string_view value);

    void Print(std::string_view name, bool value) { PrintLine(name, value ? "true" : "false"); }
    void Print(std::string_view name, Lockstep::Bool32 value) { Print(name, value.Value != 0); }
    void Print(std::string_view name, Lockstep::Fixed value);
    void Print(std::string_view name, Lockstep::EntityRef value);
    void Print(std::string_view name, Lockstep::AssetGuid value) { PrintLine(name, value.ToString()); }
    template <class T>
    void Print(std::string_view name, Lockstep::AssetRef<T> value) {
        Print(name, value.Id);
    }
    void Print(std::string_view name, const Lockstep::BlackboardKey& value) {
        PrintLine(name, value.ToString());
    }
    void Print(std::string_view name, const std::string& value) { PrintLine(name, value); }
    template <std::integral T>
    void Print(std::string_view name, T value) {
        PrintLine(name, std::to_string(value));
    }
    template <class T>
    requires std::is_enum_v<T>
    void Print(std::string_view name, T value) {
        const auto number = static_cast<std::int64_t>(value);
        if constexpr (requires { sizeof(Varnis::TypeEntry<T>); })
            PrintEnum(name, number, Varnis::TypeOf<T>());
        else
            Print(name, number);
    }
    template <class T>
    void Print(std::string_view name, Lockstep::ListHandle<T> handle) {
        if (!heap_ || !heap_->TryResolve(handle)) return PrintHandle(name, handle.Value);
        const auto list = heap_->Resolve(handle);
        ScopeBegin(name);
        for (int i = 0; i < list.Count() && !IsFull(); ++i) Print(std::to_string(i), list[i]);
        ScopeEnd();
    }
    template <class TKey, class TValue>
    void Print(std::string_view name, Lockstep::DictionaryHandle<TKey, TValue> handle) {
        if (!heap_ || !heap_->TryResolve(handle)) return PrintHandle(name, handle.Value);
        ScopeBegin(name);
        for (const auto [key, value] : heap_->Resolve(handle)) {
            if (IsFull()) break;
            Print("key", key);
            Print("value", value);
        }
        ScopeEnd();
    }
    template <class T>
    requires(HasFields<T> || requires(const T& value, FramePrinter& printer) {
        T::Print(&value, printer);
    }) void Print(std::string_view name, const T& value) {
        ScopeBegin(name);
        if constexpr (requires { T::Print(&value, *this); })
            T::Print(&value, *this);
        else
            VisitFields(value, [&](const char* field, const auto& part) { Print(field, part); });
        ScopeEnd();
    }

private:
    // Cuts lists off when the text has 16 MB: a frame of another client may hold one long list any number of
    // times.
    bool IsFull() const noexcept { return text_.size() > std::size_t{1} << 24; }
    void PrintEnum(std::string_view name, std::int64_t value, const Varnis::TypeInfo& type);
    void PrintHandle(std::string_view name, std::uint32_t handle);

    const Lockstep::FrameHeap* heap_;
    std::string text_;
    int depth_ = 0;
};

// The places of the first line that differs in two texts, from the outermost scope inwards, with both lines;
// empty when the texts are equal.
std::string FirstDifference(std::string_view one, std::string_view other);

}  // namespace Simulation
