-- ChallengeTime is how often a day.
return {
    _key_ = {"Id", "Des", "OpenType", "OpenDate", "OpenDes", "Difficulty1", "Difficulty2", "Difficulty3", "ChallengeTime", "TimeLimit", "BuyRes", "Price", "BannerName"},
    {2, "training_2", 1, {1, 2, 3, 4, 5, 6, 7}, "open_every_day", 1, 2, 3, 3, 180, 2, {50, 100, 150}, "curling-duel"},
}
