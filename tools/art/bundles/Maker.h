#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "platform/engine/bundles/BundleWriter.h"

namespace Art {

// Where a maker puts its bundles.
class IOutput {
public:
    virtual ~IOutput() = default;

    // The bundle's name is its path below "/res/", in lower case: "audio/jump.ab". Any thread may call it.
    virtual void Write(const Engine::BundleWriter& bundle) = 0;
    // Writes a file that the game reads by its path, beside the bundles. `name` is its path below "/res/":
    // "ui/lang/en.xml".
    virtual void Write(const std::string& name, std::span<const std::uint8_t> bytes) = 0;
};

// Makes all bundles that have the same sources. A maker runs when one of its sources has changed, in a
// process of its own, whose main thread has an Engine::Application.
struct Maker {
    std::string Name;  // one word
    // Files and folders, also those with the code, as paths from the root of the project. A maker of
    // templates names "platform/engine" as well. The Workshop adds the sources that all makers share.
    std::vector<std::string> Sources;
    // Raises FormatException with file and line for a mistake in a source.
    std::function<void(IOutput& output)> Make;
};

}  // namespace Art
