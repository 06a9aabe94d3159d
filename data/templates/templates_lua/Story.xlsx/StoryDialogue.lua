-- "s%" stands for the number.
return {
    _key_ = {"Id", "Info"},
    {1, "cond_finish"},
    {2, "cond_time"},
    {3, "cond_rank"},
    {4, "cond_fall"},
    {5, "cond_dry"},
    {6, "cond_hit"},
    {10, "cond_no_bounce"},
    {11, "cond_score"},
    {12, "cond_first"},
    {13, "cond_never_last"},
    {14, "cond_score_time"},

    -- What a place waits for
    {21, "open_level"},
    {22, "open_rank"},
    {102, "place_102_open"},
    {103, "place_103_open"},
    {104, "place_104_open"},
    {105, "place_105_open"},
    {106, "place_106_open"},
    {107, "place_107_open"},
    {108, "place_108_open"},
    {109, "place_109_open"},
    {110, "place_110_open"},
    {111, "place_111_open"},
}
