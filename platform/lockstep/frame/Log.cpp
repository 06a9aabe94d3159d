#include "platform/lockstep/frame/Log.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

std::string Lockstep::NameOf(const std::type_info& type) {
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
    const std::string_view full = name ? name.get() : type.name();
    return std::string(full.substr(full.rfind(':') + 1));
}
