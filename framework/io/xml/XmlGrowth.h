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

// The time that macros take for a document and all that it includes, in bytes that are looked at. A small
// document can have many defines to look for, or include others over and over that leave nothing in it.
class XmlWork {
public:
    // Once it was too much, it always is: who takes the error for a missing document meets the next one.
    void Add(std::size_t bytes) {
        done_ += bytes;
        CheckMacroLimit(done_ / 64);
    }

private:
    std::size_t done_ = 0;
};

// How large a document becomes while macros write to it.
class XmlGrowth {
public:
    XmlGrowth(const pugi::xml_node& document, XmlWork& work) : work_(work) { AddCopy(document); }

    // Called before the document grows by so much, so that no more memory is taken than the limit allows.
    void Add(std::size_t bytes) {
        work_.Add(bytes);
        size_ += bytes;
        CheckMacroLimit(size_);
    }
    // Called before somebody goes through the whole document.
    void AddWalk() { work_.Add(size_); }
    XmlWork& Work() const { return work_; }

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

    XmlWork& work_;
    std::size_t size_ = 0;
};

// As those without `work`, for one of several steps.
void ProcessMacroDefine(const XmlDocument& doc, XmlWork& work);
void ProcessMacroParameter(pugi::xml_node function, const pugi::xml_node& invoker, XmlWork& work);

}  // namespace Varnis::XmlUtil
