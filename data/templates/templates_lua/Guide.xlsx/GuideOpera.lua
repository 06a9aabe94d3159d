return {
    _key_ = {"Id", "RoleName", "RoleIcon", "Position", "Scale", "Info", "Background"},
    {1, "role_walnut", {"portrait-walnut"}, {0}, {1}, "opera_guide_1", ""},
    {2, "role_walnut", {"portrait-walnut"}, {0}, {1}, "opera_guide_3", ""},
}
