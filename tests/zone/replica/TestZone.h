#pragma once

#include <gtest/gtest.h>

#include "tests/zone/replica/ZoneWorld.h"

namespace Varnis::Game3D::Slave::Layer {

// Each test begins in a new zone.
class TestZone : public testing::Test, protected ZoneWorld {
protected:
    void SetUp() override { EnterPlane(); }
};

}  // namespace Varnis::Game3D::Slave::Layer
