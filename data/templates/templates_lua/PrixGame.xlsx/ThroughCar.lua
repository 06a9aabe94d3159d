-- Who has come to Crystal and holds a finals ticket may sign up. There are no pages on the web yet.
return {
    _key_ = {"Id", "RankReq", "ItemReq", "Open", "url", "userAgent", "url2", "url3"},
    {1, 850, 11, 1, "", "", "", ""},
}
