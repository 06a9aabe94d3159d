return {
    _key_ = {"Id"},
}
