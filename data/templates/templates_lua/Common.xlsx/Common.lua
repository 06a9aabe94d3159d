return {
    _key_ = {"Id", "FieldId", "Value1", "Value2"},

    -- What a new figure can look like. The first of each is the default: hair, face, top, trousers
    {1, "defaulthair", 0, "100001;100002;100003;100004;100005;100006;110001;110002;110003;110004;110005;110006"},
    {2, "defaultface", 0, "101001;101002;101003;101004;101005;101006;111001;111002;111003;111004;111005;111006"},
    {3, "DefaultGirlSkin", 0, "100001;101001;104001;105001"},
    {4, "DefaultBoySkin", 0, "110001;111001;114001;115001"},

    -- A new name costs an item, and so many of it
    {5, "RenameCost", 3, "50"},

    -- A new club costs so many of an item
    {6, "CludCost", 1000, "2"},

    -- The first name card
    {7, "defaultCardBg", 6001, ""},

    -- The notice of a club: how often a week, how many letters
    {32, "ClubNoticeChanges", 3, ""},
    {44, "ClubNoticeLength", 60, ""},

    -- The last place of a cup that is shown, from 0
    {45, "PrixLastPlace", 99, ""},

    -- Of a hundred whom chance dresses, as bots, so many wear a whole costume
    {47, "CostumePercent", 33, ""},

    -- Where players are asked what they think. Without an address nobody is
    {46, "SurveyAddress", 0, ""},
}
