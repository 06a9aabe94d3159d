#include "framework/core/base/Exceptions.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

namespace Varnis {

namespace {

constexpr int kMaxStackDepth = 128;
std::atomic<int> stackDepth{32};

std::string DescribeFrame(void* address) {
    Dl_info info{};
    if (dladdr(address, &info) == 0 || info.dli_sname == nullptr) return "?";
    int status = 0;
    char* readable = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : info.dli_sname;
    std::free(readable);
    return name;
}

// The constructors of the derived exceptions stand before the place that raised the error.
bool IsConstructor(std::string_view name) {
    name = name.substr(0, name.find('('));
    const std::size_t split = name.rfind("::");
    if (split == std::string_view::npos) return false;
    const std::string_view outer = name.substr(0, split);
    return outer.ends_with("::" + std::string(name.substr(split + 2)));
}

}  // namespace

Exception::Exception(std::string message, std::exception_ptr inner)
    : message_(std::make_shared<const std::string>(std::move(message))), inner_(std::move(inner)) {
    const int depth = stackDepth.load(std::memory_order_relaxed);
    if (depth == 0) return;
    void* frames[kMaxStackDepth + 1];
    const int count = backtrace(frames, depth + 1);
    // The first frame is this constructor.
    if (count > 1) stack_ = std::make_shared<const std::vector<void*>>(frames + 1, frames + count);
}

std::string Exception::StackTrace() const {
    std::string text;
    if (!stack_) return text;
    bool constructing = true;
    for (void* address : *stack_) {
        const std::string name = DescribeFrame(address);
        constructing = constructing && IsConstructor(name);
        if (constructing) continue;
        if (!text.empty()) text += '\n';
        text += "   at " + name;
    }
    return text;
}

void Exception::SetStackDepth(int frames) noexcept {
    stackDepth.store(std::clamp(frames, 0, kMaxStackDepth), std::memory_order_relaxed);
}

}  // namespace Varnis
