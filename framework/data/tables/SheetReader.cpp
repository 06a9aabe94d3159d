#include "framework/data/tables/SheetReader.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cmath>
#include <limits>

#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

using Pair = ILuaTable::Pair;

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

bool IsNamePart(char c) {
    return IsDigit(c) || c == '_' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

bool IsLineBreak(char c) {
    return c == '\n' || c == '\r';
}

bool IsSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

// As a key, Lua treats an integer and a float of the same value as one number.
Value NormalKey(const Value& key) {
    if (key.Is<std::string>() || key.Is<double>()) return key;
    const std::optional<std::int64_t> integer = key.Integer();
    return integer ? Value(static_cast<double>(*integer)) : key;
}

class SheetTable final : public ILuaTable {
public:
    SheetTable(Ref<ILuaSystem> system, std::vector<Pair> pairs, int length)
        : system_(std::move(system)), pairs_(std::move(pairs)), length_(length) {}

    Value Get(const Value& key) const override {
        if (inner_ != nullptr) return inner_->Get(key);
        const Value normal = NormalKey(key);
        const auto found = std::ranges::find(pairs_, normal, &Pair::first);
        return found != pairs_.end() ? found->second : Value();
    }
    void Set(const Value& key, const Value& value) override { Inner().Set(key, value); }
    int Length() const override { return inner_ != nullptr ? inner_->Length() : length_; }
    std::vector<Pair> Pairs() const override { return inner_ != nullptr ? inner_->Pairs() : pairs_; }
    void ForEach(const Visit& visit) const override {
        if (inner_ != nullptr) return inner_->ForEach(visit);
        for (const auto& [key, value] : pairs_) visit(key, value);
    }
    Pair First() const override {
        if (inner_ != nullptr) return inner_->First();
        return pairs_.empty() ? Pair() : pairs_.front();
    }
    Value InnerTable() const override { return Inner().InnerTable(); }
    UnionValue ToUnionValue() const override { return system_->InnerObjectToUnionValue(InnerTable()); }
    Ref<ILuaSystem> System() const override { return system_; }
    void Dispose() override { Inner().Dispose(); }

private:
    // Makes the interpreter's table on the first call. From then on, that table counts.
    ILuaTable& Inner() const {
        if (inner_ == nullptr) {
            const Ref<ILuaTable> table = system_->CreateTable();
            for (const auto& [key, value] : pairs_) table->Set(key, value);
            inner_ = table;
        }
        return *inner_;
    }

    const Ref<ILuaSystem> system_;
    const std::vector<Pair> pairs_;
    const int length_;
    mutable Ref<ILuaTable> inner_;
};

// Each function returns false for anything that it does not know. The interpreter then has to run the whole
// chunk.
class SheetReader {
public:
    SheetReader(std::string_view code, const Ref<ILuaSystem>& system)
        : next_(code.data()), end_(next_ + code.size()), system_(system) {}

    bool ReadChunk(Value& table) {
        std::string_view word;
        if (!ReadName(word)) return false;
        if (word == "local") {
            std::string_view name;
            if (!ReadName(name) || IsReserved(name) || !Take('=') || !ReadTable(table)) return false;
            Take(';');
            if (!ReadName(word) || word != "return" || !ReadName(word) || word != name) return false;
        } else if (word != "return" || !ReadTable(table)) {
            return false;
        }
        Take(';');
        return SkipSpace() && next_ == end_;
    }

private:
    // Below the limits of Lua's own compiler, which gives up at 200 levels, and when a function needs more
    // than 255 registers.
    static constexpr int MostLevels = 100;
    static constexpr int MostRegisters = 200;
    // Lua keeps elements without a key in registers until there are this many of them, and then puts them
    // into the table.
    static constexpr int MostWaiting = 50;

    static bool IsReserved(std::string_view name) {
        static constexpr std::string_view words[] = {"and",   "break", "do",       "else", "elseif", "end",
                                                     "false", "for",   "function", "goto", "if",     "in",
                                                     "local", "nil",   "not",      "or",   "repeat", "return",
                                                     "then",  "true",  "until",    "while"};
        return std::ranges::find(words, name) != std::end(words);
    }

    // Skips spaces and comments. False for a comment that does not end.
    bool SkipSpace() {
        for (; next_ != end_; ++next_) {
            if (IsSpace(*next_)) continue;
            if (*next_ != '-' || end_ - next_ < 2 || next_[1] != '-') break;
            next_ += 2;
            std::string_view comment;
            if (ReadLong(comment)) {
                --next_;
                continue;
            }
            next_ = std::find_if(next_, end_, IsLineBreak);
            if (next_ == end_) break;
        }
        return !isBroken_;
    }

    // Reads what stands between long brackets, as in [==[this]==]. False when no long brackets begin here.
    bool ReadLong(std::string_view& content) {
        if (next_ == end_ || *next_ != '[') return false;
        const char* const bracket = std::find_if(next_ + 1, end_, [](char c) { return c != '='; });
        if (bracket == end_ || *bracket != '[') return false;
        const std::string close = ']' + std::string(next_ + 1, bracket) + ']';
        const char* const end = std::search(bracket + 1, end_, close.begin(), close.end());
        if (end == end_) isBroken_ = true;
        if (isBroken_) return false;
        content = {bracket + 1, end};
        next_ = end + close.size();
        return true;
    }

    bool Take(char mark) {
        if (!SkipSpace() || next_ == end_ || *next_ != mark) return false;
        ++next_;
        return true;
    }

    bool ReadName(std::string_view& name) {
        if (!SkipSpace() || next_ == end_ || !IsNamePart(*next_) || IsDigit(*next_)) return false;
        const char* const begin = next_;
        next_ = std::find_if_not(next_, end_, IsNamePart);
        name = {begin, next_};
        return true;
    }

    bool ReadTable(Value& table) {
        if (!Take('{') || ++levels_ > MostLevels) return false;
        const int registersBefore = registers_;
        // The elements of all open tables stand on one pile, so that each table gets a list of exactly its
        // size.
        const std::size_t begin = pile_.size();
        int listed = 0;
        bool hasKeys = false;
        bool hasNil = false;
        double lowestKey = std::numeric_limits<double>::infinity();
        while (!Take('}')) {
            registers_ = registersBefore + 3 + std::min(listed, MostWaiting);
            if (registers_ > MostRegisters) return false;
            Pair element;
            if (!ReadElement(element)) return false;
            if (element.first.IsNull()) {
                element.first = static_cast<double>(++listed);
            } else {
                hasKeys = true;
                const double key = element.first.Is<double>() ? element.first.As<double>() : 0;
                if (key >= 1) lowestKey = std::min(lowestKey, key);
            }
            hasNil |= element.second.IsNull();
            pile_.push_back(std::move(element));
            if (!Take(',') && !Take(';')) {
                if (!Take('}')) return false;
                break;
            }
        }
        // An element with a key and one without have the same place. Which of them Lua keeps depends on how
        // it builds the table.
        if (lowestKey <= listed) return false;
        registers_ = registersBefore;
        --levels_;

        std::vector<Pair> pairs(std::make_move_iterator(pile_.begin() + static_cast<std::ptrdiff_t>(begin)),
                                std::make_move_iterator(pile_.end()));
        pile_.resize(begin);
        if (hasKeys && HasKeyTwice(pairs)) return false;
        if (hasNil) std::erase_if(pairs, [](const Pair& pair) { return pair.second.IsNull(); });
        const bool isFull = !hasKeys && static_cast<int>(pairs.size()) == listed;
        const int length = isFull ? listed : LengthOf(pairs, listed);
        table = Ref<ILuaTable>(MakeRef<SheetTable>(system_, std::move(pairs), length));
        return true;
    }

    // Leaves the key null for an element without one.
    bool ReadElement(Pair& element) {
        if (!SkipSpace() || next_ == end_) return false;
        const bool isLongText = end_ - next_ > 1 && (next_[1] == '[' || next_[1] == '=');
        if (*next_ == '[' && !isLongText) {
            ++next_;
            if (!ReadConstant(element.first) || element.first.Is<bool>() || element.first.IsNull())
                return false;
            // As a key, Lua turns -0 into 0.
            if (element.first == Value(-0.0)) element.first = 0.0;
            return Take(']') && Take('=') && ReadValue(element.second);
        }
        const char* const begin = next_;
        std::string_view name;
        if (ReadName(name) && !IsReserved(name)) {
            element.first = name;
            return Take('=') && ReadValue(element.second);
        }
        next_ = begin;
        return ReadValue(element.second);
    }

    bool ReadValue(Value& value) {
        if (!SkipSpace() || next_ == end_) return false;
        return *next_ == '{' ? ReadTable(value) : ReadConstant(value);
    }

    bool ReadConstant(Value& value) {
        if (!SkipSpace() || next_ == end_) return false;
        if (*next_ == '"' || *next_ == '\'') return ReadText(value);
        if (*next_ == '[') return ReadLongText(value);
        if (*next_ == '-') {
            ++next_;
            return SkipSpace() && ReadNumber(value, true);
        }
        if (IsDigit(*next_) || *next_ == '.') return ReadNumber(value, false);
        std::string_view word;
        if (!ReadName(word)) return false;
        if (word == "true" || word == "false") value = word == "true";
        return word == "nil" || !value.IsNull();
    }

    bool ReadNumber(Value& value, bool isNegative) {
        const char* const begin = next_;
        if (end_ - begin > 1 && begin[0] == '0' && (begin[1] == 'x' || begin[1] == 'X'))
            return ReadHexNumber(value, isNegative);
        bool isInteger = true;
        bool hasDigits = false;
        const auto digits = [&] {
            for (; next_ != end_ && IsDigit(*next_); ++next_) hasDigits = true;
        };
        digits();
        if (next_ != end_ && *next_ == '.') {
            isInteger = false;
            ++next_;
            digits();
        }
        if (!hasDigits) return false;
        if (next_ != end_ && (*next_ == 'e' || *next_ == 'E')) {
            isInteger = hasDigits = false;
            ++next_;
            if (next_ != end_ && (*next_ == '+' || *next_ == '-')) ++next_;
            digits();
            if (!hasDigits) return false;
        }
        if (next_ != end_ && (IsNamePart(*next_) || *next_ == '.')) return false;

        std::int64_t integer = 0;
        double number = 0;
        if (isInteger && std::from_chars(begin, next_, integer).ec == std::errc()) {
            number = static_cast<double>(isNegative ? -integer : integer);
        } else {
            if (std::from_chars(begin, next_, number).ec != std::errc()) return false;
            if (isNegative) number = -number;
        }
        value = number;
        return true;
    }

    bool ReadHexNumber(Value& value, bool isNegative) {
        next_ += 2;
        const char* const begin = next_;
        // Whole numbers wrap around, as in Lua.
        std::uint64_t whole = 0;
        for (int digit; ReadHexDigit(digit);) whole = whole * 16 + static_cast<std::uint64_t>(digit);
        auto number = static_cast<double>(static_cast<std::int64_t>(isNegative ? -whole : whole));
        if (next_ != end_ && (*next_ == '.' || *next_ == 'p' || *next_ == 'P')) {
            const auto [rest, error] = std::from_chars(begin, end_, number, std::chars_format::hex);
            if (error != std::errc()) return false;
            next_ = rest;
            if (isNegative) number = -number;
        }
        value = number;
        return next_ != begin && (next_ == end_ || !(IsNamePart(*next_) || *next_ == '.'));
    }

    bool ReadHexDigit(int& digit) {
        if (next_ == end_ || std::from_chars(next_, next_ + 1, digit, 16).ec != std::errc()) return false;
        ++next_;
        return true;
    }

    bool ReadText(Value& value) {
        const char quote = *next_++;
        const char* const begin = next_;
        next_ =
            std::find_if(next_, end_, [quote](char c) { return c == quote || c == '\\' || IsLineBreak(c); });
        std::string text(begin, next_);
        while (next_ != end_ && *next_ != quote) {
            if (IsLineBreak(*next_)) return false;
            if (*next_ != '\\') {
                text += *next_++;
                continue;
            }
            ++next_;
            if (!ReadEscape(text)) return false;
        }
        if (next_ == end_) return false;
        ++next_;
        value = std::move(text);
        return true;
    }

    // Reads what follows a backslash.
    bool ReadEscape(std::string& text) {
        if (next_ == end_) return false;
        if (IsDigit(*next_)) {
            int code = 0;
            for (int i = 0; i < 3 && next_ != end_ && IsDigit(*next_); ++i)
                code = code * 10 + (*next_++ - '0');
            text += static_cast<char>(code);
            return code <= 255;
        }
        if (IsLineBreak(*next_)) {
            next_ = BehindLineBreak(next_, end_);
            text += '\n';
            return true;
        }
        const char escape = *next_++;
        if (escape == 'z') {
            next_ = std::find_if_not(next_, end_, IsSpace);
            return true;
        }
        if (escape == 'x') {
            int high = 0;
            int low = 0;
            const bool isByte = ReadHexDigit(high) && ReadHexDigit(low);
            text += static_cast<char>(high * 16 + low);
            return isByte;
        }
        if (escape == 'u') return ReadCharacter(text);
        static constexpr std::string_view names = "abfnrtv\\\"'";
        static constexpr std::string_view meanings = "\a\b\f\n\r\t\v\\\"'";
        const std::size_t place = names.find(escape);
        if (place == std::string_view::npos) return false;
        text += meanings[place];
        return true;
    }

    // Reads a code point, as in {4e2d}.
    bool ReadCharacter(std::string& text) {
        if (next_ == end_ || *next_++ != '{') return false;
        const char* const begin = next_;
        char32_t code = 0;
        for (int digit; code <= 0x10FFFF && ReadHexDigit(digit);)
            code = code * 16 + static_cast<char32_t>(digit);
        if (code > 0x10FFFF || next_ == begin || next_ == end_ || *next_++ != '}') return false;
        AppendCharacter(text, code);
        return true;
    }

    // "\r\n" and "\n\r" count as one line break.
    static const char* BehindLineBreak(const char* next, const char* end) {
        const char first = *next++;
        return next != end && IsLineBreak(*next) && *next != first ? next + 1 : next;
    }

    bool ReadLongText(Value& value) {
        std::string_view content;
        if (!ReadLong(content)) return false;
        const char* next = content.data();
        const char* const end = next + content.size();
        if (next != end && IsLineBreak(*next)) next = BehindLineBreak(next, end);
        // Every line break becomes "\n".
        std::string text;
        while (next != end) {
            const char* const lineEnd = std::find_if(next, end, IsLineBreak);
            text.append(next, lineEnd);
            next = lineEnd;
            if (next == end) break;
            text += '\n';
            next = BehindLineBreak(next, end);
        }
        value = std::move(text);
        return true;
    }

    static bool HasKeyTwice(const std::vector<Pair>& pairs) {
        std::vector<const Value*> keys;
        for (const auto& [key, value] : pairs) keys.push_back(&key);
        const auto comesFirst = [](const Value* a, const Value* b) {
            if (a->Is<double>() != b->Is<double>()) return a->Is<double>();
            if (a->Is<double>()) return a->As<double>() < b->As<double>();
            return std::get<std::string>(a->Get()) < std::get<std::string>(b->Get());
        };
        std::ranges::sort(keys, comesFirst);
        const auto isSame = [&](const Value* a, const Value* b) { return !comesFirst(a, b); };
        return std::ranges::adjacent_find(keys, isSame) != keys.end();
    }

    // The length that Lua would give. For a list with holes it depends on how Lua searches: first among the
    // elements without keys, and then among the others.
    static int LengthOf(const std::vector<Pair>& pairs, int listed) {
        std::vector<std::int64_t> present;
        for (const auto& [key, value] : pairs) {
            const double number = key.Is<double>() ? key.As<double>() : 0;
            if (number >= 1 && number < 0x1p62 && number == std::trunc(number))
                present.push_back(static_cast<std::int64_t>(number));
        }
        std::ranges::sort(present);
        const auto has = [&](std::int64_t key) { return std::ranges::binary_search(present, key); };
        const auto search = [&](std::int64_t from, std::int64_t to) {
            while (to - from > 1) {
                const std::int64_t middle = (from + to) / 2;
                (has(middle) ? from : to) = middle;
            }
            return static_cast<int>(std::min<std::int64_t>(from, INT_MAX));
        };
        if (listed > 0 && !has(listed)) return listed > 1 && has(listed - 1) ? listed - 1 : search(0, listed);
        if (!has(listed + 1)) return listed;
        std::int64_t from = std::max(listed, 1);
        std::int64_t to = 2 * from;
        for (; has(to); to *= 2) from = to;
        return search(from, to);
    }

    const char* next_;
    const char* const end_;
    const Ref<ILuaSystem>& system_;
    std::vector<Pair> pile_;
    bool isBroken_ = false;
    int levels_ = 0;
    int registers_ = 0;
};

}  // namespace

Ref<ILuaTable> ReadSheet(std::string_view code, const Ref<ILuaSystem>& system) {
    Value table;
    return SheetReader(code, system).ReadChunk(table) ? ObjectOf<ILuaTable>(table) : nullptr;
}

}  // namespace Varnis
