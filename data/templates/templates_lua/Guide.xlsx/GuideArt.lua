-- Alignment 1 keeps the distance from the right or the lower edge, and 2 that from the middle.
return {
    _key_ = {"Id", "Type", "Position", "Alignment", "Angel", "Scale", "Tips", "Res"},
    {21, 1, {300, 560}, {0, 1}, 90, 1, "", "guide_arrow"},
    {22, 3, {620, 112}, {2, 0}, 0, 1, "guide_move", "guide_coach"},
    {31, 1, {1180, 520}, {1, 1}, 0, 1, "", "guide_arrow"},
    {32, 3, {620, 112}, {2, 0}, 0, 1, "guide_camera", "guide_coach"},
    {41, 1, {1680, 560}, {1, 1}, 90, 1, "", "guide_arrow"},
    {42, 3, {620, 112}, {2, 0}, 0, 1, "guide_jump", "guide_coach"},
    {51, 1, {1680, 560}, {1, 1}, 90, 1, "", "guide_arrow"},
    {52, 3, {620, 112}, {2, 0}, 0, 1, "guide_dive", "guide_coach"},
    {62, 3, {620, 112}, {2, 0}, 0, 1, "guide_edge", "guide_coach"},
    {72, 3, {620, 112}, {2, 0}, 0, 1, "guide_eyes", "guide_coach"},
    {82, 3, {620, 112}, {2, 0}, 0, 1, "guide_finish", "guide_coach"},
}
