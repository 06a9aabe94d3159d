#pragma once

#include <filesystem>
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
    explicit Workshop(std::vector<Maker> makers);

    // Starts `program` with "make NAME" for each maker that has something to do, several at a time. False
    // when one of them failed; it has said why.
    bool MakeAll(const std::filesystem::path& program) const;

    // What such a process does.
    void Make(const std::string& maker) const;

private:
    // What a maker has made.
    struct Record {
        std::string Key;                                          // of all its sources
        std::map<std::string, std::vector<std::string>> Bundles;  // with those that they use
    };
    class Output;

    static std::string KeyOf(const Maker& maker);
    static std::optional<Record> Read(const Maker& maker);
    static bool IsUpToDate(const Maker& maker);
    void Finish() const;
    void WriteDependencies() const;

    const std::vector<Maker> makers_;
};

}  // namespace Art
