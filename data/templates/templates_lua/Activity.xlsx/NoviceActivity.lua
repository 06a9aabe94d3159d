return {
    _key_ = {"Id", "Name", "Icon"},
    {101, "activity_101", "sign-in"},
    {102, "activity_102", "tasks"},
    {103, "activity_103", "calendar"},
}
