#pragma once

#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"

namespace Varnis {

// A value of a type-tagged JSON text as it is written, for those who know none of its types: a tree of names
// and payloads. The elements of an array or a list are named by their positions.
class JsonNode {
public:
    explicit JsonNode(std::string_view name = "") : name_(name) {}

    const Text& Name() const { return name_; }
    // What stands between the quotes, with the length of a text. Null for a node with others below it.
    const Text& Value() const { return value_; }
    void SetValue(std::string_view value) { value_ = value; }

    const HashMap<Text, Ref<JsonNode>>& Childs() const { return childs_; }
    // The node of that name, a new one when there is none yet.
    JsonNode& Add(std::string_view key) {
        Ref<JsonNode> child;
        childs_.TryGetOrCreate(key, child, [](const Text& name) { return MakeRef<JsonNode>(name); });
        return *child;
    }

private:
    Text name_;
    Text value_;
    HashMap<Text, Ref<JsonNode>> childs_;
};

}  // namespace Varnis
