return {
    _key_ = {"id", "province", "city"},
    {1, "province_1", "city_1"},
    {2, "province_1", "city_2"},
    {3, "province_1", "city_3"},
    {4, "province_2", "city_4"},
    {5, "province_2", "city_5"},
    {6, "province_2", "city_6"},
    {7, "province_3", "city_7"},
    {8, "province_3", "city_8"},
}
