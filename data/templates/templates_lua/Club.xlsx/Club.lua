-- The points that lead to the next level, and how many fit in.
return {
    _key_ = {"Id", "activepoint", "max_member"},
    {1, 2000, 25},
    {2, 5000, 28},
    {3, 10000, 30},
    {4, 18000, 32},
    {5, 28000, 35},
    {6, 40000, 38},
    {7, 55000, 42},
    {8, 75000, 45},
    {9, 100000, 48},
    {10, 0, 50},
}
