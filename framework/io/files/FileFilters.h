#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "framework/core/util/StringFilters.h"

namespace Varnis::IO {

// Chooses files by regular expressions in the form of StringFilters. Expressions that end with "/" are
// matched against the path of the folder, the others against that of the file: "-\.svn$/;+\.png$" takes
// pictures whose folder does not end in ".svn". Files and folders of this machine are matched by their full
// names.
//
// Can be used as a CFiles::Filter.
class FileFilters {
public:
    // An invalid expression raises ArgumentException.
    explicit FileFilters(std::string_view regex) : FileFilters(Split(regex)) {}

    bool AcceptFile(const std::filesystem::path& file) const;
    bool AcceptDir(const std::filesystem::path& dir) const;
    bool operator()(const std::filesystem::path& file) const { return AcceptFile(file); }

    // The same for paths of resources.
    bool AcceptResource(std::string_view file) const;
    bool AcceptResourceDir(std::string_view dir) const { return filter_dir_.Accept(dir); }

private:
    struct Expressions {
        std::string Folders;
        std::string Files;
    };
    static Expressions Split(std::string_view regex);
    explicit FileFilters(const Expressions& expressions)
        : filter_dir_(expressions.Folders), filter_file_(expressions.Files) {}

    StringFilters filter_dir_;
    StringFilters filter_file_;
};

}  // namespace Varnis::IO
