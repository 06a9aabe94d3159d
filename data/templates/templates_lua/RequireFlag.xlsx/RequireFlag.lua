return {
    _key_ = {"id"},
}
