return {
    _key_ = {"Id", "FlagKey"},

    -- The server says by these that something has changed
    {2000001000, "redTask"},
    {2000001001, "redMail"},
    {2000001002, "redWelfare"},
    {2000001003, "redWheel"},
    {2000001004, "redTicket"},
    {2000001005, "redItem"},
    {2000001006, "redFriend"},
    {2000001007, "redRank"},

    -- Seen today
    {2000001102, "dRedPrixGame"},
}
