-- Outfits whose wearers show off in these windows, and by which move.
return {
    _key_ = {"Id", "UITypeList", "CtrlStateName"},
    {106004, "GameChampion;RoleInfo;Shop", "ShowShowFemale"},
    {116004, "GameChampion;RoleInfo;Shop", "ShowShowMale"},
    {106008, "GameChampion;RoleInfo;Shop", "ShowWinFemale"},
    {116008, "GameChampion;RoleInfo;Shop", "ShowWinMale"},
    {106010, "GameChampion;RoleInfo;Shop", "ShowWinFemale"},
    {116010, "GameChampion;RoleInfo;Shop", "ShowWinMale"},
    {106011, "GameChampion;RoleInfo;Shop", "ShowPassFemale"},
    {116011, "GameChampion;RoleInfo;Shop", "ShowPassMale"},
}
