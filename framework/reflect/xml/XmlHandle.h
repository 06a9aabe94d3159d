#pragma once

#include <bit>
#include <pugixml.hpp>

namespace Varnis::XmlUtil {

// Whether a node or an attribute is there. The operators of pugixml say the same, but are calls into its
// library, and reading objects would mostly consist of them.
template <class Handle>
bool IsThere(const Handle& handle) noexcept {
    return std::bit_cast<const void*>(handle) != nullptr;
}

}  // namespace Varnis::XmlUtil
