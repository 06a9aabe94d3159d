return {
    _key_ = {"Id", "Blocks"},
    {1, {1, 2, 3}},
}
