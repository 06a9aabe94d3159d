-- To the first race; back from it; what else there is.
return {
    _key_ = {"Id", "Steps"},
    {1, {1001, 1002, 1003}},
    {2, {1099, 1101}},
    {3, {1201, 1202, 1203, 1204}},
}
