return {
    _key_ = {"Id", "Type", "StartTimeType", "StartTimeValue", "EndTimeType", "EndTimeValue", "IsEndShow", "EndShowTime", "IsCycle", "IsNatureDay"},

    -- Seven days from when a role was made, for as long as it takes
    {101, 1, 2, 0, 0, 0, false, 0, false, true},

    -- A new player's first week, for as long as it takes
    {102, 2, 2, 0, 0, 0, false, 0, false, true},

    -- Every week anew, from Monday 2024-01-01 on
    {103, 1, 1, 1704067200, 2, 7, false, 0, true, true},

    -- The piggy bank lives as long as the season
    {1001, 5, 3, 0, 3, 0, false, 0, true, false},

    -- Thirty days from when the card was bought
    {2001, 6, 8, 0, 2, 30, false, 0, false, true},
}
