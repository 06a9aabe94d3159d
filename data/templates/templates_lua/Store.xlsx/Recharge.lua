return {
    _key_ = {"ProductId", "Name", "Show"},
    ["coins.small"] = {"coins.small", "A handful of coins", true},
    ["coins.large"] = {"coins.large", "A chest of coins", false},
}
