#pragma once

#include <concepts>
#include <cstdint>
#include <iterator>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/core/collections/Untyped.h"
#include "framework/core/types/Value.h"

// Collections as text, also those in a boxed value. A missing collection gives an empty text, as does a null
// element. Each operation also takes a callable that makes the text of an element, or of a key and its value.
namespace Varnis::CUtils {

namespace Detail {

// A view if the element is a text itself, otherwise a new text.
template <class T>
auto TextOf(const T& element) {
    if constexpr (std::convertible_to<const T&, std::string_view> && !std::is_pointer_v<T>) {
        return std::string_view(element);
    } else {
        return Value(element).ToString();
    }
}

}  // namespace Detail

// "a, b": for each element `prefix`, its text, `split` unless it is the last, and then `suffix`. With "[" and
// "]" that makes "[a, ][b]".
template <class List, class ToText>
requires(!std::convertible_to<ToText, std::string_view>) std::string
    ListToString(const List& list, ToText tostring, std::string_view split = ", ",
                 std::string_view prefix = "", std::string_view suffix = "") {
    std::string text;
    if constexpr (std::same_as<List, Value>) {
        std::vector<Value> elements;
        if (!list.IsNull()) {
            ForEachElement(list, [&](const Value& element) {
                elements.push_back(element);
                return false;
            });
        }
        text = ListToString(elements, tostring, split, prefix, suffix);
    } else if constexpr (requires { list.Get(); }) {
        if (list) text = ListToString(*list, tostring, split, prefix, suffix);
    } else {
        const auto end = std::end(list);
        for (auto element = std::begin(list); element != end;) {
            text.append(prefix).append(tostring(*element));
            if (++element != end) text.append(split);
            text.append(suffix);
        }
    }
    return text;
}

template <class List>
std::string ListToString(const List& list, std::string_view split = ", ", std::string_view prefix = "",
                         std::string_view suffix = "") {
    return ListToString(
        list, [](const auto& element) { return Detail::TextOf(element); }, split, prefix, suffix);
}

template <class Array, class... Arguments>
std::string ArrayToString(const Array& array, const Arguments&... arguments) {
    return ListToString(array, arguments...);
}

// "key=value" lines: for each entry `prefix`, its text and `suffix`, with `line_split` between the entries.
template <class Map, class ToText>
requires(!std::convertible_to<ToText, std::string_view>) std::string
    MapToString(const Map& map, ToText tostring, std::string_view line_split = "\n",
                std::string_view prefix = "", std::string_view suffix = "") {
    std::string text;
    bool isFirst = true;
    const auto append = [&](const auto& key, const auto& value) {
        if (!isFirst) text.append(line_split);
        isFirst = false;
        text.append(prefix).append(tostring(key, value)).append(suffix);
        return false;
    };
    if constexpr (std::same_as<Map, Value>) {
        if (!map.IsNull()) ForEachEntry(map, append);
    } else if constexpr (requires { map.Get(); }) {
        if (map) text = MapToString(*map, tostring, line_split, prefix, suffix);
    } else {
        for (const auto& [key, value] : map) append(key, value);
    }
    return text;
}

template <class Map>
std::string MapToString(const Map& map, std::string_view kv_split = "=", std::string_view line_split = "\n",
                        std::string_view prefix = "", std::string_view suffix = "") {
    return MapToString(
        map,
        [&](const auto& key, const auto& value) {
            return std::string(Detail::TextOf(key)).append(kv_split).append(Detail::TextOf(value));
        },
        line_split, prefix, suffix);
}

// Lets tostring(text, index, isLast) append each of `count` items to `text`, one a line, with `split` at the
// end of every line but the last.
template <class ToText>
void ForEachBuildCommand(std::string& text, std::int32_t count, ToText tostring,
                         std::string_view split = ",") {
    for (std::int32_t index = 0; index < count; ++index) {
        const bool isLast = index == count - 1;
        tostring(text, index, isLast);
        if (!isLast) text.append(split) += '\n';
    }
}

}  // namespace Varnis::CUtils
