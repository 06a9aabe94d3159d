"""How entities of a course turn together with the piece in which they stand. docs/schema.md explains the marks."""

from __future__ import annotations

from checks import RECORDS, authored, kind_of
from cpp import spelled
from model import Area, Declaration, Field, SchemaError, Text, Type

VECTORS = ("Lockstep.FixedVector2", "Lockstep.FixedVector3", "Lockstep.FixedQuaternion")


def check(areas: list[Area]) -> list[SchemaError]:
    """Reports wrong marks, and vectors without a mark in any component that designers set."""
    declarations = [one for area in areas for one in area.declarations if one.kind in RECORDS]
    errors = [error for one in declarations for field in one.fields for error in wrong_marks(field, one)]
    seen: set[Declaration] = set()

    def walk(record: Declaration) -> None:
        if record in seen:
            return
        seen.add(record)
        for field in authored(record):
            if is_own(field):
                continue
            if kind_of(element(field.type)) in RECORDS:
                walk(element(field.type).target)
            elif has_vectors(field.type) and marks_of(field).keys().isdisjoint(("Place", "Way")):
                errors.append(SchemaError(field.place, f"'{field.name}' has to say how it turns with a piece of a "
                                                       "course: Place, Way or Own"))

    for component in declarations:
        if component.kind == "component":
            walk(component)
    return errors


def wrong_marks(field: Field, owner: Declaration) -> list[SchemaError]:
    target = element(field.type).target
    others = [[one.name] for one in owner.fields if one is not field and str(one.type) == str(field.type)]
    errors = []
    for mark in field.marks:
        if mark.name in ("Place", "Way"):
            fits = target is not None and target.full_name == "Lockstep.FixedVector3" and not mark.arguments
            needs = "is for a FixedVector3 or a list of them"
        elif mark.name == "Own":
            fits, needs = [*map(type, mark.arguments)] in ([], [Text]), "takes a condition as a text, or nothing"
        elif mark.name == "Across":
            fits, needs = mark.arguments in others, "takes another field of the same type"
        else:
            errors.append(SchemaError(mark.place, f"unknown mark '{mark.name}'"))
            continue
        if not fits:
            errors.append(SchemaError(mark.place, f"{mark.name} {needs}"))
    return errors


# ---- What the marks say

def marks_of(field: Field) -> dict[str, list]:
    """The arguments of the field's marks, by the names of the marks."""
    return {mark.name: mark.arguments for mark in field.marks}


def is_own(field: Field) -> bool:
    """Whether the field never turns. A mark Own with a condition is not enough."""
    return marks_of(field).get("Own") == []


def element(type: Type) -> Type:
    return type.arguments[0] if type.name == "list" else type


def has_vectors(type: Type) -> bool:
    """Whether the type has vectors that need a mark. MoveWith does not go into maps, so any record in a map counts."""
    if type.name in ("list", "map"):
        return any(kind_of(one) in RECORDS or has_vectors(one) for one in type.arguments)
    return type.target is not None and (type.target.full_name in VECTORS or
                                        any(has_vectors(field.type) for field in type.target.fields))


def turns(record: Declaration, seen: tuple[Declaration, ...] = ()) -> bool:
    """Whether the record has a field that turns with a piece of a course."""
    return record not in seen and any(field_turns(field, (*seen, record)) for field in authored(record))


def field_turns(field: Field, seen: tuple[Declaration, ...] = ()) -> bool:
    inner = element(field.type)
    return not is_own(field) and (not marks_of(field).keys().isdisjoint(("Place", "Way", "Across")) or
                                  (kind_of(inner) in RECORDS and turns(inner.target, seen)))


# ---- C++

def function(declaration: Declaration) -> str:
    """The body of the C++ function MoveWith. Its parameter `stand` tells how the piece is moved and turned."""
    return "".join(f"    {statement(field)}\n" for field in authored(declaration) if field_turns(field))


def statement(field: Field) -> str:
    name, marks = spelled(field.name), marks_of(field)
    if "Across" in marks:
        return f"if (stand.IsAcross()) std::swap({name}, {spelled(marks['Across'][0])});"
    value = "one" if field.type.name == "list" else name
    if kind_of(element(field.type)) in RECORDS:
        change = f"{value}.MoveWith(stand);"
    else:
        change = f"{value} = stand.{'Place' if 'Place' in marks else 'Turn'}({value});"
    if field.type.name == "list":
        change = f"for (auto& one : {name}) {change}"
    return f"if (!({marks['Own'][0]})) {change}" if "Own" in marks else change
