/*
 * Merges the lists of all languages into one, which stays empty without folders.
 */
#include "tables/sheets/UnkindWordList.h"

#include "framework/core/util/TextUtils.h"
#include "framework/io/Resource.h"

using namespace Varnis;

namespace Kavra::Data {

UnkindWords LoadUnkindWords(std::string_view languageRoot) {
    UnkindWords words;
    const auto languages = IO::Resource::ListDirectories(languageRoot, false);
    if (!languages) return words;
    for (const std::string& language : *languages) {
        const Text lines =
            IO::Resource::LoadAllText(IO::Resource::CombinePath({languageRoot, language, "unkind.txt"}));
        // The "+" can stay in the line, since UnkindWords skips signs when it reads letters. For
        // the same reason, an empty line or a "\r" adds nothing.
        for (const std::string_view line : CUtils::Split(lines, '\n'))
            if (line.starts_with('+'))
                words.Allow(line);
            else if (!line.starts_with('#'))
                words.Insert(line);
    }
    return words;
}

}  // namespace Kavra::Data
