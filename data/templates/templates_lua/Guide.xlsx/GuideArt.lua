-- Alignment 1 keeps the distance from the right or the lower edge, and 2 that from the middle. Type 3 says its tip; what
-- goes by the player's device has its words itself.
return {
    _key_ = {"Id", "Type", "Position", "Alignment", "Angel", "Scale", "Tips", "Res"},
    {21, 1, {276, 504}, {0, 1}, 90, 1, "", "guide_arrow"},
    {22, 1, {620, 24}, {2, 0}, 0, 1, "", "guide_run"},
    {31, 1, {1120, 620}, {2, 0}, 0, 1, "", "guide_swipe"},
    {32, 1, {620, 24}, {2, 0}, 0, 1, "", "guide_look"},
    {41, 1, {1808, 630}, {1, 1}, 90, 1, "", "guide_arrow"},
    {42, 1, {620, 24}, {2, 0}, 0, 1, "", "guide_jump"},
    {52, 1, {620, 24}, {2, 0}, 0, 1, "", "guide_dive"},
    {62, 3, {620, 24}, {2, 0}, 0, 1, "guide_edge", "guide_coach"},
    {72, 3, {620, 24}, {2, 0}, 0, 1, "guide_eyes", "guide_coach"},
    {82, 3, {620, 24}, {2, 0}, 0, 1, "guide_finish", "guide_coach"},
}
