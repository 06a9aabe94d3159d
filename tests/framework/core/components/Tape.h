/*
 * Records each archive call of an object as a name and a value, so that the same io method can be
 * run again to read them. Of does the writing and then switches the tape to reading; from there
 * Pass takes the entries in order. The position is not set back, so one tape plays through once.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// An archive that records the operations of a writer and plays them back to a reader.
class Tape {
public:
    template <class T>
    static Tape Of(T& written) {
        Tape tape;
        written.io(tape);
        tape.reading_ = true;
        return tape;
    }

    void U8(std::uint8_t& value) { Pass("U8", value); }
    void S16(std::int16_t& value) { Pass("S16", value); }
    void S32(std::int32_t& value) { Pass("S32", value); }
    void S64(std::int64_t& value) { Pass("S64", value); }
    void RawData(Value& value) { Pass("RawData", value); }

    template <class T, class Each>
    void List(std::vector<T>& list, Each each) {
        auto count = static_cast<std::int32_t>(list.size());
        // Writing records the size and the resize below changes nothing. Reading replaces count,
        // so the list has its recorded length before the items are read.
        Pass("List", count);
        list.resize(count);
        for (T& item : list) each(item);
    }

    // Returns the operations with their values, such as "List 1; U8 3; RawData 5; RawData ".
    std::string Text() const {
        std::string text;
        for (const auto& [operation, value] : operations_) {
            if (!text.empty()) text += "; ";
            text += operation + " " + value.ToString();
        }
        return text;
    }

    // Shortens the recording, so that a reader asking for more than is left gets an EOFException.
    void CutAfter(std::size_t operations) { operations_.resize(operations); }

private:
    template <class T>
    void Pass(const char* operation, T& value) {
        if (!reading_) {
            operations_.emplace_back(operation, Value(value));
            return;
        }
        if (next_ == operations_.size()) throw EOFException();
        const auto& [recorded, content] = operations_[next_++];
        // The position has already moved past the entry here, and value keeps what it had.
        if (recorded != operation) throw FormatException(recorded + " is read as " + operation);
        value = content.template As<T>();
    }

    std::vector<std::pair<std::string, Value>> operations_;
    std::size_t next_ = 0;
    bool reading_ = false;
};

}  // namespace Varnis
