-- What figures wear. Use is 0 for what is earned alone: no shop sells it, and chance never dresses anybody in it.
-- Icon is the picture that the build makes of the part itself, under its name.
return {
    _key_ = {"Id", "Name", "Part", "Sex", "Resource", "Icon", "Quality", "AvatarBg", "AvatarPlatform", "GetInfo", "FukuPoint", "Use"},

    -- The body that wears all single pieces
    {100000, "wear_100000", 6, 2, "skeleton", "toy-body", 0, [10] = "wear_100000_line", [11] = 0, [12] = 0},

    -- Girls: hair
    {100001, "wear_100001", 0, 0, "ChestnutBob", "ChestnutBob", 0, "", "", "wear_100001_line", 10, 1},
    {100002, "wear_100002", 0, 0, "LittleBraids", "LittleBraids", 0, "", "", "wear_100002_line", 10, 1},
    {100003, "wear_100003", 0, 0, "PuffCurls", "PuffCurls", 0, "", "", "wear_100003_line", 10, 1},
    {100004, "wear_100004", 0, 0, "WheatPigtails", "WheatPigtails", 1, "", "", "wear_100004_line", 20, 1},
    {100005, "wear_100005", 0, 0, "CherryTufts", "CherryTufts", 1, "", "", "wear_100005_line", 20, 1},
    {100006, "wear_100006", 0, 0, "BlueberryBuns", "BlueberryBuns", 2, "", "", "wear_100006_line", 40, 1},
    {100007, "wear_100007", 0, 0, "CandyCloud", "CandyCloud", 2, "", "", "wear_100007_line", 40, 1},
    {100008, "wear_100008", 0, 0, "NightWaves", "NightWaves", 3, "", "", "wear_100008_line", 80, 1},
    {100009, "wear_100009", 0, 0, "SundaeTower", "SundaeTower", 4, "", "", "wear_100009_line", 120, 1},

    -- Girls: head
    {101001, "wear_101001", 1, 0, "RoundEyes", "RoundEyes", 0, "", "", "wear_101001_line", 10, 1},
    {101002, "wear_101002", 1, 0, "MoonSmile", "MoonSmile", 0, "", "", "wear_101002_line", 10, 1},
    {101003, "wear_101003", 1, 0, "Freckles", "Freckles", 0, "", "", "wear_101003_line", 10, 1},
    {101004, "wear_101004", 1, 0, "PaintNose", "PaintNose", 1, "", "", "wear_101004_line", 20, 1},
    {101005, "wear_101005", 1, 0, "AppleCheeks", "AppleCheeks", 1, "", "", "wear_101005_line", 20, 1},
    {101006, "wear_101006", 1, 0, "ClockworkEyes", "ClockworkEyes", 2, "", "", "wear_101006_line", 40, 1},
    {101007, "wear_101007", 1, 0, "StarryEyes", "StarryEyes", 2, "", "", "wear_101007_line", 40, 1},
    {101008, "wear_101008", 1, 0, "OwlPaint", "OwlPaint", 3, "", "", "wear_101008_line", 80, 1},
    {101009, "wear_101009", 1, 0, "MoonGlow", "MoonGlow", 4, "", "", "wear_101009_line", 120, 1},

    -- Girls: glasses
    {102001, "wear_102001", 2, 0, "RoundFrames", "RoundFrames", 0, "", "", "wear_102001_line", 10, 1},
    {102002, "wear_102002", 2, 0, "PaperSpecs", "PaperSpecs", 0, "", "", "wear_102002_line", 10, 1},
    {102003, "wear_102003", 2, 0, "CandyWrap", "CandyWrap", 0, "", "", "wear_102003_line", 10, 1},
    {102004, "wear_102004", 2, 0, "WoodenShades", "WoodenShades", 1, "", "", "wear_102004_line", 20, 1},
    {102005, "wear_102005", 2, 0, "ShellSpecs", "ShellSpecs", 1, "", "", "wear_102005_line", 20, 1},
    {102006, "wear_102006", 2, 0, "SwimGoggles", "SwimGoggles", 2, "", "", "wear_102006_line", 40, 1},
    {102007, "wear_102007", 2, 0, "DiveMask", "DiveMask", 2, "", "", "wear_102007_line", 40, 1},
    {102008, "wear_102008", 2, 0, "AntFinders", "AntFinders", 3, "", "", "wear_102008_line", 80, 1},
    {102009, "wear_102009", 2, 0, "Kaleidoscopes", "Kaleidoscopes", 4, "", "", "wear_102009_line", 120, 1},

    -- Girls: ears
    {103001, "wear_103001", 3, 0, "LittleBells", "LittleBells", 0, "", "", "wear_103001_line", 10, 1},
    {103002, "wear_103002", 3, 0, "YarnBalls", "YarnBalls", 0, "", "", "wear_103002_line", 10, 1},
    {103003, "wear_103003", 3, 0, "ButtonStuds", "ButtonStuds", 0, "", "", "wear_103003_line", 10, 1},
    {103004, "wear_103004", 3, 0, "SpringFeelers", "SpringFeelers", 1, "", "", "wear_103004_line", 20, 1},
    {103005, "wear_103005", 3, 0, "StarfishClips", "StarfishClips", 1, "", "", "wear_103005_line", 20, 1},
    {103006, "wear_103006", 3, 0, "Pinwheels", "Pinwheels", 2, "", "", "wear_103006_line", 40, 1},
    {103007, "wear_103007", 3, 0, "BerryMuffs", "BerryMuffs", 2, "", "", "wear_103007_line", 40, 1},
    {103008, "wear_103008", 3, 0, "BunnyEars", "BunnyEars", 3, "", "", "wear_103008_line", 80, 1},
    {103009, "wear_103009", 3, 0, "LilyEars", "LilyEars", 4, "", "", "wear_103009_line", 120, 1},
    {103010, "wear_103010", 3, 0, "CometCrown", "CometCrown", 4, "", "", "wear_103010_line", 150, 0},

    -- Girls: body
    {104001, "wear_104001", 4, 0, "BerryMilkTee", "BerryMilkTee", 0, "", "", "wear_104001_line", 10, 1},
    {104002, "wear_104002", 4, 0, "RedStripes", "RedStripes", 0, "", "", "wear_104002_line", 10, 1},
    {104003, "wear_104003", 4, 0, "BlueVest", "BlueVest", 0, "", "", "wear_104003_line", 10, 1},
    {104004, "wear_104004", 4, 0, "CakeDress", "CakeDress", 1, "", "", "wear_104004_line", 20, 1},
    {104005, "wear_104005", 4, 0, "BerryStripes", "BerryStripes", 1, "", "", "wear_104005_line", 20, 1},
    {104006, "wear_104006", 4, 0, "WaveHoodie", "WaveHoodie", 2, "", "", "wear_104006_line", 40, 1},
    {104007, "wear_104007", 4, 0, "SeaDress", "SeaDress", 2, "", "", "wear_104007_line", 40, 1},
    {104008, "wear_104008", 4, 0, "StarTop", "StarTop", 3, "", "", "wear_104008_line", 80, 1},
    {104009, "wear_104009", 4, 0, "BeeSweater", "BeeSweater", 4, "", "", "wear_104009_line", 120, 1},

    -- Girls: trousers
    {105001, "wear_105001", 5, 0, "DenimShorts", "DenimShorts", 0, "", "", "wear_105001_line", 10, 1},
    {105002, "wear_105002", 5, 0, "PleatedSkirt", "PleatedSkirt", 0, "", "", "wear_105002_line", 10, 1},
    {105003, "wear_105003", 5, 0, "Dungarees", "Dungarees", 0, "", "", "wear_105003_line", 10, 1},
    {105004, "wear_105004", 5, 0, "BlueShorts", "BlueShorts", 1, "", "", "wear_105004_line", 20, 1},
    {105005, "wear_105005", 5, 0, "SailorPants", "SailorPants", 1, "", "", "wear_105005_line", 20, 1},
    {105006, "wear_105006", 5, 0, "GearSkirt", "GearSkirt", 2, "", "", "wear_105006_line", 40, 1},
    {105007, "wear_105007", 5, 0, "JellySkirt", "JellySkirt", 2, "", "", "wear_105007_line", 40, 1},
    {105008, "wear_105008", 5, 0, "SprinklePants", "SprinklePants", 3, "", "", "wear_105008_line", 80, 1},
    {105009, "wear_105009", 5, 0, "LayerSkirt", "LayerSkirt", 4, "", "", "wear_105009_line", 120, 1},

    -- Girls: whole outfit
    {106001, "wear_106001", 6, 0, "skeleton_Apprentice", "skeleton_Apprentice", 1, "", "", "wear_106001_line", 120, 1},
    {106002, "wear_106002", 6, 0, "skeleton_SunflowerSuit", "skeleton_SunflowerSuit", 1, "", "", "wear_106002_line", 120, 1},
    {106003, "wear_106003", 6, 0, "skeleton_CloudSuit", "skeleton_CloudSuit", 2, "", "", "wear_106003_line", 240, 1},
    {106004, "wear_106004", 6, 0, "skeleton_PenguinSuit", "skeleton_PenguinSuit", 2, "", "", "wear_106004_line", 240, 1},
    {106005, "wear_106005", 6, 0, "skeleton_CupcakeSuit", "skeleton_CupcakeSuit", 2, "", "", "wear_106005_line", 240, 1},
    {106006, "wear_106006", 6, 0, "skeleton_TinRobot", "skeleton_TinRobot", 3, "stage-sky-3", "stage-floor-3", "wear_106006_line", 480, 1},
    {106007, "wear_106007", 6, 0, "skeleton_Strawberry", "skeleton_Strawberry", 3, "stage-sky-3", "stage-floor-3", "wear_106007_line", 480, 1},
    {106008, "wear_106008", 6, 0, "skeleton_FrogSuit", "skeleton_FrogSuit", 4, "stage-sky-4", "stage-floor-4", "wear_106008_line", 720, 1},
    {106009, "wear_106009", 6, 0, "skeleton_Lighthouse", "skeleton_Lighthouse", 4, "stage-sky-4", "stage-floor-4", "wear_106009_line", 720, 1},
    {106010, "wear_106010", 6, 0, "skeleton_SunshineSuit", "skeleton_SunshineSuit", 4, "stage-sky-4", "stage-floor-4", "wear_106010_line", 720, 0},
    {106011, "wear_106011", 6, 0, "skeleton_StarRacer", "skeleton_StarRacer", 4, "stage-sky-4", "stage-floor-4", "wear_106011_line", 720, 0},

    -- Boys: hair
    {110001, "wear_110001", 0, 1, "Hedgehog", "Hedgehog", 0, "", "", "wear_110001_line", 10, 1},
    {110002, "wear_110002", 0, 1, "PuddingBowl", "PuddingBowl", 0, "", "", "wear_110002_line", 10, 1},
    {110003, "wear_110003", 0, 1, "CloudCurls", "CloudCurls", 0, "", "", "wear_110003_line", 10, 1},
    {110004, "wear_110004", 0, 1, "DuckTuft", "DuckTuft", 1, "", "", "wear_110004_line", 20, 1},
    {110005, "wear_110005", 0, 1, "OrangePeel", "OrangePeel", 1, "", "", "wear_110005_line", 20, 1},
    {110006, "wear_110006", 0, 1, "Pufferfish", "Pufferfish", 2, "", "", "wear_110006_line", 40, 1},
    {110007, "wear_110007", 0, 1, "MintSwirl", "MintSwirl", 2, "", "", "wear_110007_line", 40, 1},
    {110008, "wear_110008", 0, 1, "WaveQuiff", "WaveQuiff", 3, "", "", "wear_110008_line", 80, 1},
    {110009, "wear_110009", 0, 1, "PuddingTop", "PuddingTop", 4, "", "", "wear_110009_line", 120, 1},

    -- Boys: head
    {111001, "wear_111001", 1, 1, "BeanEyes", "BeanEyes", 0, "", "", "wear_111001_line", 10, 1},
    {111002, "wear_111002", 1, 1, "BigGrin", "BigGrin", 0, "", "", "wear_111002_line", 10, 1},
    {111003, "wear_111003", 1, 1, "LuckyPlaster", "LuckyPlaster", 0, "", "", "wear_111003_line", 10, 1},
    {111004, "wear_111004", 1, 1, "WoodGrain", "WoodGrain", 1, "", "", "wear_111004_line", 20, 1},
    {111005, "wear_111005", 1, 1, "TomatoFace", "TomatoFace", 1, "", "", "wear_111005_line", 20, 1},
    {111006, "wear_111006", 1, 1, "RobotBrows", "RobotBrows", 2, "", "", "wear_111006_line", 40, 1},
    {111007, "wear_111007", 1, 1, "LittlePirate", "LittlePirate", 2, "", "", "wear_111007_line", 40, 1},
    {111008, "wear_111008", 1, 1, "PolarStar", "PolarStar", 3, "", "", "wear_111008_line", 80, 1},
    {111009, "wear_111009", 1, 1, "AuroraFace", "AuroraFace", 4, "", "", "wear_111009_line", 120, 1},

    -- Boys: glasses
    {112001, "wear_112001", 2, 1, "SquareFrames", "SquareFrames", 0, "", "", "wear_112001_line", 10, 1},
    {112002, "wear_112002", 2, 1, "TapedSpecs", "TapedSpecs", 0, "", "", "wear_112002_line", 10, 1},
    {112003, "wear_112003", 2, 1, "BottleSpecs", "BottleSpecs", 0, "", "", "wear_112003_line", 10, 1},
    {112004, "wear_112004", 2, 1, "BoxShades", "BoxShades", 1, "", "", "wear_112004_line", 20, 1},
    {112005, "wear_112005", 2, 1, "Portholes", "Portholes", 1, "", "", "wear_112005_line", 20, 1},
    {112006, "wear_112006", 2, 1, "FrogGoggles", "FrogGoggles", 2, "", "", "wear_112006_line", 40, 1},
    {112007, "wear_112007", 2, 1, "Spyglass", "Spyglass", 2, "", "", "wear_112007_line", 40, 1},
    {112008, "wear_112008", 2, 1, "MakerGoggles", "MakerGoggles", 3, "", "", "wear_112008_line", 80, 1},
    {112009, "wear_112009", 2, 1, "MarbleSpecs", "MarbleSpecs", 4, "", "", "wear_112009_line", 120, 1},

    -- Boys: ears
    {113001, "wear_113001", 3, 1, "EarPencil", "EarPencil", 0, "", "", "wear_113001_line", 10, 1},
    {113002, "wear_113002", 3, 1, "Headphones", "Headphones", 0, "", "", "wear_113002_line", 10, 1},
    {113003, "wear_113003", 3, 1, "FluffyMuffs", "FluffyMuffs", 0, "", "", "wear_113003_line", 10, 1},
    {113004, "wear_113004", 3, 1, "ScrewEars", "ScrewEars", 1, "", "", "wear_113004_line", 20, 1},
    {113005, "wear_113005", 3, 1, "ConchEars", "ConchEars", 1, "", "", "wear_113005_line", 20, 1},
    {113006, "wear_113006", 3, 1, "HornEars", "HornEars", 2, "", "", "wear_113006_line", 40, 1},
    {113007, "wear_113007", 3, 1, "CookieEars", "CookieEars", 2, "", "", "wear_113007_line", 40, 1},
    {113008, "wear_113008", 3, 1, "OtterEars", "OtterEars", 3, "", "", "wear_113008_line", 80, 1},
    {113009, "wear_113009", 3, 1, "DragonFins", "DragonFins", 4, "", "", "wear_113009_line", 120, 1},
    {113010, "wear_103010", 3, 1, "CometCrown", "CometCrown", 4, "", "", "wear_103010_line", 150, 0},

    -- Boys: body
    {114001, "wear_114001", 4, 1, "GoHoodie", "GoHoodie", 0, "", "", "wear_114001_line", 10, 1},
    {114002, "wear_114002", 4, 1, "YellowStripes", "YellowStripes", 0, "", "", "wear_114002_line", 10, 1},
    {114003, "wear_114003", 4, 1, "CheckShirt", "CheckShirt", 0, "", "", "wear_114003_line", 10, 1},
    {114004, "wear_114004", 4, 1, "NumberSeven", "NumberSeven", 1, "", "", "wear_114004_line", 20, 1},
    {114005, "wear_114005", 4, 1, "JamApron", "JamApron", 1, "", "", "wear_114005_line", 20, 1},
    {114006, "wear_114006", 4, 1, "Raincoat", "Raincoat", 2, "", "", "wear_114006_line", 40, 1},
    {114007, "wear_114007", 4, 1, "SailorShirt", "SailorShirt", 2, "", "", "wear_114007_line", 40, 1},
    {114008, "wear_114008", 4, 1, "ButtonCoat", "ButtonCoat", 3, "", "", "wear_114008_line", 80, 1},
    {114009, "wear_114009", 4, 1, "RocketVest", "RocketVest", 4, "", "", "wear_114009_line", 120, 1},

    -- Boys: trousers
    {115001, "wear_115001", 5, 1, "CreamTrousers", "CreamTrousers", 0, "", "", "wear_115001_line", 10, 1},
    {115002, "wear_115002", 5, 1, "CargoShorts", "CargoShorts", 0, "", "", "wear_115002_line", 10, 1},
    {115003, "wear_115003", 5, 1, "TrackPants", "TrackPants", 0, "", "", "wear_115003_line", 10, 1},
    {115004, "wear_115004", 5, 1, "PuddlePants", "PuddlePants", 1, "", "", "wear_115004_line", 20, 1},
    {115005, "wear_115005", 5, 1, "AnchorShorts", "AnchorShorts", 1, "", "", "wear_115005_line", 20, 1},
    {115006, "wear_115006", 5, 1, "PatchPants", "PatchPants", 2, "", "", "wear_115006_line", 40, 1},
    {115007, "wear_115007", 5, 1, "WafflePants", "WafflePants", 2, "", "", "wear_115007_line", 40, 1},
    {115008, "wear_115008", 5, 1, "FoilTrousers", "FoilTrousers", 3, "", "", "wear_115008_line", 80, 1},
    {115009, "wear_115009", 5, 1, "ChocoTrousers", "ChocoTrousers", 4, "", "", "wear_115009_line", 120, 1},

    -- Boys: whole outfit
    {116001, "wear_106001", 6, 1, "skeleton_Apprentice", "skeleton_Apprentice", 1, "", "", "wear_106001_line", 120, 1},
    {116002, "wear_106002", 6, 1, "skeleton_SunflowerSuit", "skeleton_SunflowerSuit", 1, "", "", "wear_106002_line", 120, 1},
    {116003, "wear_106003", 6, 1, "skeleton_CloudSuit", "skeleton_CloudSuit", 2, "", "", "wear_106003_line", 240, 1},
    {116004, "wear_106004", 6, 1, "skeleton_PenguinSuit", "skeleton_PenguinSuit", 2, "", "", "wear_106004_line", 240, 1},
    {116005, "wear_106005", 6, 1, "skeleton_CupcakeSuit", "skeleton_CupcakeSuit", 2, "", "", "wear_106005_line", 240, 1},
    {116006, "wear_106006", 6, 1, "skeleton_TinRobot", "skeleton_TinRobot", 3, "stage-sky-3", "stage-floor-3", "wear_106006_line", 480, 1},
    {116007, "wear_106007", 6, 1, "skeleton_Strawberry", "skeleton_Strawberry", 3, "stage-sky-3", "stage-floor-3", "wear_106007_line", 480, 1},
    {116008, "wear_106008", 6, 1, "skeleton_FrogSuit", "skeleton_FrogSuit", 4, "stage-sky-4", "stage-floor-4", "wear_106008_line", 720, 1},
    {116009, "wear_106009", 6, 1, "skeleton_Lighthouse", "skeleton_Lighthouse", 4, "stage-sky-4", "stage-floor-4", "wear_106009_line", 720, 1},
    {116010, "wear_106010", 6, 1, "skeleton_SunshineSuit", "skeleton_SunshineSuit", 4, "stage-sky-4", "stage-floor-4", "wear_106010_line", 720, 0},
    {116011, "wear_106011", 6, 1, "skeleton_StarRacer", "skeleton_StarRacer", 4, "stage-sky-4", "stage-floor-4", "wear_106011_line", 720, 0},
}
