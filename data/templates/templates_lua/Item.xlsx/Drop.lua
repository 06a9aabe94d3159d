return {
    _key_ = {"Id", "Probability", "DropList"},
    {1, 10000, {type = {1, 1}, id = {1001, 2007}, num = {10, 1}, power = {95, 5}}},
    {2, 2500, {type = {1}, id = {4001}, num = {1}, power = {100}}},
}
