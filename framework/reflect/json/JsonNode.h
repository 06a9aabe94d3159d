#pragma once

#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"

namespace Varnis {

// A value in JSON with type names (see JsonParser), for code that knows none of the types: a tree of names
// and texts. The elements of an array or a list are named by their positions.
class JsonNode {
public:
    explicit JsonNode(std::string_view name = "") : name_(name) {}

    const Text& Name() const { return name_; }
    // The text between the quotes, together with its length if it is a text value. Null for a node with
    // children.
    const Text& Value() const { return value_; }
    void SetValue(std::string_view value) { value_ = value; }

    const HashMap<Text, Ref<JsonNode>>& Childs() const { return childs_; }
    // The child with this name, which is made if there is none yet.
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
