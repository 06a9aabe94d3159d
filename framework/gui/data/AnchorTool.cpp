#include "framework/gui/data/AnchorTool.h"

#include "framework/core/util/TextUtils.h"

namespace Varnis::GUI::Data::AnchorTool {

using enum Display::Anchor;

Display::Anchor FromString(std::string_view text) {
    const auto parts = CUtils::Split(text, '_');
    const std::string_view side = parts.front(), height = parts.back();
    return (side == "L"   ? ANCHOR_LEFT
            : side == "R" ? ANCHOR_RIGHT
                          : ANCHOR_HCENTER) |
           (height == "T"   ? ANCHOR_TOP
            : height == "B" ? ANCHOR_BOTTOM
                            : ANCHOR_VCENTER);
}

Display::Anchor FromTextAnchor(TextAnchor anchor) {
    const EnumMember* const member = TypeOf<TextAnchor>().MemberOf(static_cast<std::int64_t>(anchor));
    return FromString(member != nullptr ? member->Name : std::string_view());
}

}  // namespace Varnis::GUI::Data::AnchorTool
