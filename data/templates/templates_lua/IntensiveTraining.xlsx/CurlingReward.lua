return {
    _key_ = {"Id", "Reward"},
    {1, {{id = 2, num = 40}, {id = 1, num = 60}}},
}
