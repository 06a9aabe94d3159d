return {
    _key_ = {"Id", "RgbCode"},
    {1, "#FFC93C"},
    {2, "#39A7FF"},
    {3, "#4CD27B"},
    {4, "#FF5A5F"},
    {5, "#9B6BFF"},
    {6, "#FF7EB6"},
    {7, "#F6C795"},
    {8, "#CDEBFF"},
}
