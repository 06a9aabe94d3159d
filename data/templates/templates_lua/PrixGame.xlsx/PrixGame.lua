-- OpenTime is in UTC, noon in the town at four; -1 is all day. One of the last three is always open, and none is open
-- when the day ends for the prizes, at 16:00.
-- Settle: 1 for the classic cup, 2 by the day, 3 by the week, 4 by the month. Opportunity -1 is as often as one likes.
return {
    _key_ = {"Id", "Des", "PrixStartTime", "PrixEndTime", "PrixType", "OpenTime", "OpenDate", "Settle", "SettleTime", "Opportunity", "Ticket", "Number", "Banner1", "Banner2", "Map", "OpportunityFlag", "pointsFlag"},
    {1001, "经典大奖赛", "1704067200", "4102444799", 1, "-1", {1, 2, 3, 4, 5, 6, 7}, {1}, {"00:00"}, -1, 2, 50, "cup-classic", "cup-classic-page", 1001, "dPrixTries_1001", "fPrixPoints_1001"},
    {2001, "小蜜蜂杯", "1704067200", "4102444799", 2, "-1", {1, 2, 3, 4, 5, 6, 7}, {2}, {"00:00"}, 3, 2, 60, "cup-bee", "cup-bee-page", 2001, "dPrixTries_2001", "fPrixPoints_2001"},
    {2002, "周末玩具杯", "1704067200", "4102444799", 3, "-1", {1, 2, 3, 4, 5, 6, 7}, {3}, {"00:00"}, 3, 10, 1, "cup-weekend", "cup-weekend-page", 2002, "dPrixTries_2002", "fPrixPoints_2002"},
    {2003, "满月大礼杯", "1704067200", "4102444799", 4, "-1", {1, 2, 3, 4, 5, 6, 7}, {4}, {"00:00"}, 3, 10, 1, "cup-moon", "cup-moon-page", 2003, "dPrixTries_2003", "fPrixPoints_2003"},
    {3001, "午间快跑赛", "1704067200", "4102444799", 5, "00:00-08:00", {1, 2, 3, 4, 5, 6, 7}, {2}, {"00:00"}, 5, 2, 30, "cup-noon", "cup-noon-page", 3001, "dPrixTries_3001", "fPrixPoints_3001"},
    {3011, "下午茶冰壶", "1704067200", "4102444799", 6, "08:00-16:00", {1, 2, 3, 4, 5, 6, 7}, {2}, {"00:00"}, 5, 2, 30, "cup-tea", "cup-tea-page", 3011, "dPrixTries_3011", "fPrixPoints_3011"},
    {3021, "月光摘星赛", "1704067200", "4102444799", 7, "16:00-00:00", {1, 2, 3, 4, 5, 6, 7}, {2}, {"00:00"}, 5, 2, 30, "cup-harvest", "cup-harvest-page", 3021, "dPrixTries_3021", "fPrixPoints_3021"},
}
