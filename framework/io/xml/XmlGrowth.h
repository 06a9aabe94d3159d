#pragma once

#include <cstddef>
#include <cstring>
#include <string>

#include "framework/io/xml/XmlMacros.h"

namespace Varnis::XmlUtil {

inline void CheckMacroLimit(std::size_t bytes) {
    if (bytes > static_cast<std::size_t>(MacroLimit()))
        throw XmlException("Macro overflow : " + std::to_string(MacroLimit()));
}

// The work that macros have with a document and all that it includes, in bytes that are looked at. Even a
// small document can take long: it may have many defines to look for, or include others over and over.
class XmlWork {
public:
    // Once the limit is exceeded, every later call fails too. So code that takes the first error for a
    // missing document gets the next one.
    void Add(std::size_t bytes) {
        done_ += bytes;
        CheckMacroLimit(done_ / 64);
    }

private:
    std::size_t done_ = 0;
};

// The size of a document in bytes while macros write to it.
class XmlGrowth {
public:
    XmlGrowth(const pugi::xml_node& document, XmlWork& work) : work_(work) { AddCopy(document); }

    // Call this before the document grows by so many bytes, so that it never takes more memory than the limit
    // allows.
    void Add(std::size_t bytes) {
        work_.Add(bytes);
        size_ += bytes;
        CheckMacroLimit(size_);
    }
    // Call this before going through the whole document.
    void AddWalk() { work_.Add(size_); }
    XmlWork& Work() const { return work_; }

    // Adds the size of a node with all its content.
    void AddCopy(pugi::xml_node node) {
        Measure measure;
        measure.for_each(node);
        node.traverse(measure);
        Add(measure.Size);
    }

private:
    struct Measure : pugi::xml_tree_walker {
        // Bytes around each name and text, such as brackets.
        static constexpr std::size_t Markup = 8;

        std::size_t Size = 0;

        bool for_each(pugi::xml_node& node) override {
            Size += Markup + std::strlen(node.name()) + std::strlen(node.value());
            for (const pugi::xml_attribute& attribute : node.attributes())
                Size += Markup + std::strlen(attribute.name()) + std::strlen(attribute.value());
            return true;
        }
    };

    XmlWork& work_;
    std::size_t size_ = 0;
};

// The functions of XmlMacros.h as one of several steps that share the same `work`.
void ProcessMacroDefine(const XmlDocument& doc, XmlWork& work);
void ProcessMacroParameter(pugi::xml_node function, const pugi::xml_node& invoker, XmlWork& work);

}  // namespace Varnis::XmlUtil
