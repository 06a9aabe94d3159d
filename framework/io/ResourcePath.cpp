#include "framework/io/ResourcePath.h"

#include "framework/core/util/TextJoin.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::IO::Resource {

namespace {

std::string WithoutDetours(std::string_view text) {
    constexpr std::string_view kUp = "/../";
    std::string path = CUtils::ReplaceAll(CUtils::ReplaceAll(text, "//", "/"), "/./", "/");
    if (path.starts_with("./")) path.erase(0, 1);
    std::size_t start = 0;
    for (std::size_t up = path.find(kUp); up != std::string::npos; up = path.find(kUp, start)) {
        if (up == 0 || path[up - 1] == '.') {
            // There is nothing to go up from, or only another "..".
            start = up + kUp.size();
            continue;
        }
        const std::size_t before = path.rfind('/', up - 1);
        if (before == std::string::npos) {
            path.erase(0, up + kUp.size());
            start = 0;
        } else {
            path.erase(before, up + kUp.size() - 1 - before);
            start = before;
        }
    }
    return path;
}

}  // namespace

std::string FormatPath(std::string_view path) {
    const std::string text = CUtils::ReplaceAll(path, '\\', '/');
    constexpr std::string_view kSchemeEnd = "://";
    constexpr std::size_t kLongestHead = 10;
    const std::size_t scheme = text.find(kSchemeEnd);
    const std::size_t head = scheme != std::string::npos ? scheme + kSchemeEnd.size() : 0;
    if (UnitOfByte(text, head) > kLongestHead) return WithoutDetours(text);
    return text.substr(0, head) + WithoutDetours(std::string_view(text).substr(head));
}

std::string ParentPath(std::string_view path) {
    constexpr std::string_view kSeparators = "/\\";
    const std::size_t name = path.find_last_not_of(kSeparators);
    const std::size_t before = name != std::string_view::npos ? path.find_last_of(kSeparators, name) : name;
    return std::string(path.substr(0, before != std::string_view::npos ? before : 0));
}

std::string GetFileName(std::string_view path) {
    std::size_t before = path.rfind('/');
    if (before == std::string_view::npos) before = path.rfind('\\');
    // Without a separator this is the whole path, since npos + 1 is 0.
    return std::string(path.substr(before + 1));
}

std::string GetFileNameWithoutExtension(std::string_view path) {
    const std::size_t dot = path.rfind('.');
    if (dot == std::string_view::npos) return GetFileName(path);
    std::size_t before = path.rfind('/');
    if (before == std::string_view::npos || before > dot) before = path.rfind('\\');
    if (before == std::string_view::npos || before > dot) return std::string(path.substr(0, dot));
    return std::string(path.substr(before + 1, dot - before - 1));
}

std::string CombinePath(std::initializer_list<std::string_view> paths) {
    return CUtils::ListToString(paths, "/");
}

}  // namespace Varnis::IO::Resource
