/*
 * Turns an object into a tree of TextNode and leaves out what a new object would have anyway.
 * Write walks the fields, and the WriteField overloads choose the form: text for a single value,
 * one line or a node for each item for a list, nested parts for a record or union. Nested records
 * come back to Write through PartsOf, so the recursion ends at single values and lists of them.
 */
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextNode.h"
#include "platform/lockstep/numbers/FixedCurve.h"
#include "simulation/model/records/Fields.h"
#include "simulation/model/records/LayerTypes.h"
#include "simulation/model/text/ValueText.h"

namespace Simulation {

using Varnis::TextNode;

// Writes objects for FieldReader: the fields in their order, without those that a new object has as well.
class FieldWriter {
public:
    explicit FieldWriter(const TextNames& names) : names_(names) {}

    // Goes through the fields twice: first those of a new T, to collect the addresses of the
    // defaults, then those of the object, stepping through these addresses by position.
    // VisitFields must therefore give the same fields in the same order for both. With defaults 5
    // and 0 and an object that holds 5 and 7, only the second field gets a node.
    template <class T>
    std::vector<TextNode> Write(const T& object) const {
        // Static, so that it is built once for each T and the collected addresses stay valid.
        static const T fresh{};
        std::vector<const void*> defaults;
        VisitFields(fresh, [&](std::string_view, const auto& field) { defaults.push_back(&field); });
        std::vector<TextNode> nodes;
        auto same = defaults.begin();
        VisitFields(object, [&](std::string_view name, const auto& field) {
            TextNode node{std::string(name), {}, 0, {}};
            if (WriteField(field, *static_cast<decltype(&field)>(*same++), node))
                nodes.push_back(std::move(node));
        });
        return nodes;
    }

private:
    // Gives false for a field that needs no line.
    template <class T>
    bool WriteField(const T& value, const T& same, TextNode& node) const {
        // Compares the texts, so T needs no operator==, and values with the same text count as
        // equal.
        if constexpr (IsValue<T>) {
            node.Value = TextOf(names_, value);
            return node.Value != TextOf(names_, same);
        } else {
            node.Parts = PartsOf(value);
            return !node.Parts.empty();
        }
    }
    template <IsShortValue T>
    bool WriteField(const std::vector<T>& list, const std::vector<T>&, TextNode& node) const {
        for (const T& value : list) node.Value += (node.Value.empty() ? "" : ", ") + TextOf(names_, value);
        return !list.empty();
    }
    template <class T>
    bool WriteField(const std::vector<T>& list, const std::vector<T>&, TextNode& node) const {
        for (const T& value : list) {
            TextNode& item = node.Parts.emplace_back();
            if constexpr (IsValue<T>)
                item.Value = TextOf(names_, value);
            else
                item.Parts = PartsOf(value);
            if (item.Value.empty() && item.Parts.empty()) item.Parts = FirstField(value);
        }
        return !list.empty();
    }
    // A curve is written as the list of its keys. The empty braces fill the place of the default,
    // which the list overloads do not read.
    bool WriteField(const Lockstep::FixedCurve& curve, const Lockstep::FixedCurve&, TextNode& node) const {
        return WriteField(curve.Keys(), {}, node);
    }

    // An item cannot be empty. When all its fields have their default value, the first of them is written.
    template <class T>
    std::vector<TextNode> FirstField(const T& value) const {
        std::vector<TextNode> nodes;
        if constexpr (!IsUnion<T> && !IsValue<T>)
            VisitFields(value, [&](std::string_view name, const auto& field) {
                // Lists and nested records are passed over, as TextOf takes single values only.
                if constexpr (IsValue<std::remove_cvref_t<decltype(field)>>)
                    if (nodes.empty()) nodes.push_back({std::string(name), TextOf(names_, field), 0, {}});
            });
        return nodes;
    }

    template <class T>
    std::vector<TextNode> PartsOf(const T& value) const {
        std::vector<TextNode> member;
        // Keeps the node of a member even when it has no parts, because the name alone tells which
        // member is in use.
        const auto write = [&](std::string_view name, const auto& field) {
            member.push_back({std::string(name), {}, 0, PartsOf(field)});
        };
        if constexpr (requires { value._field_used_; }) {
            VisitFields(value, [&](std::string_view name, const auto& field) {
                if (MemberTag(name) == value._field_used_) write(name, field);
            });
            // An empty tag means that no member was chosen and gives no parts. A tag that matches
            // no member is an error.
            if (member.empty() && !value._field_used_.empty())
                throw Varnis::ArgumentException("no member is called " + value._field_used_);
        } else if constexpr (requires { value.Field(); })
            VisitFields(value, write);
        else
            return Write(value);
        return member;
    }

    const TextNames& names_;
};

}  // namespace Simulation
