#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/engine/assets/AssetKinds.h"
#include "tools/art/bundles/Maker.h"

namespace Art {

// Runs the makers whose sources have changed. The current folder has to be the root of the project. Makes:
//
//     build/art/res      the bundles, and for each platform a manifest of them
//     build/made         for each maker, a record of its bundles and of its sources
//     build/data         data/ and the bundles as one data root, for programs without archives
class Workshop {
public:
    // `form` are the sources that all makers share: the code that settles the form of bundles.
    Workshop(std::vector<Maker> makers, std::vector<std::string> form)
        : makers_(std::move(makers)), form_(std::move(form)) {}

    // Starts a process that calls Make for a maker, and waits for it. False when it failed; the process has
    // then written the error to the console.
    using Start = std::function<bool(const std::string& maker)>;
    // Starts each maker that has something to do, several at a time. False when one of them failed.
    bool MakeAll(const Start& start) const;

    void Make(const std::string& maker) const;

private:
    // What a maker has made.
    struct Record {
        std::string Key;  // a digest of all its sources
        // Each bundle with the names of the bundles that it uses. Other files have no such names.
        std::map<std::string, std::vector<std::string>> Bundles;
    };
    class Output;

    template <class Visit>
    void ForEachSource(const Maker& maker, const Visit& visit) const;
    std::string KeyOf(const Maker& maker) const;
    static std::optional<Record> Read(const Maker& maker);
    bool IsUpToDate(const Maker& maker) const;
    void Finish() const;
    void WriteDependencies() const;

    const std::vector<Maker> makers_;
    const std::vector<std::string> form_;
};

}  // namespace Art
