#include "framework/io/Properties.h"

#include <algorithm>

#include "framework/core/util/TextUtils.h"

namespace Varnis {

const PropertiesFormat& PropertiesFormat::Default() {
    static const auto& format = *new PropertiesFormat;
    return format;
}

std::int32_t Properties::TryParseText(std::string_view text, const PropertiesFormat& format) {
    const std::string& mark = format.LinkNextLine;
    std::int32_t stored = 0;
    std::string line;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, text.find(format.NextLine));
        text.remove_prefix(std::min(piece.size() + format.NextLine.size(), text.size()));
        line += piece;
        if (!mark.empty() && line.ends_with(mark)) {
            line.resize(line.size() - mark.size());
            if (!text.empty()) continue;
        }
        if (TryParseLine(line, format)) ++stored;
        line.clear();
    }
    return stored;
}

bool Properties::TryParseLine(std::string_view line, const PropertiesFormat& format) {
    line = CUtils::Trim(line);
    if (!format.Comment.empty() && line.starts_with(format.Comment)) return false;
    const std::size_t split = line.find(format.Separator);
    if (split == std::string_view::npos) return false;
    Put(CUtils::Trim(line.substr(0, split)), CUtils::Trim(line.substr(split + format.Separator.size())));
    return true;
}

}  // namespace Varnis
