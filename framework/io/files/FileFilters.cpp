#include "framework/io/files/FileFilters.h"

#include <algorithm>

#include "framework/io/Resource.h"
#include "framework/io/files/CFiles.h"

namespace Varnis::IO {

FileFilters::Expressions FileFilters::Split(std::string_view regex) {
    Expressions expressions;
    while (!regex.empty()) {
        std::string_view item = regex.substr(0, regex.find(';'));
        regex.remove_prefix(std::min(item.size() + 1, regex.size()));
        const bool isForFolders = item.ends_with('/');
        if (isForFolders) item.remove_suffix(1);
        (isForFolders ? expressions.Folders : expressions.Files).append(item) += ';';
    }
    return expressions;
}

bool FileFilters::AcceptFile(const std::filesystem::path& file) const {
    const std::filesystem::path whole = CFiles::FullName(file);
    return filter_dir_.Accept(whole.parent_path().string()) && filter_file_.Accept(whole.string());
}

bool FileFilters::AcceptDir(const std::filesystem::path& dir) const {
    return filter_dir_.Accept(CFiles::FullName(dir));
}

bool FileFilters::AcceptResource(std::string_view file) const {
    return filter_dir_.Accept(Resource::GetParent(file)) && filter_file_.Accept(file);
}

}  // namespace Varnis::IO
