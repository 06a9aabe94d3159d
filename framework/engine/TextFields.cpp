/*
 * Fills the fields of an object that describes itself, taking their values from a tree of text
 * nodes. A stack of levels follows the description: Begin and BeginItem push the node of a field
 * or list item, or null where nothing is written, and End checks the names and pops it. The value
 * readers look at the top level alone and leave the value as it is when its node is null. Errors
 * leave as FormatException with the file and a line.
 */
#include "framework/engine/TextFields.h"

#include <algorithm>
#include <iterator>
#include <sstream>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"

namespace Varnis::Engine3D {

namespace {

// Any run of whitespace separates two words, so a blank text gives an empty list and not one empty
// word.
std::vector<std::string> WordsOf(const std::string& text) {
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

}  // namespace

void TextFields::Begin(std::string_view name) {
    Level& outer = levels_.back();
    // The name is noted even if the text lacks it, since CheckNames compares what is written with
    // what was asked. The reference `outer` must not be used after the push below, which may move
    // the levels.
    outer.Asked.emplace_back(name);
    const TextNode* found = nullptr;
    if (outer.Node) {
        const auto part = std::ranges::find(outer.Node->Parts, name, &TextNode::Name);
        if (part != outer.Node->Parts.end()) found = &*part;
    }
    levels_.push_back({found, {}});
}

void TextFields::BeginItem(std::size_t index) {
    const TextNode* const list = levels_.back().Node;
    if (!list) {
        // Items of an unwritten list get null nodes too, so everything inside them keeps its
        // value.
        levels_.push_back({nullptr, {}});
    } else if (list->Parts.empty()) {
        // Words in one line have no nodes of their own, so one is made here with the line of the
        // list. For "chest armL", index 1 gives a node with the value "armL". The nodes are held
        // by pointer, so their addresses in the levels stay right while words_ grows. The index
        // must lie below the result of Count.
        words_.push_back(
            std::make_unique<TextNode>(TextNode{"", WordsOf(list->Value)[index], list->Line, {}}));
        levels_.push_back({words_.back().get(), {}});
    } else {
        levels_.push_back({&list->Parts[index], {}});
    }
}

void TextFields::End() {
    CheckNames();
    levels_.pop_back();
}

void TextFields::CheckNames() const {
    const Level& level = levels_.back();
    if (!level.Node) return;
    // This may run only when the object has finished asking at this level, because before that a
    // valid field would still look unknown. List items have no name to ask for and may repeat.
    for (const TextNode& part : level.Node->Parts) {
        const bool isField = part.IsItem() || std::ranges::find(level.Asked, part.Name) != level.Asked.end();
        const bool isAlone =
            part.IsItem() || std::ranges::count(level.Node->Parts, part.Name, &TextNode::Name) == 1;
        if (isField && isAlone) continue;
        throw FormatException(
            file_ + ":" + std::to_string(part.Line) + ": " +
            (isField ? "\"" + part.Name + "\" comes twice" : "there is no field \"" + part.Name + "\" here"));
    }
}

const std::string* TextFields::Text() const {
    return levels_.back().Node ? &levels_.back().Node->Value : nullptr;
}

void TextFields::Value(bool& value) {
    const std::string* const text = Text();
    if (!text) return;
    if (*text != "true" && *text != "false") Fail("\"" + *text + "\" is neither true nor false");
    value = *text == "true";
}

void TextFields::Value(std::string& value) {
    if (const std::string* const text = Text()) value = *text;
}

template <class T>
void TextFields::ReadNumber(T& value) {
    const std::string* const text = Text();
    if (text && !TryParseNumber(*text, value)) Fail("\"" + *text + "\" is no number that fits here");
}

void TextFields::Value(std::span<float> values) {
    const std::string* const text = Text();
    if (!text) return;
    const std::vector<std::string> words = WordsOf(*text);
    // The target sets the length: with room for 3 values, "1 2" fails.
    if (words.size() != values.size())
        Fail("here stand " + std::to_string(words.size()) + " numbers instead of " +
             std::to_string(values.size()));
    for (std::size_t i = 0; i < words.size(); ++i)
        if (!TryParseNumber(words[i], values[i])) Fail("\"" + words[i] + "\" is no number");
}

void TextFields::Choice(std::int32_t& value, std::span<const std::string_view> names) {
    const std::string* const text = Text();
    if (!text) return;
    const auto found = std::ranges::find(names, *text);
    if (found == names.end()) {
        std::string all;
        for (const std::string_view name : names) all += (all.empty() ? "" : ", ") + std::string(name);
        Fail("\"" + *text + "\" is none of " + all);
    }
    // The value is the position in the list of names, so the second name gives 1. The order of
    // `names` is therefore part of its meaning.
    value = static_cast<std::int32_t>(found - names.begin());
}

void TextFields::Paint(Engine::Colour& colour) {
    const std::string* const text = Text();
    if (!text) return;
    // Calling an empty std::function would throw another exception, so a missing lookup counts as
    // an unknown name.
    const Engine::Colour* const found = names_.Colour ? names_.Colour(*text) : nullptr;
    if (!found) Fail("there is no colour \"" + *text + "\"");
    colour = *found;
}

void TextFields::Bytes(Row&) {
    if (Text()) Fail("this cannot be written as text");
}

void TextFields::Reference(Engine::Handle<Engine::GameObject>& object) {
    const std::string* const text = Text();
    if (!text) return;
    object = names_.Object ? names_.Object(*text) : nullptr;
    if (!object) Fail("there is no object \"" + *text + "\"");
}

void TextFields::Reference(std::shared_ptr<Engine::Asset>& asset) {
    const std::string* const text = Text();
    if (!text) return;
    asset = names_.Asset ? names_.Asset(*text) : nullptr;
    if (!asset) Fail("there is no asset \"" + *text + "\"");
}

std::size_t TextFields::Count(std::size_t count) {
    const TextNode* const node = levels_.back().Node;
    if (!node) return count;
    // A list without parts is counted in words, the same split that BeginItem indexes: "chest
    // armL" gives 2, an empty value 0.
    if (node->Parts.empty()) return WordsOf(node->Value).size();
    if (!std::ranges::all_of(node->Parts, &TextNode::IsItem))
        Fail("a list consists of lines that begin with \"- \"");
    return node->Parts.size();
}

void TextFields::Fail(const std::string& what) {
    int line = 0;
    // Levels without a node have no line, so the innermost one that has a node supplies it.
    for (const Level& level : levels_)
        if (level.Node) line = level.Node->Line;
    throw FormatException(file_ + ":" + std::to_string(line) + ": " + what);
}

}  // namespace Varnis::Engine3D
