#pragma once

#include <memory>

#include "framework/spatial/space/SpaceDivision.h"

namespace Varnis::Game3D::Slave {

namespace Layer {
class LayerEditorArea;
}

namespace Helper {

class ILayerZoneEntity;

// One cell of a zone.
class ZoneSpaceCellNode : public Space::SpaceDivision<ILayerZoneEntity>::SpaceCellNode {
public:
    using SpaceCellNode::SpaceCellNode;

    // The area that covers this cell. Null if there is none.
    Layer::LayerEditorArea* Area = nullptr;
};

// The entry of a solid object in the space division.
class ZoneUserCellNode : public Space::SpaceDivision<ILayerZoneEntity>::SpaceUserTag {
public:
    using SpaceUserTag::SpaceUserTag;

    // Null if the object is in no cell.
    ZoneSpaceCellNode* SpaceCell() const noexcept {
        return static_cast<ZoneSpaceCellNode*>(SpaceUserTag::SpaceCell());
    }
};

// Finds the solid objects of a zone that are near a place; see SpaceDivision.h. Its cells are squares.
class LayerSpaceDivision : public Space::SpaceDivision<ILayerZoneEntity> {
public:
    LayerSpaceDivision(float width, float height, float cellSize)
        : SpaceDivision(width, height, cellSize, cellSize) {}

    // Null outside the zone.
    ZoneSpaceCellNode* GetSpaceCellNode(float x, float y) const {
        return static_cast<ZoneSpaceCellNode*>(SpaceDivision::GetSpaceCellNode(x, y));
    }

protected:
    std::unique_ptr<SpaceCellNode> CreateSpaceCellNode(int cx, int cy) override {
        return std::make_unique<ZoneSpaceCellNode>(cx, cy);
    }
};

}  // namespace Helper
}  // namespace Varnis::Game3D::Slave
