#pragma once

#include <algorithm>
#include <any>
#include <cstdint>
#include <utility>

#include "framework/core/time/SystemTimeRecoder.h"

namespace Varnis {

template <class T = void>
class TimeExpire;

// A countdown that its owner advances by the elapsed milliseconds, and that tells how far it has come.
template <>
class TimeExpire<void> {
public:
    explicit TimeExpire(std::int32_t totalMS) : totalTimeMS_(totalMS) {}

    // For the owner's own use.
    std::any UserTag;

    // True once the total has passed, and in every later update.
    bool Update(std::int32_t intervalMS) noexcept {
        const std::int64_t sum = std::int64_t{passTimeMS_} + intervalMS;
        passTimeMS_ = static_cast<std::int32_t>(std::min<std::int64_t>(sum, totalTimeMS_));
        return sum >= totalTimeMS_;
    }

    void Reset() noexcept { passTimeMS_ = 0; }
    void Reset(std::int32_t totalTimeMS) noexcept {
        totalTimeMS_ = totalTimeMS;
        passTimeMS_ = 0;
    }
    void End() noexcept { passTimeMS_ = totalTimeMS_; }

    std::int32_t TotalTimeMS() const noexcept { return totalTimeMS_; }
    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }
    // The time left.
    std::int32_t ExpireTimeMS() const noexcept { return totalTimeMS_ - passTimeMS_; }
    bool IsEnd() const noexcept { return passTimeMS_ >= totalTimeMS_; }

    // The part that has passed, up to 1; 1 when there is nothing to wait for.
    float Amount() const noexcept {
        if (totalTimeMS_ == 0) return 1;
        return std::min(1.0f, static_cast<float>(passTimeMS_) / static_cast<float>(totalTimeMS_));
    }

private:
    std::int32_t totalTimeMS_;
    std::int32_t passTimeMS_ = 0;
};

TimeExpire(std::int32_t)->TimeExpire<void>;

// A countdown with a tag of type T.
template <class T>
class TimeExpire : public TimeExpire<void> {
public:
    explicit TimeExpire(std::int32_t totalMS) : TimeExpire<void>(totalMS) {}
    TimeExpire(T tag, std::int32_t totalMS) : TimeExpire<void>(totalMS), Tag(std::move(tag)) {}

    T Tag{};
};

// Measures the elapsed time itself, by TickTimeMS: each update takes the time since the one before it, or
// since construction.
template <class T = void>
class SystemTimeExpire : public TimeExpire<T> {
public:
    using TimeExpire<T>::TimeExpire;

    bool Update() { return TimeExpire<T>::Update(clock_.Update()); }

private:
    SystemTimeRecoder clock_;
};

}  // namespace Varnis
