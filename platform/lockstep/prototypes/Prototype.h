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
    // An entity of a map: ids name the entities that were made for all of the map.
    PrototypeContext(FrameBase& frame, std::string name, std::span<const EntityRef> mapEntities)
        : frame_(frame), name_(std::move(name)), entities_(mapEntities) {}
    // An entity on its own: it is number 1.
    PrototypeContext(FrameBase& frame, std::string name, const EntityRef& entity)
        : PrototypeContext(frame, std::move(name), std::span(&entity, 1)) {}

    // An id counts the entities from 1. 0 and less name none; an id that nobody has does so with an error in
    // the log.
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

// A component, and values nested in it, as designers write them. All are read-only and serve any number of
// entities.
class ComponentPrototype {
public:
    virtual ~ComponentPrototype() = default;
    // Gives false unless the entity exists and had no such component.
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
    // The name of the member in capitals; empty for none.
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
    // Appends them in the order in which the entity gets them.
    virtual void Collect(std::vector<const ComponentPrototype*>& result) const = 0;
};

}  // namespace Lockstep
