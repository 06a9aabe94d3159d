-- MapType: 1 race, 2 ball game, 3 last ones standing, 4 hunt for points. MapComplete is 1 and the points that pass.
return {
    _key_ = {"Id", "Name", "Des", "MapId", "TimeLim", "Hint", "MapType", "Star", "RandomPic", "CameraTime", "IsDisplay", "BGM", "AISuitability", "MapComplete", "TeamDes"},
    {1001, "map_1001", "map_1001_rule", "Meadow", 90, "map_1001_guide", 1, 2, "course-cloud-bounce", 4, 1, {"race"}, 1, {}},
    {1002, "map_1002", "map_1002_rule", "MillRace", 180, "map_1002_guide", 1, 4, "course-hammer-works", 5, 1, {"race"}, 1, {}},
    {1003, "map_1003", "map_1003_rule", "Promenade", 60, "map_1003_guide", 1, 1, "course-windmill-lane", 3, 0, {"race"}, 0, {}},
    {1004, "map_1004", "map_1004_rule", "Course", 45, "map_1004_guide", 1, 1, "course-rainbow-slide", 3, 0, {"race"}, 0, {}},
    {1005, "map_1005", "map_1005_rule", "MillRace", 75, "map_1005_guide", 1, 5, "course-running-late", 3, 1, {"race"}, 1, {}},
    {1006, "map_1006", "map_1006_rule", "WindmillLane", 180, "map_1006_guide", 1, 2, "course-windmill-lane", 5, 1, {"race"}, 1, {}},
    {1011, "map_1011", "map_1011_rule", "SeaOfClouds", 180, "map_1011_guide", 1, 1, "course-sea-of-clouds", 5, 1, {"race"}, 1, {}},
    {1014, "map_1014", "map_1014_rule", "OldLighthouse", 180, "map_1014_guide", 1, 4, "course-old-lighthouse", 5, 1, {"race"}, 1, {}},
    {1031, "map_1031", "map_1031_rule", "FirstSteps", 180, "map_1031_guide", 1, 1, "course-first-steps", 3, 0, {"race"}, 0, {}},
    {2001, "map_2001", "map_2001_rule", "IceRink", 150, "map_2001_guide", 2, 3, "course-curling-square", 4, 0, {"race"}, 1, {}, "map_2001_team"},
    {2002, "map_2002", "map_2002_rule", "IceRink", 80, "map_2002_guide", 2, 4, "course-big-ball-brawl", 3, 0, {"race"}, 1, {}, "map_2002_team"},
    {3001, "map_3001", "map_3001_rule", "FruitMarket", 120, "map_3001_guide", 3, 3, "course-fruit-market", 4, 0, {"race"}, 1, {}},
    {3002, "map_3002", "map_3002_rule", "FruitMarket", 120, "map_3002_guide", 3, 4, "course-closing-time", 3, 0, {"race"}, 1, {}},
    {4001, "map_4001", "map_4001_rule", "Orchard", 120, "map_4001_guide", 4, 2, "course-orchard-hop", 4, 0, {"race"}, 1, {1, 60}},
    {4002, "map_4002", "map_4002_rule", "Orchard", 120, "map_4002_guide", 4, 4, "course-star-harvest", 3, 0, {"race"}, 1, {1, 150}},
}
