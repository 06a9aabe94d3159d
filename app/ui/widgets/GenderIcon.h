#pragma once

#include <cstdint>

#include "framework/uikit/nodes/Component.h"

namespace Quen {

class GenderIcon : public Kui::Component {
public:
    // 0 for girls, 1 for boys.
    std::uint32_t Gender() const noexcept { return gender_; }
    void SetGender(std::uint32_t gender) {
        if (gender == gender_) return;
        gender_ = gender;
        Controller("gender")->Select(static_cast<int>(gender));
    }

private:
    std::uint32_t gender_ = 0;
};

}  // namespace Quen
