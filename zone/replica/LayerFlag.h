#pragma once

#include <string>

#include "base/geometry/BoundingBox.h"
#include "zone/data/SceneObjects.schema.h"
#include "zone/replica/LayerObject.h"

namespace Varnis::Game3D::Slave::Layer {

// A marker that designers have placed in the scene. It stays in its place as long as the zone lives. The
// server can open and close decorations, and change tags.
class LayerFlag : public LayerObject {
public:
    // The data are shared with the scene, not copied.
    const Ref<SceneObjectData>& EditorData() const noexcept { return data_; }
    bool Enable() const noexcept { return enable_; }
    const Text& Tag() const noexcept { return tag_; }

    std::string_view Name() const override { return data_->Name; }
    // The same as Name().
    std::string_view DisplayName() const override { return data_->Name; }
    std::string ToString() const override { return std::string(Name()); }
    float BodyHeight() const override { return data_->Height; }
    float BodyBlockSize() const override { return 0; }
    float Direction() const override { return 0; }
    // The ground that the marker covers. Null if it covers none.
    virtual const IZoneShape* ZoneShape() const { return nullptr; }

    // Called once, after all markers of the scene were made.
    virtual void OnInit() {}

protected:
    LayerFlag(const Ref<SceneObjectData>& data, LayerZone& parent, std::string_view className);

private:
    // Changes enable_ and tag_ when the server says so.
    friend LayerZone;

    const Ref<SceneObjectData> data_;
    bool enable_;
    Text tag_;
};

// A marker with data of the class D.
template <class D, class Base = LayerFlag>
class LayerFlagOf : public Base {
public:
    LayerFlagOf(const Ref<D>& data, LayerZone& parent, std::string_view className)
        : Base(data, parent, className), Data(*data) {}

    const D& Data;
};

// The places of units and items, which also have a direction.
class LayerEditorUnit : public LayerFlagOf<UnitData> {
public:
    LayerEditorUnit(const Ref<UnitData>& data, LayerZone& parent)
        : LayerFlagOf(data, parent, "LayerEditorUnit") {}
    float Direction() const override { return Data.Direction; }
};
class LayerEditorItem : public LayerFlagOf<ItemData> {
public:
    LayerEditorItem(const Ref<ItemData>& data, LayerZone& parent)
        : LayerFlagOf(data, parent, "LayerEditorItem") {}
    float Direction() const override { return Data.Direction; }
};

class LayerEditorRegion : public LayerFlagOf<RegionData> {
public:
    LayerEditorRegion(const Ref<RegionData>& data, LayerZone& parent)
        : LayerFlagOf(data, parent, "LayerEditorRegion") {}
};
class LayerEditorPoint : public LayerFlagOf<PointData> {
public:
    LayerEditorPoint(const Ref<PointData>& data, LayerZone& parent)
        : LayerFlagOf(data, parent, "LayerEditorPoint") {}
};

// An object to look at. If it is blockable, it is a wall while it is enabled.
class LayerEditorDecoration : public LayerFlagOf<DecorationData, SolidObject<LayerFlag>> {
public:
    LayerEditorDecoration(const Ref<DecorationData>& data, LayerZone& parent);

    float Direction() const override { return Data.Direction; }
    float BodyBlockSize() const override { return Data.Radius(); }
    float BodyHeight() const override { return Data.Height; }
    const IZoneShape* ZoneShape() const override { return shape_.Get(); }
    bool IsStaticBlock() const override { return Enable() && Data.Blockable; }

    // Whether a unit stands in the decoration. It does not have to be enabled.
    bool Touch(const LayerUnit& u) const;

    void OnInit() override;

private:
    const Ref<IZoneShape> shape_;
};

// A part of the ground with a name. It consists of whole cells of the space division; if two areas overlap,
// the later one in the scene gets the cell.
class LayerEditorArea : public LayerFlagOf<AreaData> {
public:
    LayerEditorArea(const Ref<AreaData>& data, LayerZone& parent)
        : LayerFlagOf(data, parent, "LayerEditorArea") {}

    // The bounds of its cells.
    const Geometry::BoundingBox& AABB() const noexcept { return aabb_; }

    // Raises an InvalidOperationException if the zone has no space division.
    void OnInit() override;

private:
    Geometry::BoundingBox aabb_;
};

}  // namespace Varnis::Game3D::Slave::Layer
