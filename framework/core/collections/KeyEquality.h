#pragma once

#include <concepts>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

#include "framework/core/base/Text.h"
#include "framework/core/base/Throw.h"
#include "framework/core/collections/Elements.h"

namespace Varnis {

// Keys that are looked up by any kind of text, without a copy.
template <class K>
concept TextualKey =
    std::same_as<K, Text> || std::same_as<K, std::string> || std::same_as<K, std::string_view>;

// How a key of another kind is passed: a number or a pointer as it is.
template <class K>
using PlainKey =
    std::conditional_t<std::is_trivially_copyable_v<K> && sizeof(K) <= sizeof(void*), const K, const K&>;

// A key as a map compares it.
template <class K>
using KeyView = std::conditional_t<TextualKey<K>, std::string_view, PlainKey<K>>;

// Text given as a key. A null text raises ArgumentNullException.
class TextKey {
public:
    TextKey(std::string_view text) : text_(text) {}
    TextKey(const std::string& text) : text_(text) {}
    TextKey(const Text& text) : text_(text) {
        if (text.IsNull()) Throw<ArgumentNullException>();
    }
    TextKey(const char* text) {
        if (text == nullptr) Throw<ArgumentNullException>();
        text_ = text;
    }

    operator std::string_view() const noexcept { return text_; }

private:
    std::string_view text_;
};

// The parameter type of operations that only look up a key.
template <class K>
using KeyArgument = std::conditional_t<TextualKey<K>, TextKey, PlainKey<K>>;

// Another equality than the key type's own, for example one without regard to case. Equal keys must have
// equal hashes.
template <class K>
class EqualityComparer {
public:
    virtual ~EqualityComparer() = default;
    virtual bool Equals(KeyView<K> a, KeyView<K> b) const = 0;
    virtual std::size_t Hash(KeyView<K> key) const = 0;
};

}  // namespace Varnis
