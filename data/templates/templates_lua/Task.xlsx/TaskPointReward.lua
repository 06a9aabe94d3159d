-- Type 1 is the wheel, which costs its item; 2 are gifts for whoever has so many points.
return {
    _key_ = {"Id", "Type", "DropId", "FlagID", "CostItem"},
    {7001, 2, 7001, "wPointGift_7001", {id = 6, num = 20}},
    {7002, 2, 7002, "wPointGift_7002", {id = 6, num = 40}},
    {7003, 2, 7003, "wPointGift_7003", {id = 6, num = 60}},
    {7004, 2, 7004, "wPointGift_7004", {id = 6, num = 100}},
    {7101, 1, 7101, "dWheel", {id = 8, num = 20}},
}
