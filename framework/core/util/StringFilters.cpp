/*
 * Compiles a list of RE2 patterns into an include and an exclude set and tests texts against both.
 * The constructor does all the parsing and throws on a bad pattern, so Accept only runs finished
 * ones. A pattern may match anywhere in the text unless it is anchored.
 */
#include "framework/core/util/StringFilters.h"

#include <algorithm>
#include <re2/re2.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis {

// clang-format off
const std::string_view StringFilters::USAGE =
    "\r\n"
    "格式：\r\n"
    "  匹配项1;匹配项2;...匹配项N;\r\n"
    "匹配项：\r\n"
    "  (前缀)(正则表达式)(后缀)(分隔符)\r\n"
    "前缀：\r\n"
    "  + 代表包含(默认)\r\n"
    "  比如： +\\.png$ (包含.png后缀的文件)\r\n"
    "  - 代表排除\r\n"
    "  比如： -\\.bmp$ (排除.bmp后缀的文件)\r\n"
    "后缀：\r\n"
    "  / 表示是个目录 (只在文件系统启效)\r\n"
    "  比如： -\\.svn$/ (排除所有.svn目录)\r\n"
    "分隔符：\r\n"
    "  ; 分割匹配项\r\n"
    "  比如： +\\.png$;+\\.jpg$;-\\.bmp$;-\\.svn$/; (只匹配.png和.jpg，并排除.bmp和.svn目录)\r\n"
    "注意：\r\n"
    "  排除项比包含项优先级更高\r\n"
    "  比如： +data/;-\\.bmp$; (包含所有data目录，并且排除所有.bmp文件)\r\n";
// clang-format on

namespace {

re2::StringPiece PieceOf(std::string_view text) {
    return {text.data(), text.size()};
}

}  // namespace

StringFilters::StringFilters(std::string_view regex) {
    while (!regex.empty()) {
        std::string_view item = regex.substr(0, regex.find(';'));
        // Skips the semicolon too; the minimum covers a last item without one.
        regex.remove_prefix(std::min(item.size() + 1, regex.size()));
        if (item.empty()) continue;
        // An item without a sign is an include. A lone "-" leaves an empty pattern, which matches
        // and so excludes every text.
        Patterns& patterns = item.front() == '-' ? exclude_ : include_;
        if (item.front() == '-' || item.front() == '+') item.remove_prefix(1);
        // Quiet stops RE2 from logging the error, which is thrown below instead.
        patterns.push_back(std::make_shared<re2::RE2>(PieceOf(item), re2::RE2::Quiet));
        if (!patterns.back()->ok())
            throw ArgumentException("Invalid pattern \"" + std::string(item) +
                                    "\": " + patterns.back()->error());
    }
}

bool StringFilters::Accept(std::string_view text) const {
    // With "+\.png$;-^tmp", "a.png" passes, but "tmp/a.png" and "a.txt" do not. Without includes,
    // whatever is not excluded passes.
    return !AnyMatches(exclude_, text) && (include_.empty() || AnyMatches(include_, text));
}

std::string StringFilters::Usage(std::string_view) {
    return std::string(CUtils::Trim(USAGE));
}

bool StringFilters::AnyMatches(const Patterns& patterns, std::string_view text) {
    return std::any_of(patterns.begin(), patterns.end(),
                       [&](const auto& pattern) { return re2::RE2::PartialMatch(PieceOf(text), *pattern); });
}

}  // namespace Varnis
