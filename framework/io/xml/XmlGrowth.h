#pragma once

#include <cstddef>
#include <cstring>
#include <string>

#include "framework/io/xml/XmlMacros.h"

namespace Varnis::XmlUtil {

// Counts how large a document becomes while macros write to it.
class XmlGrowth {
public:
    XmlGrowth() = default;
    explicit XmlGrowth(const pugi::xml_node& document) { AddCopy(document); }

    // Called before the document grows by so much, so that no more memory is taken than the limit allows.
    void Add(std::size_t bytes) {
        size_ += bytes;
        if (size_ > static_cast<std::size_t>(MacroLimit()))
            throw XmlException("Macro overflow : " + std::to_string(MacroLimit()));
    }
    // The node with all it holds.
    void AddCopy(pugi::xml_node node) {
        Measure measure;
        measure.for_each(node);
        node.traverse(measure);
        Add(measure.Size);
    }

private:
    struct Measure : pugi::xml_tree_walker {
        // What stands around names and texts, such as brackets.
        static constexpr std::size_t Markup = 8;

        std::size_t Size = 0;

        bool for_each(pugi::xml_node& node) override {
            Size += Markup + std::strlen(node.name()) + std::strlen(node.value());
            for (const pugi::xml_attribute& attribute : node.attributes())
                Size += Markup + std::strlen(attribute.name()) + std::strlen(attribute.value());
            return true;
        }
    };

    std::size_t size_ = 0;
};

}  // namespace Varnis::XmlUtil
