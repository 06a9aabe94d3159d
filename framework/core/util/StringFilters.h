#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace re2 {
class RE2;
}

namespace Varnis {

// Chooses names by regular expressions, separated by ';': "+\.png$;-^tmp" takes what ends in ".png" and does
// not begin with "tmp". An expression without a sign counts as one with '+'; exclusions take precedence.
class StringFilters {
public:
    // An invalid expression raises ArgumentException.
    explicit StringFilters(std::string_view regex);

    // True when no excluding expression matches somewhere in the text, and an including one does or there is
    // none.
    bool Accept(std::string_view text) const;

    // Explains to users of the tools how filters are written. `linePrefix` has no effect.
    static std::string Usage(std::string_view linePrefix);
    static const std::string_view USAGE;

private:
    // RE2 matches in time proportional to the text, and needs no more stack for a longer one.
    using Patterns = std::vector<std::shared_ptr<const re2::RE2>>;
    static bool AnyMatches(const Patterns& patterns, std::string_view text);

    Patterns include_;
    Patterns exclude_;
};

}  // namespace Varnis
