#pragma once

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "zone/data/Basics.h"
#include "zone/data/ZoneEnums.schema.h"

namespace Orbel::Data::Helper {
class WayPointAstar;
}
namespace Orbel::Data::Message {
struct BattleAction;
struct BattleNotify;
struct ObjectAction;
struct ObjectNotify;
}  // namespace Orbel::Data::Message
namespace Orbel::Data::Misc {
struct IZoneShape;
struct LaunchEffect;
}  // namespace Orbel::Data::Misc
namespace Orbel::Data::Template {
struct Config;
struct ItemTemplate;
struct SpellTemplate;
}  // namespace Orbel::Data::Template
namespace Orbel::Data::ZoneEditor {
struct SceneData;
struct SceneObjectData;
}  // namespace Orbel::Data::ZoneEditor

// The names that all of the replica's code uses.
namespace Varnis::Game3D::Slave {

using Geometry::Vector2;
using Geometry::Vector3;

using namespace Orbel::Data::Message;
using namespace Orbel::Data::Misc;
using namespace Orbel::Data::Template;
using namespace Orbel::Data::ZoneEditor;
using CastTarget = SkillTemplate_CastTarget;
using Orbel::Data::Helper::WayPointAstar;

namespace Layer {
class LayerEditorArea;
class LayerEditorDecoration;
class LayerFlag;
class LayerItem;
class LayerObject;
class LayerObjectComponent;
class LayerPlayer;
class LayerSpell;
class LayerUnit;
class LayerZone;
class LayerZoneObject;
}  // namespace Layer

namespace Helper {
class LayerSpaceDivision;
}

}  // namespace Varnis::Game3D::Slave
