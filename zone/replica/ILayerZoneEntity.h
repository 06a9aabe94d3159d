#pragma once

#include <memory>
#include <string_view>

#include "base/geometry/shapes/VoxelShapes.h"
#include "zone/replica/Names.h"
#include "zone/replica/space/LayerSpaceDivision.h"

namespace Varnis::Game3D::Slave::Helper {

// Something solid in a zone, as searches and contact tests see it: a unit, an item, or a decoration.
class ILayerZoneEntity {
public:
    virtual ~ILayerZoneEntity() = default;

    // The middle of the bottom.
    virtual Vector3 Position() const = 0;
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }
    virtual float RadiusSize() const = 0;
    virtual float BodyHeight() const = 0;
    Geometry::VoxelCylinder VoxelBody() const { return {Position(), RadiusSize(), BodyHeight()}; }
    // The ground that the object covers. Null if that is a circle of RadiusSize.
    virtual const IZoneShape* ZoneShape() const = 0;
    // Whether the object blocks the way like a wall.
    virtual bool IsStaticBlock() const = 0;

    // The entry in the space division of the zone. It is in no cell while the zone has none.
    virtual ZoneUserCellNode& CurrentCellNode() const = 0;
};

}  // namespace Varnis::Game3D::Slave::Helper

namespace Varnis::Game3D::Slave::Layer {

// Makes a kind of objects solid. `Base` is a LayerObject whose constructor takes one argument, the zone, and
// the name of the class.
template <class Base>
class SolidObject : public Base, public Helper::ILayerZoneEntity {
public:
    using Base::X;
    using Base::Y;
    using Base::Z;
    Vector3 Position() const override { return Base::Position(); }
    float RadiusSize() const override { return Base::RadiusSize(); }
    float BodyHeight() const override = 0;
    Helper::ZoneUserCellNode& CurrentCellNode() const final { return *node_; }
    // The cell in which the object is. Null if it is in none.
    Helper::ZoneSpaceCellNode* CurrentSpaceCellNode() const { return node_->SpaceCell(); }

protected:
    template <class What>
    SolidObject(What&& what, LayerZone& parent, std::string_view className)
        : Base(std::forward<What>(what), parent, className) {}

private:
    const std::unique_ptr<Helper::ZoneUserCellNode> node_ = std::make_unique<Helper::ZoneUserCellNode>(*this);
};

}  // namespace Varnis::Game3D::Slave::Layer
