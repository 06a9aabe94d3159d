-- First steps on a course, by the number of the lesson; the first one greets whoever waits for "Go". Type 2 is a talk,
-- and Art its lines in GuideOpera.
return {
    _key_ = {"Id", "Type", "ShowRocker", "ShowJump", "Art"},
    {1, 2, 1, 0, {1, 2}},
    {2, 1, 1, 0, {21, 22}},
    {3, 1, 1, 1, {31, 32}},
    {4, 1, 1, 1, {41, 42}},
    {5, 1, 1, 1, {41, 52}},
    {6, 1, 1, 1, {62}},
    {7, 1, 1, 1, {72}},
    {8, 1, 1, 1, {82}},
}
