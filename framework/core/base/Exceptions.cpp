#include "framework/core/base/Exceptions.h"

#include <algorithm>
#include <atomic>
#include <execinfo.h>

#include "framework/core/base/Symbols.h"

namespace Varnis {

namespace {

constexpr int kMaxStackDepth = 128;
std::atomic<int> stackDepth{32};

// A call stack begins with the constructors of derived exceptions, before the place that raised the error.
bool IsConstructor(std::string_view name) {
    name = name.substr(0, name.find('('));
    const std::size_t split = name.rfind("::");
    if (split == std::string_view::npos) return false;
    const std::string_view outer = name.substr(0, split);
    return outer.ends_with("::" + std::string(name.substr(split + 2)));
}

}  // namespace

Exception::Exception(WithoutStack, std::string message, std::exception_ptr inner)
    : message_(std::make_shared<const std::string>(std::move(message))), inner_(std::move(inner)) {}

Exception::Exception(std::string message, std::exception_ptr inner)
    : Exception(WithoutStack(), std::move(message), std::move(inner)) {
    const int depth = stackDepth.load(std::memory_order_relaxed);
    if (depth == 0) return;
    void* frames[kMaxStackDepth + 1];
    const int count = backtrace(frames, depth + 1);
    // The first frame is this constructor.
    if (count > 1) stack_ = std::make_shared<const std::vector<void*>>(frames + 1, frames + count);
}

std::string Exception::StackTrace() const {
    if (!stack_) return "";
    const auto first = std::ranges::find_if_not(
        *stack_, [](const void* call) { return IsConstructor(PlaceOfCall(call).Function); });
    return TextOfCalls({first, stack_->end()});
}

void Exception::SetStackDepth(int frames) noexcept {
    stackDepth.store(std::clamp(frames, 0, kMaxStackDepth), std::memory_order_relaxed);
}

}  // namespace Varnis
