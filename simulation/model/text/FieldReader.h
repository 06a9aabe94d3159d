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

// Runs `read` for the field of that name. Gives false when there is none.
template <class T, class TRead>
bool ReadFieldOf(T& object, std::string_view name, const TRead& read) {
    bool isKnown = false;
    VisitFields(object, [&](std::string_view known, auto& field) {
        if (isKnown || known != name) return;
        isKnown = true;
        read(field);
    });
    return isKnown;
}

// Fills objects from nodes. A field that no node names keeps what it has. Whatever is wrong raises
// FormatException with file, line, and the names that lead to the place.
class FieldReader {
public:
    FieldReader(std::string file, const TextNames& names) : file_(std::move(file)), names_(names) {}

    // Runs `read` for a part of `node`, or for the whole of it; its name leads to what is wrong there.
    template <class TRead>
    void Within(const TextNode& node, const std::string& name, const TRead& read) {
        places_.push_back(name);
        try {
            read();
        } catch (const Varnis::FormatException& error) {
            if (hasFailed_) throw;
            Fail(node, error.Message());
        }
        places_.pop_back();
    }

    template <class T>
    void ReadFields(const std::vector<TextNode>& nodes, T& object) {
        for (const TextNode& node : nodes)
            Within(node, node.Name, [&] {
                CheckName(nodes, node);
                if (!ReadFieldOf(object, node.Name, [&](auto& field) { Read(node, field); }))
                    throw Varnis::FormatException("there is no such field");
            });
    }

    // Each name may come once, and only items have none.
    static void CheckName(const std::vector<TextNode>& nodes, const TextNode& node);
    // A node has either a value or parts.
    static void CheckValue(const TextNode& node);
    static void CheckParts(const TextNode& node);

private:
    [[noreturn]] void Fail(const TextNode& node, const std::string& what);

    template <class T>
    void Read(const TextNode& node, T& value) {
        if constexpr (IsValue<T>) {
            CheckValue(node);
            ReadValue(node.Value, names_, value);
        } else {
            CheckParts(node);
            if constexpr (IsUnion<T>)
                ReadMember(node.Parts, value);
            else
                ReadFields(node.Parts, value);
        }
    }
    template <IsShortValue T>
    void Read(const TextNode& node, std::vector<T>& list) {
        CheckValue(node);
        for (const std::string_view text : SplitList(node.Value)) {
            T value{};
            ReadValue(text, names_, value);
            list.push_back(std::move(value));
        }
    }
    template <class T>
    void Read(const TextNode& node, std::vector<T>& list) {
        CheckParts(node);
        for (const TextNode& item : node.Parts)
            Within(item, "[" + std::to_string(list.size()) + "]", [&] {
                if (!item.IsItem()) throw Varnis::FormatException("items begin with \"- \"");
                Read(item, list.emplace_back());
            });
    }
    void Read(const TextNode& node, Lockstep::FixedCurve& curve) {
        std::vector<Lockstep::FixedCurve::Key> keys;
        Read(node, keys);
        curve = Lockstep::FixedCurve(std::move(keys));
    }

    // A union has one part, which names the selected member, or none.
    template <class T>
    void ReadMember(const std::vector<TextNode>& nodes, T& value) {
        if (nodes.empty()) return;
        if (nodes.size() > 1) throw Varnis::FormatException("there is room for one of these alone");
        const TextNode& node = nodes[0];
        Within(node, node.Name, [&] {
            const auto read = [&](auto& member) { Read(node, member); };
            bool isKnown = false;
            if constexpr (requires { value._field_used_; }) {
                value._field_used_ = MemberTag(node.Name);
                isKnown = ReadFieldOf(value, node.Name, read);
            } else {
                for (int member = 1; !isKnown && value.Select(member); ++member)
                    isKnown = ReadFieldOf(value, node.Name, read);
            }
            if (!isKnown) throw Varnis::FormatException("there is no such member");
        });
    }

    std::string file_;
    const TextNames& names_;
    std::vector<std::string> places_;
    bool hasFailed_ = false;
};

}  // namespace Simulation
