#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <utility>

#include "framework/core/base/Throw.h"

namespace Varnis {

// How many elements an array of these lengths has. A negative length raises ArgumentException, more elements
// than an int counts raise OverflowException.
inline int CountOfElements(std::span<const int> lengths) {
    if (std::any_of(lengths.begin(), lengths.end(), [](int length) { return length < 0; }))
        Throw<ArgumentException>("The length of an array is below 0.");
    if (std::find(lengths.begin(), lengths.end(), 0) != lengths.end()) return 0;
    std::int64_t count = 1;
    for (const int length : lengths) {
        count *= length;
        if (count > std::numeric_limits<int>::max()) Throw<OverflowException>();
    }
    return static_cast<int>(count);
}

// A rectangular array of fixed lengths, filled with T's default. In memory the last index varies fastest.
//
//     Array2D<int> cells(width, height);
//     cells(x, y) = 1;
//
// An index outside its dimension raises IndexOutOfRangeException.
template <class T, std::size_t Rank>
class ArrayND {
public:
    using ValueType = T;
    using Indices = std::array<int, Rank>;

    // Every length is 0.
    ArrayND() = default;
    explicit ArrayND(const Indices& lengths) : lengths_(lengths) {
        cells_ = std::make_unique<T[]>(static_cast<std::size_t>(CountOfElements(lengths)));
    }
    template <std::convertible_to<int>... Lengths>
    requires(sizeof...(Lengths) == Rank) explicit ArrayND(Lengths... lengths)
        : ArrayND(Indices{static_cast<int>(lengths)...}) {}

    ArrayND(const ArrayND& other) : ArrayND(other.lengths_) {
        std::ranges::copy(other.AsSpan(), cells_.get());
    }
    ArrayND(ArrayND&& other) noexcept
        : lengths_(std::exchange(other.lengths_, {})), cells_(std::move(other.cells_)) {}
    ArrayND& operator=(ArrayND other) noexcept {
        std::swap(lengths_, other.lengths_);
        cells_.swap(other.cells_);
        return *this;
    }
    ~ArrayND() = default;

    const Indices& Lengths() const noexcept { return lengths_; }
    int Length(std::size_t dimension) const { return lengths_.at(dimension); }
    int Count() const noexcept { return static_cast<int>(Size()); }

    template <std::convertible_to<int>... Index>
    requires(sizeof...(Index) == Rank) T& operator()(Index... index) {
        return cells_[FlatIndex({static_cast<int>(index)...})];
    }
    template <std::convertible_to<int>... Index>
    requires(sizeof...(Index) == Rank) const T& operator()(Index... index) const {
        return cells_[FlatIndex({static_cast<int>(index)...})];
    }

    // An array of one dimension is also read like a list.
    T& operator[](int index) requires(Rank == 1) { return (*this)(index); }
    const T& operator[](int index) const requires(Rank == 1) { return (*this)(index); }

    // All elements, the last index varying fastest.
    std::span<T> AsSpan() noexcept { return {cells_.get(), Size()}; }
    std::span<const T> AsSpan() const noexcept { return {cells_.get(), Size()}; }
    auto begin() noexcept { return AsSpan().begin(); }
    auto end() noexcept { return AsSpan().end(); }
    auto begin() const noexcept { return AsSpan().begin(); }
    auto end() const noexcept { return AsSpan().end(); }

private:
    std::size_t Size() const noexcept {
        std::size_t size = 1;
        for (const int length : lengths_) size *= static_cast<std::size_t>(length);
        return size;
    }
    std::size_t FlatIndex(const Indices& indices) const {
        std::size_t flat = 0;
        for (std::size_t i = 0; i < Rank; ++i) {
            if (indices[i] < 0 || indices[i] >= lengths_[i]) Throw<IndexOutOfRangeException>();
            flat = flat * static_cast<std::size_t>(lengths_[i]) + static_cast<std::size_t>(indices[i]);
        }
        return flat;
    }

    Indices lengths_{};
    std::unique_ptr<T[]> cells_;
};

template <class T>
using Array = ArrayND<T, 1>;
template <class T>
using Array2D = ArrayND<T, 2>;
template <class T>
using Array3D = ArrayND<T, 3>;

}  // namespace Varnis
