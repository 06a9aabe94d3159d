-- Reward comes at once, and four more places for saved outfits with it; the daily gift is a task.
return {
    _key_ = {"Id", "Name", "RechargeId", "Reward", "SpItemTpye", "SpValue"},
    {2001, "activity_2001", 2001, {{id = 3, num = 300}}, {1}, {4}},
}
