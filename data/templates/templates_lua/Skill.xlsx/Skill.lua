-- Type: 1 more experience, 2 more coins, 3 more key turns, 4 a shorter wait, 5 something to do in a race. Of these one
-- takes one along; all others always work.
return {
    _key_ = {"Id", "Name", "Icon", "SelectIcon", "Desc", "LockLevel", "UnLockSpend", "Type", "CD", "Additional", "SkillClassification", "UnLockSpendItemId", "ActiveType"},
    {1, "skill_1", "skill1", "skill1", "skill_1_line", 3, 300, 1, 0, 0.02, 1, 2, 0},
    {2, "skill_2", "skill2", "skill2", "skill_2_line", 8, 800, 1, 0, 0.03, 1, 2, 0},
    {3, "skill_3", "skill3", "skill3", "skill_3_line", 15, 2000, 1, 0, 0.05, 1, 2, 0},
    {4, "skill_4", "skill4", "skill4", "skill_4_line", 25, 5000, 1, 0, 0.1, 1, 2, 0},
    {5, "skill_5", "skill5", "skill5", "skill_5_line", 4, 300, 2, 0, 0.02, 1, 2, 0},
    {6, "skill_6", "skill6", "skill6", "skill_6_line", 10, 1000, 2, 0, 0.03, 1, 2, 0},
    {7, "skill_7", "skill7", "skill7", "skill_7_line", 18, 2500, 2, 0, 0.05, 1, 2, 0},
    {8, "skill_8", "skill8", "skill8", "skill_8_line", 28, 6000, 2, 0, 0.1, 1, 2, 0},
    {9, "skill_9", "skill9", "skill9", "skill_9_line", 7, 600, 3, 0, 0.1, 1, 2, 0},
    {10, "skill_10", "skill10", "skill10", "skill_10_line", 20, 3000, 3, 0, 0.2, 1, 2, 0},
    {11, "skill_11", "skill11", "skill11", "skill_11_line", 9, 1200, 4, 0, -1, 1, 2, 0},
    {12, "skill_12", "skill12", "skill12", "skill_12_line", 22, 4000, 4, 0, -2, 1, 2, 0},
    {13, "skill_13", "push", "push", "skill_13_line", 2, 100, 5, 8, 0, 2, 2, 1},
    {14, "skill_14", "pull", "pull", "skill_14_line", 5, 500, 5, 10, 0, 2, 2, 2},
    {15, "skill_15", "hit", "hit", "skill_15_line", 12, 1500, 5, 12, 0, 2, 2, 3},
}
