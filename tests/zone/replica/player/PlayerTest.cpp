#include "tests/zone/replica/TestZone.h"
namespace Varnis::Game3D::Slave::Layer {
TEST_F(TestZone, Begins) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    ASSERT_NE(player, nullptr);
    Frame(50);
    EXPECT_EQ(player->Z(), GroundZ);
}
}
