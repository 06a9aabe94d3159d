#pragma once

#include <bit>
#include <pugixml.hpp>

namespace Varnis::XmlUtil {

// Whether a node or an attribute exists. The operators of pugixml tell the same, but each is a call into its
// library, and those calls would take most of the time of reading objects.
template <class Handle>
bool IsThere(const Handle& handle) noexcept {
    return std::bit_cast<const void*>(handle) != nullptr;
}

}  // namespace Varnis::XmlUtil
