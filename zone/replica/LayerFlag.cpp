/*
 * Places scene markers and, for two kinds, ties them to the cells of the zone. Constructors only
 * take over the designer's data. OnInit does what needs terrain and cells, which InitSceneData has
 * made by then: a decoration enters the space division as a solid object, while an area writes
 * itself into the cells it covers.
 */
#include "zone/replica/LayerFlag.h"

#include "zone/data/ZoneShapes.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

LayerFlag::LayerFlag(const Ref<SceneObjectData>& data, LayerZone& parent, std::string_view className)
    : LayerObject(parent, className), data_(data), enable_(data->Enable), tag_(data->Tag) {
    position_ = data->Position();
}

LayerEditorDecoration::LayerEditorDecoration(const Ref<DecorationData>& data, LayerZone& parent)
    : LayerFlagOf(data, parent, "LayerEditorDecoration"), shape_(data->ToZoneShape()) {}

bool LayerEditorDecoration::Touch(const LayerUnit& u) const {
    // Without a shape the decoration covers no ground, so no unit can stand in it.
    return shape_ != nullptr && LayerZone::TouchObject2(u, *this);
}

void LayerEditorDecoration::OnInit() {
    Parent().SwapSpace(*this, true);
}

void LayerEditorArea::OnInit() {
    Helper::LayerSpaceDivision* const division = Parent().SpaceDiv().get();
    if (division == nullptr)
        throw InvalidOperationException("The zone has no cells for the area " + ToString() + ".");
    const float w = Data.W / 2, h = Data.H / 2;
    const auto cells = division->Clamp(X() - w, Y() - h, X() + w, Y() + h);
    const float edge = Parent().SpaceDivSizeW();
    aabb_.Min =
        Vector3(static_cast<float>(cells.x1) * edge, static_cast<float>(cells.y1) * edge, Z() - Data.Height);
    // Cell indices are inclusive, hence the + 1: with cells 8 wide, x1 = 2 and x2 = 4 give bounds
    // from 16 to 40.
    aabb_.Max = Vector3(static_cast<float>(cells.x2 + 1) * edge, static_cast<float>(cells.y2 + 1) * edge,
                        Z() + Data.Height);
    for (int x = cells.x1; x <= cells.x2; ++x)
        for (int y = cells.y1; y <= cells.y2; ++y)
            static_cast<Helper::ZoneSpaceCellNode*>(division->GetSpaceCell(x, y))->Area = this;
}

}  // namespace Varnis::Game3D::Slave::Layer
