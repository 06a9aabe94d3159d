-- Whoever has saved Target piggy coins gets Drop for Target x Discount / 10 yuan.
return {
    _key_ = {"Id", "Icon", "Target", "RewardId", "Discount", "RechargeId", "Drop", "Des"},
    {1001, "piggy-bank", 60, 12, 3, 1001, 1001, "activity_1001_line"},
}
