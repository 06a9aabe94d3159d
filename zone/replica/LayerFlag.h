#pragma once

#include <string>

#include "base/geometry/BoundingBox.h"
#include "zone/data/SceneObjects.schema.h"
#include "zone/replica/LayerObject.h"

namespace Varnis::Game3D::Slave::Layer {

// A marker that designers have placed in the scene. It stays where it is, under its name, as long as the zone
// lives. The server can close and open decorations, and change tags.
class LayerFlag : public LayerObject {
public:
    // Shared with the scene.
    const Ref<SceneObjectData>& EditorData() const noexcept { return data_; }
    bool Enable() const noexcept { return enable_; }
    const Text& Tag() const noexcept { return tag_; }

    std::string_view Name() const override { return data_->Name; }
    // The name, too.
    std::string_view DisplayName() const override { return data_->Name; }
    std::string ToString() const override { return std::string(Name()); }
    float BodyHeight() const override { return data_->Height; }
    float BodyBlockSize() const override { return 0; }
    float Direction() const override { return 0; }
    // The ground that it covers; null for none.
    virtual const IZoneShape* ZoneShape() const { return nullptr; }

    // Called once, when all markers of the scene are there.
    virtual void OnInit() {}

protected:
    LayerFlag(const Ref<SceneObjectData>& data, LayerZone& parent);

private:
    // Changes the two at the server's word.
    friend LayerZone;

    const Ref<SceneObjectData> data_;
    bool enable_;
    Text tag_;
};

// One whose data are of the class D.
template <class D, class Base = LayerFlag>
class LayerFlagOf : public Base {
public:
    LayerFlagOf(const Ref<D>& data, LayerZone& parent) : Base(data, parent), Data(*data) {}

    const D& Data;
};

// Units and items that look somewhere.
class LayerEditorUnit : public LayerFlagOf<UnitData> {
public:
    using LayerFlagOf::LayerFlagOf;
    float Direction() const override { return Data.Direction; }
};
class LayerEditorItem : public LayerFlagOf<ItemData> {
public:
    using LayerFlagOf::LayerFlagOf;
    float Direction() const override { return Data.Direction; }
};

class LayerEditorRegion : public LayerFlagOf<RegionData> {
public:
    using LayerFlagOf::LayerFlagOf;
};
class LayerEditorPoint : public LayerFlagOf<PointData> {
public:
    using LayerFlagOf::LayerFlagOf;
};

// Something to look at. One that is blockable is a wall while it is enabled.
class LayerEditorDecoration : public LayerFlagOf<DecorationData, SolidObject<LayerFlag>> {
public:
    LayerEditorDecoration(const Ref<DecorationData>& data, LayerZone& parent);

    float Direction() const override { return Data.Direction; }
    float BodyBlockSize() const override { return Data.Radius(); }
    float BodyHeight() const override { return Data.Height; }
    const IZoneShape* ZoneShape() const override { return shape_.Get(); }
    bool IsStaticBlock() const override { return Enable() && Data.Blockable; }

    // Whether a unit stands in it, be it enabled or not.
    bool Touch(const LayerUnit& u) const;

    void OnInit() override;

private:
    const Ref<IZoneShape> shape_;
};

// A part of the ground with a name. It counts for whole cells of the zone's division, and is in none of its
// own; where two overlap, the later one of the scene has the cell.
class LayerEditorArea : public LayerFlagOf<AreaData> {
public:
    using LayerFlagOf::LayerFlagOf;

    // Around its cells.
    const Geometry::BoundingBox& AABB() const noexcept { return aabb_; }

    // A zone without a division raises an InvalidOperationException.
    void OnInit() override;

private:
    Geometry::BoundingBox aabb_;
};

}  // namespace Varnis::Game3D::Slave::Layer
