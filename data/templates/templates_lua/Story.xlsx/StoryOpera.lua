-- Position: -1 stands left, 1 right and looks left. Nobody stands in the middle (0), where the clues are.
return {
    _key_ = {"Id", "RoleName", "RoleIcon", "Position", "Scale", "Info", "Background"},

    -- Mill Meadow
    {10101, "role_keeper_bo", {"portrait-keeper-bo"}, {-1}, {1}, "story_10101", "scene-lighthouse-dusk"},
    {10102, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10102", "scene-lighthouse-dusk"},
    {10103, "role_keeper_bo", {"portrait-keeper-bo"}, {-1}, {1}, "story_10103", "scene-lighthouse-dusk"},
    {10104, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10104", "scene-lighthouse-dusk"},
    {10105, "role_keeper_bo", {"portrait-keeper-bo"}, {-1}, {1}, "story_10105", "scene-lighthouse-dusk"},
    {10106, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10106", "scene-lighthouse-dusk"},
    {10107, "role_keeper_bo", {"portrait-keeper-bo"}, {-1}, {1}, "story_10107", "scene-lighthouse-dusk"},
    {10108, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10108", "scene-lighthouse-dusk"},

    -- Rainbow Slide
    {10201, "role_sesame", {"portrait-sesame"}, {-1}, {1}, "story_10201", "scene-slide-night"},
    {10202, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10202", "scene-slide-night"},
    {10203, "role_sesame", {"portrait-sesame"}, {-1}, {1}, "story_10203", "scene-slide-night"},
    {10204, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10204", "scene-slide-night"},
    {10205, "role_sesame", {"portrait-sesame"}, {-1}, {1}, "story_10205", "scene-slide-night"},

    -- Hammer Works
    {10301, "role_foreman_thud", {"portrait-foreman-thud"}, {-1}, {1}, "story_10301", "scene-factory-morning"},
    {10302, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10302", "scene-factory-morning"},
    {10303, "role_foreman_thud", {"portrait-foreman-thud"}, {-1}, {1}, "story_10303", "scene-factory-morning"},
    {10304, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10304", "scene-factory-morning"},
    {10305, "role_foreman_thud", {"portrait-foreman-thud"}, {-1}, {1}, "story_10305", "scene-factory-awake"},

    -- Ice Bay
    {10401, "role_snowbell", {"portrait-snowbell"}, {-1}, {1}, "story_10401", "scene-ice-bay"},
    {10402, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10402", "scene-ice-bay"},
    {10403, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10403", "scene-ice-bay"},
    {10404, "role_snowbell", {"portrait-snowbell"}, {-1}, {1}, "story_10404", "scene-ice-bay"},

    -- Gear Tower
    {10501, "role_granny_slow", {"portrait-granny-slow"}, {-1}, {1}, "story_10501", "scene-gear-tower"},
    {10502, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10502", "scene-gear-tower"},
    {10503, "role_granny_slow", {"portrait-granny-slow"}, {-1}, {1}, "story_10503", "scene-gear-tower"},
    {10504, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10504", "scene-gear-tower"},

    -- Sea of Clouds
    {10601, "role_walnut", {"portrait-walnut"}, {-1}, {1}, "story_10601", "scene-sea-of-clouds"},
    {10602, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10602", "scene-sea-of-clouds"},
    {10603, "role_walnut", {"portrait-walnut"}, {-1}, {1}, "story_10603", "scene-sea-of-clouds"},
    {10604, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10604", "scene-sea-of-clouds"},

    -- Orchard Isle
    {10701, "role_beanie", {"portrait-beanie"}, {-1}, {1}, "story_10701", "scene-orchard-day"},
    {10702, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10702", "scene-orchard-day"},
    {10703, "role_beanie", {"portrait-beanie"}, {-1}, {1}, "story_10703", "scene-orchard-day"},
    {10704, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10704", "scene-orchard-day"},

    -- Pier Market
    {10801, "role_yuzu", {"portrait-yuzu"}, {-1}, {1}, "story_10801", "scene-pier-market"},
    {10802, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10802", "scene-pier-market"},
    {10803, "role_yuzu", {"portrait-yuzu"}, {-1}, {1}, "story_10803", "scene-pier-market"},
    {10804, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10804", "scene-pier-market"},
    {10805, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10805", "scene-pier-market"},

    -- Star Hill
    {10901, "role_captain_ocean", {"portrait-captain-ocean"}, {-1}, {1}, "story_10901", "scene-star-hill"},
    {10902, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_10902", "scene-star-hill"},
    {10903, "role_captain_ocean", {"portrait-captain-ocean"}, {-1}, {1}, "story_10903", "scene-star-hill"},
    {10904, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_10904", "scene-star-hill"},
    {10905, "role_captain_ocean", {"portrait-captain-ocean"}, {-1}, {1}, "story_10905", "scene-star-hill"},

    -- Moon Pier
    {11001, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_11001", "scene-moon-pier"},
    {11002, "role_dumpling", {"portrait-dumpling-asleep"}, {-1}, {1}, "story_11002", "scene-moon-pier"},
    {11003, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_11003", "scene-moon-pier"},
    {11004, "role_dumpling", {"portrait-dumpling"}, {-1}, {1}, "story_11004", "scene-moon-pier"},

    -- Old Lighthouse
    {11101, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_11101", "scene-lighthouse-night"},
    {11102, "role_somebody", {"portrait-somebody"}, {-1}, {1}, "story_11102", "scene-lighthouse-night"},
    {11103, "role_dumpling", {"portrait-dumpling"}, {1}, {-1}, "story_11103", "scene-lighthouse-night"},
    {11104, "role_chestnut", {"portrait-chestnut"}, {1}, {-1}, "story_11104", "scene-lighthouse-lit"},
    {11105, "role_dumpling", {"portrait-dumpling"}, {-1}, {1}, "story_11105", "scene-lighthouse-lit"},
}
