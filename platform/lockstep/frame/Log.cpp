/*
 * Turns a caught exception into a log line and a type into its short name.
 */
#include "platform/lockstep/frame/Log.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

void Lockstep::LogListenerErrors::operator()(const std::exception_ptr& error) const {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        Log(LogLevel::Error, std::string("a listener failed: ") + exception.what());
    } catch (...) {
        Log(LogLevel::Error, "a listener failed");
    }
}

std::string Lockstep::NameOf(const std::type_info& type) {
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
    // Falls back to the raw name when demangling fails.
    const std::string_view full = name ? name.get() : type.name();
    // Without a colon, rfind gives npos, and npos + 1 wraps to 0: the whole name.
    return std::string(full.substr(full.rfind(':') + 1));
}
