-- Who plays with whom, by level and rating. After each wait so many of the places belong to bots, which keeps a
-- first race from waiting longer than a few seconds.
return {
    _key_ = {"Id", "Level", "Elo", "InsertAI", "WaitTime", "RankWaitTime", "RankRange1", "RankRange2", "BotLim", "EnterNum", "MatchMapId"},
    {1, {1, 2}, {-1000000, 1000000}, {16, 31, 31}, {2, 2, 2}, {2, 2, 2}, {0, 0}, {0, 0}, 31, 32, {11, 12, 13}},
    {2, {3, 9999}, {-1000000, 849}, {8, 20, 31}, {3, 3, 3}, {4, 4, 4}, {100, 100}, {200, 200}, 31, 32, {1, 2, 3}},
    {3, {3, 9999}, {850, 1949}, {6, 18, 31}, {4, 4, 4}, {6, 6, 6}, {100, 150}, {200, 300}, 31, 32, {1, 2, 3}},
    {4, {3, 9999}, {1950, 1000000}, {4, 16, 31}, {5, 5, 5}, {8, 8, 8}, {200, 500}, {400, 1000}, 31, 32, {1, 2, 3}},
}
