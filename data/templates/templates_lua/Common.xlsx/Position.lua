return {
    _key_ = {"Id", "LocalPosition", "Titles", "Steps", "Notes"},
    {1, {0, 1.5, -2}, {"left", "右"}, {3, 2, 1}, {["1"] = "first", ["2"] = "second"}},
    {2, {0.25, 0, 0}, {}, {}, {}},
}
