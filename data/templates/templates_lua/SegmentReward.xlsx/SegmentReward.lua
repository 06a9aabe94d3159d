-- Once, for whoever gets there.
return {
    _key_ = {"Id", "NeedRank", "ItemId", "Count", "Flag"},
    {1, 1, 2, "500", "fSegmentReward_1"},
    {4, 4, 4, "3", "fSegmentReward_4"},
    {7, 7, 4003, "1", "fSegmentReward_7"},
    {11, 11, 3, "60", "fSegmentReward_11"},
    {15, 15, 4005, "1", "fSegmentReward_15"},
    {20, 20, 4006, "1", "fSegmentReward_20"},
}
