#pragma once

#include "app/core/IArgs.h"

namespace Quen {

struct ClubWndArgs final : IArgs {
    // The pages of the window.
    enum class ClubWndOpenType {
        Overview,
        Quest,
        Member,
        Rank,
        JoinClub,
        CreateClub,
        ChangeLogo,
        ApplyList,
        ClubDetail,
        ModifyInfo,
        ClubMatch
    };

    explicit ClubWndArgs(ClubWndOpenType type = ClubWndOpenType::Overview) : OpenType(type) {}

    ClubWndOpenType OpenType;
};

}  // namespace Quen
