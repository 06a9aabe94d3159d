#pragma once

#include <cstdint>
#include <string_view>

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A number, with a button to add one and a button to subtract one.
class AddReduceProgress : public Kui::Component {
public:
    // Raised through all parents. Its value is the new number, a std::int64_t.
    static constexpr std::string_view OnNumChange = "OnNumChange";

    std::int64_t Num() const noexcept { return num_; }
    // Does nothing when the number is below 0 or above MaxNum.
    void SetNum(std::int64_t num);
    // A new maximum leaves the current number as it is.
    std::int64_t MaxNum = 0;

protected:
    void Constructed() override;

private:
    std::int64_t num_ = -1;
};

}  // namespace Quen
