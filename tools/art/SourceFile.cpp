/*
 * Reads source files and takes their lines apart into words, numbers and vectors. A Words object
 * moves through one line from left to right; the caller asks for what it expects and calls End()
 * last, so both missing and surplus words are refused with their place.
 */
#include "tools/art/SourceFile.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "framework/core/util/TextEncoding.h"

namespace Art {

std::vector<Varnis::TextNode> ReadSource(const std::filesystem::path& file) {
    return Varnis::ReadNodes(file.string(), Varnis::CUtils::ReadAllText(file));
}

std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    // A directory is listed in no particular order, so sorting keeps the result the same
    // everywhere.
    std::sort(files.begin(), files.end());
    return files;
}

std::vector<std::string_view> WordsOf(std::string_view text) {
    std::vector<std::string_view> words;
    while (true) {
        // When only spaces are left, the search returns npos, and the minimum turns that into the
        // whole rest.
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
        if (text.empty()) return words;
        // Without a further space, the word reaches to the end. " a  bc" gives "a" and "bc".
        words.push_back(text.substr(0, text.find(' ')));
        text.remove_prefix(words.back().size());
    }
}

std::string_view Words::Next(std::string_view what) {
    if (IsAtEnd()) Refuse(place_, "the line ends before " + std::string(what));
    return words_[next_++];
}

float Words::NextNumber(std::string_view what) {
    const std::string_view word = Next(what);
    float number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    // "1.5x" parses as 1.5 but ends too early. "inf" and "nan" parse completely, so they need a
    // check of their own.
    if (error != std::errc() || end != word.data() + word.size() || !std::isfinite(number))
        Refuse(place_, std::string(what) + " is no number: \"" + std::string(word) + "\"");
    return number;
}

Engine::Vector3 Words::NextVector(std::string_view what) {
    // The three are initialised from left to right, so the words become x, y and z in that order.
    const float x = NextNumber(what), y = NextNumber(what), z = NextNumber(what);
    return {x, y, z};
}

// Names the first word that nobody has taken.
void Words::End() const {
    if (!IsAtEnd()) Refuse(place_, "nobody knows what \"" + std::string(words_[next_]) + "\" is for");
}

}  // namespace Art
