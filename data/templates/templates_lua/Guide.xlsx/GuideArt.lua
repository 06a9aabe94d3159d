-- Alignment 1 keeps the distance from the right or the lower edge.
return {
    _key_ = {"Id", "Type", "Position", "Alignment", "Angel", "Scale", "Tips", "Res"},
    {21, 1, {300, 560}, {0, 1}, 90, 1, "", "guide_arrow"},
    {22, 3, {700, 200}, {0, 0}, 0, 1, "guide_move", "guide_tip"},
    {31, 1, {1180, 520}, {1, 1}, 0, 1, "", "guide_arrow"},
    {32, 3, {700, 200}, {0, 0}, 0, 1, "guide_camera", "guide_tip"},
    {41, 1, {1680, 560}, {1, 1}, 90, 1, "", "guide_arrow"},
    {42, 3, {700, 200}, {0, 0}, 0, 1, "guide_jump", "guide_tip"},
    {51, 1, {1680, 560}, {1, 1}, 90, 1, "", "guide_arrow"},
    {52, 3, {700, 200}, {0, 0}, 0, 1, "guide_dive", "guide_tip"},
    {62, 3, {700, 200}, {0, 0}, 0, 1, "guide_edge", "guide_tip"},
    {72, 3, {700, 200}, {0, 0}, 0, 1, "guide_eyes", "guide_tip"},
    {82, 3, {700, 200}, {0, 0}, 0, 1, "guide_finish", "guide_tip"},
}
