-- For each member, on Sunday.
return {
    _key_ = {"Id", "Rank1", "Rank2", "Reward"},
    {1, 1, 1, {{id = 3, num = 60}, {id = 4, num = 5}, {id = 9, num = 300}}},
    {2, 2, 2, {{id = 3, num = 40}, {id = 4, num = 4}, {id = 9, num = 200}}},
    {3, 3, 3, {{id = 3, num = 30}, {id = 4, num = 3}, {id = 9, num = 150}}},
    {4, 4, 10, {{id = 3, num = 20}, {id = 4, num = 2}, {id = 9, num = 100}}},
    {5, 11, 50, {{id = 3, num = 10}, {id = 4, num = 1}, {id = 9, num = 60}}},
    {6, 51, 100, {{id = 2, num = 500}, {id = 9, num = 40}}},
    {7, 101, 1000, {{id = 2, num = 300}, {id = 9, num = 20}}},
}
