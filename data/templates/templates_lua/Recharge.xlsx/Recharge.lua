-- What is paid with money: yuan in Value, diamonds in Award. FirstAward is the gift that comes with the first
-- top-up of all. Activities have their number as their key.
return {
    _key_ = {"Id", "Icon", "Show", "Name", "ProductId", "Currency", "Value", "Award", "FirstAward", "Type", "RewardId"},
    {901, "top-up-60", true, "top_up_60", "diamonds_60", "60", 6, 60, 2104, 1},
    {902, "top-up-180", true, "top_up_180", "diamonds_180", "180", 18, 180, 2104, 1},
    {903, "top-up-300", true, "top_up_300", "diamonds_300", "300", 30, 300, 2104, 1},
    {904, "top-up-680", true, "top_up_680", "diamonds_680", "680", 68, 680, 2104, 1},
    {905, "top-up-1280", true, "top_up_1280", "diamonds_1280", "1280", 128, 1280, 2104, 1},
    {906, "top-up-3280", true, "top_up_3280", "diamonds_3280", "3280", 328, 3280, 2104, 1},
    {1001, "piggy-bank", false, "activity_1001", "1001", "1", 18, 0, 0, 5, 1001},
    {2001, "crown", false, "activity_2001", "2001", "1", 30, 300, 0, 6},
}
