#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/engine/assets/AssetKinds.h"
#include "tools/art/bundles/Maker.h"

namespace Art {

// Lets makers run when it is time for them. It works in the root of the project:
//
//     build/art/res      the bundles, and for each platform a manifest of them
//     build/made         for each maker what it has made, and of what
//     build/data         data/ and the bundles as one data root, for programs without archives
class Workshop {
public:
    // `form` are sources that all makers have: what settles the form of bundles.
    Workshop(std::vector<Maker> makers, std::vector<std::string> form)
        : makers_(std::move(makers)), form_(std::move(form)) {}

    // Has a process call Make for a maker, and tells whether it went well; otherwise that has said why.
    using Start = std::function<bool(const std::string& maker)>;
    // Starts each maker that has something to do, several at a time. False when one of them failed.
    bool MakeAll(const Start& start) const;

    void Make(const std::string& maker) const;

private:
    // What a maker has made.
    struct Record {
        std::string Key;  // of all its sources
        // With those that they use; other files have none.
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
