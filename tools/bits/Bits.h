#pragma once

#include <array>
#include <bit>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>

namespace Varnis {

// Calls functions with a fixed series of arguments, including special values. Prints a hash of all results
// for each function.
class Bits {
public:
    // Only functions whose name begins with `shown` run. Unless it is empty, each of their calls is printed,
    // too.
    explicit Bits(std::string_view shown) : shown_(shown) {}

    // Arguments and results are numbers, enumerations, and types that consist of nothing but floats: vectors,
    // boxes, arrays of them. A lambda brings any other function into this form. What a function writes into
    // its arguments counts as its result, too.
    template <class Function>
    void Add(std::string_view name, Function function) {
        Run(name, std::function(function));
    }

private:
    static constexpr int Calls = 10000;

    template <class Result, class... Arguments>
    void Run(std::string_view name, const std::function<Result(Arguments...)>& function) {
        if (!name.starts_with(shown_)) return;
        random_ = 1;
        hash_ = 0;
        for (int call = 0; call < Calls; ++call) {
            // Every other call gets ordinary numbers only.
            special_ = call % 2 == 0;
            // Braces ensure that the arguments are made from left to right.
            std::tuple<std::remove_cvref_t<Arguments>...> arguments{
                Next<std::remove_cvref_t<Arguments>>()...};
            std::apply([this](const auto&... argument) { (this->Write(argument), ...); }, arguments);
            WriteText("-> ");
            if constexpr (std::is_void_v<Result>) {
                std::apply(function, arguments);
            } else {
                Write(std::apply(function, arguments));
            }
            std::apply(
                [this](const auto&... argument) {
                    (this->template WriteIfChanged<Arguments>(argument), ...);
                },
                arguments);
            WriteText("\n");
        }
        PrintHash(name);
    }

    template <class T>
    T Next() {
        if constexpr (std::floating_point<T>) {
            return NextFloat();
        } else if constexpr (std::integral<T>) {
            return static_cast<T>(NextInteger());
        } else {
            std::array<float, sizeof(T) / sizeof(float)> floats;
            for (float& number : floats) number = NextFloat();
            return std::bit_cast<T>(floats);
        }
    }

    template <class T>
    void Write(const T& value) {
        if constexpr (std::floating_point<T>) {
            WriteFloat(value);
        } else if constexpr (std::integral<T> || std::is_enum_v<T>) {
            WriteInteger(static_cast<std::int64_t>(value));
        } else {
            for (const float number : std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(value))
                WriteFloat(number);
        }
    }

    template <class Argument, class T>
    void WriteIfChanged(const T& value) {
        if constexpr (std::is_lvalue_reference_v<Argument> &&
                      !std::is_const_v<std::remove_reference_t<Argument>>)
            Write(value);
    }

    void PrintHash(std::string_view name) const;
    std::uint32_t NextRandom();
    float NextFloat();
    std::int32_t NextInteger();
    void WriteFloat(float value);
    void WriteFloat(double value);
    void WriteInteger(std::int64_t value);
    void WriteText(std::string_view text) const;
    void Hash(std::uint64_t value);

    std::string shown_;
    bool special_ = false;
    std::uint64_t random_ = 0;
    std::uint64_t hash_ = 0;
};

// The functions that are compared. Each area has a file of its own.
void GemoBits(Bits& bits);
void ShapesBits(Bits& bits);
void ValuesBits(Bits& bits);
void VolumesBits(Bits& bits);

}  // namespace Varnis
