#pragma once

#include <cstdint>
#include <string_view>

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A number with a button for one more and one for one less.
class AddReduceProgress : public Kui::Component {
public:
    // An event that goes to all parents, with the new number as its value (std::int64_t).
    static constexpr std::string_view OnNumChange = "OnNumChange";

    std::int64_t Num() const noexcept { return num_; }
    // Numbers below 0 or beyond MaxNum change nothing.
    void SetNum(std::int64_t num);
    // Changes no number that is there already.
    std::int64_t MaxNum = 0;

protected:
    void Constructed() override;

private:
    std::int64_t num_ = -1;
};

}  // namespace Quen
