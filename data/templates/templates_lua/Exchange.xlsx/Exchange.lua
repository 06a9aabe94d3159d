return {
    _key_ = {"Id", "Type", "Item", "cost"},
    {1, 1, {id = 4, num = 1}, {id = 3, num = 30}},
}
