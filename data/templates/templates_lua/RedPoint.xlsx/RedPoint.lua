-- Badges. Type 1 follows a flag, 2 its children, 3 a rule of the program that goes by the tag.
return {
    _key_ = {"Id", "Type", "Tag", "Res", "Offset", "Flag", "Path", "ChildRedPointId"},

    -- Found out by the program
    {101, 3, "TaskDaily", "red_dot", {0, 0}},
    {102, 3, "TaskWeek", "red_dot", {0, 0}},
    {103, 3, "TaskLevel", "red_dot", {0, 0}},
    {104, 3, "TaskTurnTable", "red_dot", {0, 0}},
    {105, 3, "AchievementPointTask", "red_dot", {0, 0}},
    {106, 3, "AchievementCGWTask", "red_dot", {0, 0}},
    {107, 3, "AchievementSCJTask", "red_dot", {0, 0}},
    {108, 3, "AchievementSJDRTask", "red_dot", {0, 0}},
    {109, 3, "AchievementQTTask", "red_dot", {0, 0}},
    {110, 3, "ClubTask", "red_dot", {0, 0}},
    {111, 3, "Email", "red_dot", {0, 0}},
    {112, 3, "MonthCardPage", "red_dot", {0, 0}},
    {113, 3, "GachaTicket", "red_dot", {0, 0}},
    {114, 3, "WardrobeNewCloth", "red_dot", {0, 0}},
    {115, 3, "WardrobeNewFace", "red_dot", {0, 0}},
    {116, 3, "WardrobeNewItem", "red_dot", {0, 0}},
    {121, 3, "WardrobeNewGift", "red_dot", {0, 0}},
    {117, 3, "RoleInfoHead", "red_dot", {0, 0}},
    {118, 3, "RoleInfoHeadFrame", "red_dot", {0, 0}},
    {119, 3, "RoleInfoNewCard", "red_dot", {0, 0}},
    {120, 3, "RoleInfoNewTitle", "red_dot", {0, 0}},
    {122, 3, "Activity101", "red_dot", {0, 0}},
    {123, 3, "Activity102", "red_dot", {0, 0}},
    {124, 3, "Activity103", "red_dot", {0, 0}},
    {125, 3, "RankReward", "red_dot", {0, 0}},

    -- Without one of these, a step of the tutorial is left out
    {131, 3, "Guide1201", "red_dot", {0, 0}, 0, "", {114, 115}},
    -- A step that leads to a present also lasts as long as one of these
    {132, 3, "Present1101", "red_dot", {0, 0}, 0, "", {122}},

    -- In the town, while one of their children shows
    {1, 2, "HUD", "red_dot", {62, -6}, 0, "btn_quest", {101, 102, 103, 104}},
    {2, 2, "HUD", "red_dot", {62, -6}, 0, "btn_achieve", {105, 106, 107, 108, 109}},
    {3, 2, "HUD", "red_dot", {128, -10}, 0, "btn_club", {110}},
    {4, 2, "HUD", "red_dot", {62, -6}, 0, "btn_email", {111}},
    {5, 2, "HUD", "red_dot", {62, -6}, 0, "btn_vip", {112}},
    {6, 2, "HUD", "red_dot", {62, -6}, 0, "btn_lucky", {113}},
    {7, 2, "HUD", "red_dot", {128, -10}, 0, "btn_wardrobe", {114, 115, 116, 121}},
    {8, 2, "HUD", "red_dot", {96, -8}, 0, "character_info", {117, 118, 119, 120}},
    {9, 2, "HUD", "red_dot", {128, -10}, 0, "btn_social", {61}},
    {10, 2, "HUD", "red_dot", {62, -6}, 0, "btn_event", {122, 123, 124}},
    {11, 2, "HUD", "red_dot", {512, -10}, 0, "btn_battle", {125}},

    -- On the tabs and buttons of the windows behind these
    {31, 2, "Task", "red_dot", {224, -8}, 0, "Toggle/sortList/0", {101}},
    {32, 2, "Task", "red_dot", {224, -8}, 0, "Toggle/sortList/1", {102}},
    {33, 2, "Task", "red_dot", {224, -8}, 0, "Toggle/sortList/2", {103}},
    {34, 2, "Task", "red_dot", {224, -8}, 0, "Toggle/sortList/3", {104}},
    {41, 2, "Achievement", "red_dot", {452, -12}, 0, "pointRewardBtn", {105}},
    {42, 2, "Achievement", "red_dot", {408, -8}, 0, "itemList/0", {106}},
    {43, 2, "Achievement", "red_dot", {408, -8}, 0, "itemList/1", {107}},
    {44, 2, "Achievement", "red_dot", {408, -8}, 0, "itemList/2", {108}},
    {45, 2, "Achievement", "red_dot", {408, -8}, 0, "itemList/3", {109}},
    {46, 2, "Achievement", "red_dot", {224, -8}, 0, "leftTabNew/sortList/0", {106}},
    {47, 2, "Achievement", "red_dot", {224, -8}, 0, "leftTabNew/sortList/1", {107}},
    {48, 2, "Achievement", "red_dot", {224, -8}, 0, "leftTabNew/sortList/2", {108}},
    {49, 2, "Achievement", "red_dot", {224, -8}, 0, "leftTabNew/sortList/3", {109}},
    {61, 1, "Friend", "red_dot", {300, -8}, 2000001006, "applyLilstBtn"},

    {51, 2, "Club", "red_dot", {224, -8}, 0, "leftTab/sortList/1", {110}},
    {52, 2, "Welfare", "red_dot", {224, -8}, 0, "Toggle/sortList/1", {112}},
    {53, 2, "NewHandActivity", "red_dot", {224, -8}, 0, "ActivityList/sortList/0", {122}},
    {54, 2, "NewHandActivity", "red_dot", {224, -8}, 0, "ActivityList/sortList/1", {123}},
    {55, 2, "NewHandActivity", "red_dot", {224, -8}, 0, "ActivityList/sortList/2", {124}},
    {56, 2, "Wardrobe", "red_dot", {224, -8}, 0, "toggle/sortList/0", {114, 115}},
    {57, 2, "Wardrobe", "red_dot", {224, -8}, 0, "toggle/sortList/1", {116, 121}},
    {58, 2, "Wardrobe", "red_dot", {76, 16}, 0, "ItemSelect/sort_list/things", {116}},
    {59, 2, "Wardrobe", "red_dot", {76, 16}, 0, "ItemSelect/sort_list/gifts", {121}},

    {71, 2, "RoleInfo", "red_dot", {112, 0}, 0, "RoleBaseInfoPage/changeHeadBtn", {117, 118}},
    {72, 2, "RoleInfo", "red_dot", {62, -6}, 0, "RoleBaseInfoPage/btn_edit", {119, 120}},
    {73, 2, "RoleInfo", "red_dot", {264, 30}, 0, "RoleBaseInfoPage/tabList/card", {119}},
    {74, 2, "RoleInfo", "red_dot", {264, 30}, 0, "RoleBaseInfoPage/tabList/title", {120}},

    {81, 2, "RaceMode", "red_dot", {440, 8}, 0, "Content/RankingBtn", {125}},
    {82, 2, "RankingRace", "red_dot", {368, -8}, 0, "RankingRaceHomePage/LastRewardBtn", {125}},

    -- Once a day, until somebody looks
    {22, 1, "HUD", "red_dot", {376, -10}, 2000001102, "btn_prixGame"},
}
