-- TimeLiness: after so many days they are thrown away.
return {
    _key_ = {"Id", "Name", "MailClass", "WriterID", "MailTextID", "MailIconID", "TimeLiness"},
    {1, "mail_welcome_title", 1, "mail_from_bo", "mail_welcome_text", "gift", 30},
    {2, "mail_season_title", 1, "mail_from_radio", "mail_season_text", "ranking", 30},
    {3, "mail_cup_title", 1, "mail_from_radio", "mail_cup_text", "trophy", 30},
    {4, "mail_club_week_title", 1, "mail_from_radio", "mail_club_week_text", "club-badge", 30},
    {5, "mail_club_in_title", 1, "mail_from_radio", "mail_club_in_text", "club", 30},
    {6, "mail_club_out_title", 1, "mail_from_radio", "mail_club_out_text", "club", 30},
    {7, "mail_sorry_title", 1, "mail_from_radio", "mail_sorry_text", "gift", 30},
    {8, "mail_back_title", 1, "mail_from_granny", "mail_back_text", "heart", 30},
    {9, "mail_days_title", 1, "mail_from_granny", "mail_days_text", "calendar", 30},
    {10, "mail_bag_title", 1, "mail_from_radio", "mail_bag_text", "bag", 30},
    {13, "mail_swap_title", 1, "mail_from_radio", "mail_swap_text", "gift", 30},
    {14, "mail_left_title", 1, "mail_from_radio", "mail_left_text", "gift", 30},
    {12, "mail_end_title", 1, "mail_from_bo", "mail_end_text", "flag", 30},
    {11, "mail_flags_title", 1, "mail_from_bo", "mail_flags_text", "finish-line", 30},
}
