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

    // The name is the place below "/res/": "audio/jump.ab", in lower case. On any thread.
    virtual void Write(const Engine::BundleWriter& bundle) = 0;
    // A file that the game reads by its path, beside the bundles: "ui/lang/en.xml".
    virtual void Write(const std::string& name, std::span<const std::uint8_t> bytes) = 0;
};

// Makes bundles that have the same sources, all of them in one go. It runs when something has changed that it
// names here, in a process of its own, whose main thread has an Engine::Application.
struct Maker {
    std::string Name;  // one word
    // Files and folders, seen from the root of the project, also those with the code. The form of bundles and
    // assets counts everywhere; who makes templates names "platform/engine" as well.
    std::vector<std::string> Sources;
    // Mistakes in the sources are FormatException with file and line.
    std::function<void(IOutput& output)> Make;
};

}  // namespace Art
