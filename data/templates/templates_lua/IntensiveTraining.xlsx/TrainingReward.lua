return {
    _key_ = {"Id", "EasyReward1", "ERewardNum1", "NormalReward1", "NRewardNum1", "HardReward1", "HRewardNum1"},
}
