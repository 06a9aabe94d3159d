return {
    _key_ = {"Id", "Code", "SecondTitle", "TextCol", "Banner2"},
    {1, "classic", "三轮赛道，一座奖杯", "cup-classic-slogan", "cup-classic-page"},
    {2, "bee", "一天三趟，嗡嗡嗡！", "cup-bee-slogan", "cup-bee-page"},
    {3, "weekend", "前三名赢玩具！", "cup-weekend-slogan", "cup-weekend-page"},
    {4, "moon", "月亮圆了就开奖", "cup-moon-slogan", "cup-moon-page"},
    {5, "noon", "三分钟定胜负！", "cup-noon-slogan", "cup-noon-page"},
    {6, "tea", "推完球，饼干管够", "cup-tea-slogan", "cup-tea-page"},
    {7, "harvest", "今晚星星随便摘", "cup-harvest-slogan", "cup-harvest-page"},
}
