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

    // The area that covers this cell; null for none.
    Layer::LayerEditorArea* Area = nullptr;
};

// The entry of one solid object.
class ZoneUserCellNode : public Space::SpaceDivision<ILayerZoneEntity>::SpaceUserTag {
public:
    using SpaceUserTag::SpaceUserTag;

    // Null when it is in none.
    ZoneSpaceCellNode* SpaceCell() const noexcept {
        return static_cast<ZoneSpaceCellNode*>(SpaceUserTag::SpaceCell());
    }
};

// Knows which solid objects of a zone are near; SpaceDivision.h tells how. Its cells are squares.
class LayerSpaceDivision : public Space::SpaceDivision<ILayerZoneEntity> {
public:
    LayerSpaceDivision(float width, float height, float cellSize)
        : SpaceDivision(width, height, cellSize, cellSize) {}

    // Null outside of the zone.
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
