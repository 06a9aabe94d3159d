#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/lockstep/entities/EntityRef.h"

namespace Lockstep {

class FrameBase;
class ComponentPrototype;
class Body3D_Prototype;
class Collider3D_Prototype;
class Transform3D_Prototype;
class ViewLink_Prototype;

// What a prototype may ask for while it becomes part of a frame.
class PrototypeContext {
public:
    // For an entity of a map. Ids name the entities of the whole map.
    PrototypeContext(FrameBase& frame, std::string name, std::span<const EntityRef> mapEntities)
        : frame_(frame), name_(std::move(name)), entities_(mapEntities) {}
    // For a single entity, whose id is 1.
    PrototypeContext(FrameBase& frame, std::string name, const EntityRef& entity)
        : PrototypeContext(frame, std::move(name), std::span(&entity, 1)) {}

    // Ids count from 1. An id of 0 or less names no entity. An unknown id names none either, and logs an
    // error.
    EntityRef Resolve(int mapEntityId) const;
    // Logs an error that names the prototype.
    void Error(const std::string& what) const;

private:
    FrameBase& frame_;
    std::string name_;
    std::span<const EntityRef> entities_;
};

// Goes through prototypes by their types. A game adds one Visit for each of its own.
class ComponentPrototypeVisitorBase {
public:
    virtual ~ComponentPrototypeVisitorBase() = default;
    virtual void Visit(const Transform3D_Prototype& prototype);
    virtual void Visit(const Collider3D_Prototype& prototype);
    virtual void Visit(const Body3D_Prototype& prototype);
    virtual void Visit(const ViewLink_Prototype& prototype);
    virtual void VisitFallback(const ComponentPrototype&) {}
};

// A component as designers write it. The classes behind this one are for values nested in it. Prototypes are
// read-only and serve any number of entities.
class ComponentPrototype {
public:
    virtual ~ComponentPrototype() = default;
    // Returns false when there is no such entity, or when the component replaced an earlier one.
    virtual bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext& context) const = 0;
    virtual void Dispatch(ComponentPrototypeVisitorBase& visitor) const { visitor.VisitFallback(*this); }
};
class StructPrototype {
public:
    virtual ~StructPrototype() = default;
};
class UnionPrototype {
public:
    virtual ~UnionPrototype() = default;
    // The name of the member that is set, in capitals; empty for none.
    std::string _field_used_;
};
class DictionaryEntryPrototype {
public:
    virtual ~DictionaryEntryPrototype() = default;
};

// The components of one entity.
class EntityPrototypeContainer {
public:
    virtual ~EntityPrototypeContainer() = default;
    // Appends the components in the order in which the entity gets them.
    virtual void Collect(std::vector<const ComponentPrototype*>& result) const = 0;
};

}  // namespace Lockstep
