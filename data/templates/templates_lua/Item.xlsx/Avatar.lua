local avatar = {
    _key_ = {"Id", "Part", "Sell", "Weight", "Rate"},
    [4000000001] = {4000000001, 0, {id = 1001, num = 40}, 0.5, 0.125},
    [100000] = {100000, 6, [4] = 1.25, [5] = 1e-3},
}
return avatar
