return {
    _key_ = {"Id", "Desc"},
    {1, "story_rule_1"},
    {2, "story_rule_2"},
    {3, "story_rule_3"},
    {4, "story_rule_4"},

    -- About medals
    {5, "story_rule_5"},
    {6, "story_rule_6"},
}
