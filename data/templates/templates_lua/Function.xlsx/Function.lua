-- What has no row is open from the start. Type 1 hides the button, 2 shows it locked.
return {
    _key_ = {"Id", "UITag", "ButtomName", "Level", "Segment", "IsNeedVip", "Type", "IsNeedPop", "Tips", "ShowUITag"},
    {1, "RaceMode", "Content/RacingBtn", 2, 0, 0, 2, 1, "再跑一局，就能和表赛跑。", "TimingRace"},
    {2, "RaceMode", "Content/RankingBtn", 3, 0, 0, 2, 1, "升到3级，就能爬段位。", "RankingRace"},
    {3, "HUD", "btn_prixGame", 4, 0, 0, 2, 1, "升到4级，奖杯就等着你。", "PrixGame"},
    {4, "HUD", "btn_ztc", 10, 0, 0, 1, 1, "升到10级，再来领决赛车票。", "PrixztcRegister"},
}
