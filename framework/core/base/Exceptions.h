#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Varnis {

// The root of every error that this system raises. It carries a text, the call stack of the place that made
// it, and perhaps the error that caused it (its inner exception).
class Exception : public std::exception {
public:
    explicit Exception(std::string message, std::exception_ptr inner = nullptr);

    const char* what() const noexcept override { return message_->c_str(); }
    const std::string& Message() const noexcept { return *message_; }

    // Null when nothing caused this error.
    const std::exception_ptr& Inner() const noexcept { return inner_; }

    // One line per call, innermost first; empty when stacks are switched off.
    std::string StackTrace() const;

    // How many calls a new exception remembers; 0 switches stacks off. The default is 32.
    static void SetStackDepth(int frames) noexcept;

protected:
    // For errors that serve as results and are made by the thousand: they store no call stack.
    struct WithoutStack {};
    Exception(WithoutStack, std::string message, std::exception_ptr inner);

private:
    // Shared, because the language may copy an exception where a failing copy would end the process.
    std::shared_ptr<const std::string> message_;
    std::exception_ptr inner_;
    std::shared_ptr<const std::vector<void*>> stack_;
};

// Callers tell these classes apart by their types; each adds only its name and its default text. Other
// libraries use DEFINE_EXCEPTION as well.
#define DEFINE_EXCEPTION(NAME, BASE, TEXT)                                            \
    class NAME : public BASE {                                                        \
    public:                                                                           \
        explicit NAME(std::string message = TEXT, std::exception_ptr inner = nullptr) \
            : BASE(std::move(message), std::move(inner)) {}                           \
    }

DEFINE_EXCEPTION(ArgumentException, Exception, "Value does not fall within the expected range.");
DEFINE_EXCEPTION(ArgumentNullException, ArgumentException, "Value cannot be null.");
DEFINE_EXCEPTION(DuplicateKeyException, ArgumentException,
                 "An item with the same key has already been added.");
DEFINE_EXCEPTION(KeyNotFoundException, Exception, "The given key was not present in the dictionary.");
DEFINE_EXCEPTION(NullReferenceException, Exception, "Object reference not set to an instance of an object.");
DEFINE_EXCEPTION(InvalidCastException, Exception, "Specified cast is not valid.");
DEFINE_EXCEPTION(IndexOutOfRangeException, Exception, "Index was outside the bounds of the collection.");
DEFINE_EXCEPTION(InvalidOperationException, Exception, "Operation is not valid due to the current state.");
DEFINE_EXCEPTION(ObjectDisposedException, InvalidOperationException, "Cannot access a disposed object.");
DEFINE_EXCEPTION(NotSupportedException, Exception, "Specified method is not supported.");
DEFINE_EXCEPTION(OperationCanceledException, Exception, "The operation was canceled.");
DEFINE_EXCEPTION(TimeoutException, Exception, "The operation has timed out.");
DEFINE_EXCEPTION(FormatException, Exception, "Input was not in a correct format.");
DEFINE_EXCEPTION(ArithmeticException, Exception, "Overflow or underflow in the arithmetic operation.");
DEFINE_EXCEPTION(OverflowException, ArithmeticException, "Arithmetic operation resulted in an overflow.");
DEFINE_EXCEPTION(DivideByZeroException, ArithmeticException, "Attempted to divide by zero.");
DEFINE_EXCEPTION(IOException, Exception, "I/O error occurred.");
DEFINE_EXCEPTION(EOFException, IOException, "Attempted to read past the end of the stream.");
// Data that contradicts itself or its checksum, such as a damaged gzip member.
DEFINE_EXCEPTION(InvalidDataException, IOException, "Found invalid data while decoding.");

}  // namespace Varnis
