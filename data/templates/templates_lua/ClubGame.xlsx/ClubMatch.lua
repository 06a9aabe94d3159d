return {
    _key_ = {"Id", "Des", "OpenType", "OpenDate", "Opportunity", "Flag"},
    {1, "club_match_1", 1, {1, 2, 3, 4, 5, 6, 7}, 5, "dClubMatch_1"},
    {2, "club_match_2", 1, {1, 2, 3, 4, 5, 6, 7}, 3, "dClubMatch_2"},
}
