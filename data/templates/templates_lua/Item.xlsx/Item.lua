return {
    _key_ = {"Id", "Name", "Des", "Quality", "AutoUse", "Sex", "reward", "ItemTime", "price", "Icon"},
    [1001] = {1001, "金币", "Coins for the shop", 0, false, 2, {}, 0, {}, "coin"},
    [2007] = {2007, "Party hat", "Worn by those who win", 3, false, 2, {}, 0, {{id = 1001, num = 300}}, "party-hat"},
    [2003] = {2003, "Blue jacket", "", 2, false, 1, {}, 604800, {{id = 1001, num = 1200}, {id = 1002, num = 5}}, "outfit"},
    [4001] = {4001, "Gift bag", "Opens by itself", 1, true, 2, {{id = 1001, num = 50}, {id = 2007, num = 1}}, 0},
}
