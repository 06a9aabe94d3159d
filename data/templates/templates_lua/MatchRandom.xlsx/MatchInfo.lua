-- How many play: 32 in a race, 8 on the ice.
return {
    _key_ = {"Id", "MatchCount"},
    {1, 32},
    {2, 8},
}
