return {
    _key_ = {"Id", "Name", "LevelPoints", "LinePoints", "MapBackground", "MedalReward"},
    {1, "story_title", {101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 111}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, {"island-west", "island-middle", "island-east"}, {1, 2, 3, 4, 5, 6, 7}},
}
