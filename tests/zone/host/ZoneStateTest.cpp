#include "zone/host/ZoneState.h"

namespace Varnis::Game3D::Host {

TEST(ZoneState, TellsWhatDiffers) {
    ZoneState host;
    host.Add(7, "unit", 1001).Set("HP", 40);
    host.Things[7].Set("place", Geometry::Vector3(1.5F, -0.0F, 0.1F));
    host.Variables["weather"] = ZoneState::TextOf("snow");
    ZoneState client = host;
    EXPECT_EQ(ZoneState::Difference(host, client), "");
    EXPECT_EQ(host.ToString(),
              "unit 7: template 1001\nunit 7: HP 40\nunit 7: place 1.5 0 0.1\nvariable weather: \"snow\"\n");

    client.Things[7].Set("HP", 39);
    client.Markers["gate"] = "closed";
    EXPECT_EQ(ZoneState::Difference(host, client),
              "- unit 7: HP 40\n+ marker gate: closed\n+ unit 7: HP 39\n");
}

}  // namespace Varnis::Game3D::Host
