-- By RankingType. Duration is in days, 0 for ever; LeaderboardDisplay says how many places one sees.
return {
    _key_ = {"Id", "Type", "OpeningType", "OpeningTime", "Duration", "AutomaticAward", "LeaderboardDisplay", "Email"},

    -- Rank, level, trophy points, likes, likes of this week
    {0, 0, 1, 0, 0, 0, 100},
    {1, 1, 1, 0, 0, 0, 100},
    {2, 2, 1, 0, 0, 0, 100},
    {3, 3, 1, 0, 0, 0, 100},
    {4, 4, 1, 0, 7, 0, 100},

    -- Cups
    {10011, 10011, 1, 0, 1, 1, 50, 3},
    {20012, 20012, 1, 0, 1, 1, 50, 3},
    {20023, 20023, 1, 0, 7, 1, 50, 3},
    {20034, 20034, 1, 0, 30, 1, 50, 3},
    {30012, 30012, 1, 0, 1, 1, 50, 3},
    {30112, 30112, 1, 0, 1, 1, 50, 3},
    {30212, 30212, 1, 0, 1, 1, 50, 3},
}
