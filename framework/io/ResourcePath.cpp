#include "framework/io/ResourcePath.h"

#include "framework/core/util/TextJoin.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::IO::Resource {

namespace {

std::string WithoutDetours(std::string_view text) {
    constexpr std::string_view kUp = "/../";
    const std::string straight = CUtils::ReplaceAll(CUtils::ReplaceAll(text, "//", "/"), "/./", "/");
    std::size_t next = straight.starts_with("./") ? 1 : 0;
    std::string path;
    for (std::size_t up; (up = straight.find(kUp, next)) != std::string::npos;) {
        path.append(straight, next, up - next);
        next = up + kUp.size();
        if (path.empty() || path.ends_with('.')) {
            // There is nothing to go up from, or only another "..".
            path += kUp;
            continue;
        }
        const std::size_t name = path.rfind('/');
        path.resize(name != std::string::npos ? name : 0);
        // The "/" behind ".." may begin the next way up.
        if (name != std::string::npos) --next;
    }
    return path.append(straight, next);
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
