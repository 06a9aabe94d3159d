-- The window, the button in it, and what lies above that.
return {
    _key_ = {"Id", "Tag", "Path", "StepArt"},
    {1001, "HUD", "btn_battle", {10011, 10012}},
    {1002, "RaceMode", "Content/RestBtn", {10021, 10022}},
    {1003, "RaceMode", "BranchSelectPop/SingleBtn", {10031, 10032}},
    {1099, "HUD", "", {10991, 10992}},
    {1101, "HUD", "btn_event", {11011, 11012}},
    {1201, "HUD", "btn_wardrobe", {12011, 12012}},
    {1202, "HUD", "btn_quest", {12021, 12022}},
    {1203, "HUD", "btn_social", {12031, 12032}},
    {1204, "HUD", "", {12041, 12042}},
}
