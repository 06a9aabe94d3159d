-- Who has come to Crystal and holds a finals ticket may sign up. There are no pages on the web yet, so nobody wins such a
-- ticket, and old ones become coins. With the address, the first place of the cups (Reward 10501 and 10601) brings it
-- again, and the ticket no longer opens by itself.
return {
    _key_ = {"Id", "RankReq", "ItemReq", "Open", "url", "userAgent", "url2", "url3"},
    {1, 850, 11, 1, "", "", "", ""},
}
