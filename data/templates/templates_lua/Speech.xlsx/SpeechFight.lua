-- Each voice with its sounds of AudioConfig, by the moment in a race.
return {
    _key_ = {"Id", "Name", "Icon", "Info", "BestPlayer", "GameTimeTenSecond", "First2DesignProgress_Speed", "EnterWater", "TriggerItem", "BeSkill", "ReachFinishPoint", "BeEliminate_Eliminate", "WinEliminateTurn_Eliminate", "ReachHalfIntegral_Integral", "TenSecondTimeRemainder_Integral", "BirthGlodBall", "Ball2DoorSelf", "BallFinals", "RandomScene1", "RandomScene2", "RandomScene3"},
    {10001, "voice_1000101", "voice-hot-pepper", "voice_1000102", {1000103}, {1000104}, {1000105}, {1000106}, {1000107}, {1000108}, {1000109}, {1000110}, {1000111}, {1000112}, {1000113}, {1000114}, {1000115}, {1000116}, {1000117}, {1000118}, {1000119}},
    {10002, "voice_1000201", "voice-granny-slow", "voice_1000202", {1000203}, {1000204}, {1000205}, {1000206}, {1000207}, {1000208}, {1000209}, {1000210}, {1000211}, {1000212}, {1000213}, {1000214}, {1000215}, {1000216}, {1000217}, {1000218}, {1000219}},
    {10003, "voice_1000301", "voice-tiny-trumpet", "voice_1000302", {1000303}, {1000304}, {1000305}, {1000306}, {1000307}, {1000308}, {1000309}, {1000310}, {1000311}, {1000312}, {1000313}, {1000314}, {1000315}, {1000316}, {1000317}, {1000318}, {1000319}},
    {10004, "voice_1000401", "voice-captain-ocean", "voice_1000402", {1000403}, {1000404}, {1000405}, {1000406}, {1000407}, {1000408}, {1000409}, {1000410}, {1000411}, {1000412}, {1000413}, {1000414}, {1000415}, {1000416}, {1000417}, {1000418}, {1000419}},
}
