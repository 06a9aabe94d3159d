-- What the server keeps for a role. Tasks of condition 24 count these; "w" begins anew each week.
return {
    _key_ = {"Id", "FlagKey"},
    {2000000001, "fCount_dryRaces"},
    {2000000002, "fCount_bought"},
    {2000000003, "fCount_dressed"},
    {2000000004, "fBest_style"},
    {2000000005, "fCount_clubRaces"},
    {2000000006, "fCount_storyMedals"},
    {2000000007, "fCount_ballPoints"},
    {2000000008, "fCount_skills"},
    {2000000009, "fCount_chatLines"},
    {2000000010, "fCount_wheelSpins"},
    {2000000011, "wCount_clubStars"},
    {2000000012, "fCount_clubsJoined"},
    {2000000013, "fCount_takenApart"},
    {2000000014, "fCount_rebirths"},
    {2000000015, "fCount_courses"},
}
