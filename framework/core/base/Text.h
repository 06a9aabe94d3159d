#pragma once

#include <compare>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

namespace Varnis {

// UTF-8 text that may be null. Null and empty are different values in files and on the wire; read as a
// std::string_view, both are empty. Fields of data classes have this type; elsewhere use std::string.
class Text {
public:
    Text() = default;
    Text(std::nullptr_t) {}
    Text(std::string value) : value_(std::move(value)), null_(false) {}
    Text(std::string_view value) : value_(value), null_(false) {}
    Text(const char* value) : value_(value != nullptr ? value : ""), null_(value == nullptr) {}

    bool IsNull() const noexcept { return null_; }
    bool IsNullOrEmpty() const noexcept { return value_.empty(); }

    // Reuses the memory that this text already has.
    void Assign(std::string_view value) {
        value_ = value;
        null_ = false;
    }

    const std::string& Str() const noexcept { return value_; }
    std::string_view View() const noexcept { return value_; }
    operator std::string_view() const noexcept { return value_; }

    // Null equals only null.
    friend bool operator==(const Text& a, const Text& b) noexcept {
        return a.null_ == b.null_ && a.value_ == b.value_;
    }
    friend bool operator==(const Text& a, std::string_view b) noexcept { return !a.null_ && a.value_ == b; }
    friend bool operator==(const Text& a, const char* b) noexcept {
        return b == nullptr ? a.null_ : a == std::string_view(b);
    }
    friend bool operator==(const Text& a, const std::string& b) noexcept { return a == std::string_view(b); }
    friend bool operator==(const Text& a, std::nullptr_t) noexcept { return a.null_; }

    // By bytes; null comes before every text.
    friend std::strong_ordering operator<=>(const Text& a, const Text& b) noexcept {
        if (a.null_ != b.null_) return b.null_ <=> a.null_;
        return a.value_ <=> b.value_;
    }

private:
    std::string value_;
    bool null_ = true;
};

}  // namespace Varnis

template <>
struct std::hash<Varnis::Text> {
    std::size_t operator()(const Varnis::Text& text) const noexcept {
        return std::hash<std::string_view>()(text.View());
    }
};
