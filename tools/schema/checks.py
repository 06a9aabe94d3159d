"""Finds what the names of the schemas stand for, and every mistake that C++ would not report with its place."""

from __future__ import annotations

import re
from collections.abc import Iterator

from model import (Area, Call, Constant, Declaration, Field, Group, Hex, Item, New, Operation, Place, SchemaError,
                   Sent, Setting, Step, Text, Type)

INTEGERS = {
    "byte": (0, 2**8 - 1), "sbyte": (-2**7, 2**7 - 1), "ushort": (0, 2**16 - 1), "short": (-2**15, 2**15 - 1),
    "uint": (0, 2**32 - 1), "int": (-2**31, 2**31 - 1), "ulong": (0, 2**64 - 1), "long": (-2**63, 2**63 - 1),
}

# The operations by which values of each type can travel. The first one is the default.
OPERATIONS = {
    "bool": ["Bool"], "byte": ["U8"], "sbyte": ["S8"], "ushort": ["U16"], "short": ["S16"],
    "uint": ["U32", "VU32"], "int": ["S32", "VS32"], "ulong": ["U64", "VU64"], "long": ["S64", "VS64"],
    "float": ["F32"], "double": ["F64"], "char": ["Unicode"], "decimal": ["DEC"], "string": ["UTF"],
    "DateTime": ["DateTime"], "TimeSpan": ["TimeSpan"], "BigInteger": ["BigInt"], "object": ["RawData"],
    "enum": ["Enum", "Enum8", "Enum32"],
    # The first four write a head that names the type. Body and Optional do not.
    "class": ["Obj", "ObjAny", "Ext", "ExtAny", "Body", "Optional"],
    "struct": ["Body", "Struct"],
    "list": ["List"], "map": ["Map"], "[]": ["Array"],
}
ELEMENT_COUNT = {"list": 1, "map": 2}
KNOWN_OPERATIONS = {"RawData", "Bytes"}.union(*OPERATIONS.values())

FIELD_OPTIONS = {"private", "local", "authored", "property"}
CLASS_OPTIONS = {"named", "wire"}
# The options of declarations of the simulation, by their kind.
FRAME_OPTIONS = {"record": {"authored"}, "component": {"authored", "singleton", "keepsRotation"},
                 "event": {"synced", "localOnly"}}

# The kinds whose values lie in the memory of a frame.
RECORDS = ("record", "component", "union")
# The kinds that fields hold by value, not by Ref.
VALUES = ("struct", *RECORDS)
# The highest id of a component: frames have a bit for each, see ComponentRegistry::MaxCount.
LAST_COMPONENT = 127
# The most types in a file. Compiling a file with that many takes about ten seconds.
MOST_TYPES = 80


class Checker:
    def __init__(self, areas: list[Area]):
        self.areas = areas
        self.errors: list[SchemaError] = []
        self.by_name: dict[str, Declaration] = {}

    def report(self, place: Place, reason: str) -> None:
        self.errors.append(SchemaError(place, reason))

    def run(self) -> list[SchemaError]:
        declarations = [declaration for area in self.areas for declaration in area.declarations]
        self.check_unique(declarations)
        for declaration in declarations:
            self.resolve_bases(declaration)
        self.check_loops(declarations)
        for declaration in declarations:
            for field in declaration.fields:
                self.resolve(field.type, declaration)
        if not self.errors:  # check() needs the types of all fields
            for declaration in declarations:
                self.check(declaration)
        self.check_events(declarations)
        if not self.errors:  # check_parts() needs all defaults
            for declaration in declarations:
                self.check_parts(declaration)
        return self.errors

    def check_unique(self, declarations: list[Declaration]) -> None:
        ids: dict[tuple, Declaration] = {}
        names: dict[str, Declaration] = {}
        for declaration in declarations:
            self.by_name.setdefault(declaration.full_name, declaration)
            # Programs find types by name without regard to upper and lower case.
            known = names.setdefault(declaration.full_name.lower(), declaration)
            if known is not declaration:
                self.report(declaration.place, f"{known.full_name} is already declared in {known.place}")
            # Components and events have series of ids of their own. That of events begins at 0.
            id = (declaration.kind if declaration.kind in ("component", "event") else "", declaration.id)
            if (declaration.id or declaration.kind == "event") and ids.setdefault(id, declaration) is not declaration:
                known = ids[id]
                number = declaration.id if id[0] else f"{declaration.id:#x}"  # as schemas write them
                self.report(declaration.place,
                            f"the id {number} is already that of {known.full_name} in {known.place}")
        areas: dict[str, Area] = {}
        for area in self.areas:
            if len(area.declarations) > MOST_TYPES:
                self.report(area.declarations[MOST_TYPES].place,
                            f"a file with more than {MOST_TYPES} types takes long to compile; begin another one")
            if areas.setdefault(area.name, area) is not area:
                self.report(Place(area.file, 1), f"{areas[area.name].file} has the same name")

    # ---- Names

    def find(self, name: str, owner: Declaration) -> list[Declaration]:
        """The declarations that `name` can mean in `owner`. Searches the class itself, then whatever encloses it, and
        then the namespaces that the file uses."""
        scopes = [owner.full_name + "+"]
        while (cut := max(scopes[-1][:-1].rfind("+"), scopes[-1][:-1].rfind("."))) >= 0:
            scopes.append(scopes[-1][:cut + 1])
        for scope in scopes:
            if scope + name in self.by_name:
                return [self.by_name[scope + name]]
        found = [self.by_name[f"{used}.{name}"] for used in owner.area.uses if f"{used}.{name}" in self.by_name]
        return found or ([self.by_name[name]] if name in self.by_name else [])

    def resolve(self, type: Type, owner: Declaration) -> bool:
        """Finds what the names in `type` stand for. False when this reported a mistake."""
        if not all([self.resolve(argument, owner) for argument in type.arguments]):
            return False
        if type.name in owner.parameters:
            type.is_parameter = True
            return True
        expected = ELEMENT_COUNT.get(type.name, 0)
        if type.name not in OPERATIONS or type.name in ("enum", "class", "struct"):
            found = self.find(type.name, owner)
            if len(found) != 1:
                self.report(type.place, f"unknown type '{type.name}'" if not found else
                            f"'{type.name}' is both " + " and ".join(one.full_name for one in found))
                return False
            type.target = found[0]
            if type.target.kind == "attribute":
                self.report(type.place, f"{type.target.full_name} is an attribute, not the type of a value")
                return False
            expected = len(type.target.parameters)
        if type.name != "[]" and len(type.arguments) != expected:
            self.report(type.place, f"'{type.name}' takes {expected} type arguments, not {len(type.arguments)}")
            return False
        if type.name == "map" and kind_of(type.arguments[0]) not in (*INTEGERS, "string", "char", "enum", "object", ""):
            self.report(type.place, f"{type.arguments[0]} cannot be the key of a map")
            return False
        return True

    def resolve_bases(self, declaration: Declaration) -> None:
        classes = 0
        for base in list(declaration.bases):
            if not self.resolve(base, declaration):
                declaration.bases.remove(base)
                continue
            kind = base.target.kind if base.target else base.name
            classes += kind == "class"
            if kind != "interface" and (kind != "class" or declaration.kind != "class" or classes > 1):
                self.report(base.place, f"{declaration.full_name} cannot derive from {base}")
                declaration.bases.remove(base)

    def check_loops(self, declarations: list[Declaration]) -> None:
        """Reports classes that are among their own bases."""
        finished: set[Declaration] = set()

        def walk(declaration: Declaration, path: list[Declaration]) -> None:
            if declaration in path:
                if declaration is path[0]:
                    self.report(declaration.place, f"the base of {declaration.full_name} leads back to itself")
                return
            if declaration not in finished:
                for base in declaration.bases:
                    walk(base.target, path + [declaration])
            finished.add(declaration)

        for declaration in declarations:
            walk(declaration, [])

    # ---- Declarations

    def check(self, declaration: Declaration) -> None:
        if declaration.kind not in ("event", "asset"):
            self.check_marks(declaration.marks, declaration)
        elif any(mark.name != "Seed" or [*map(type, mark.arguments)] != [int] for mark in declaration.marks):
            self.report(declaration.place, "the only mark here is Seed(number)")
        for option in declaration.options - FRAME_OPTIONS.get(declaration.kind, CLASS_OPTIONS):
            self.report(declaration.place, f"unknown option '{option}'")
        if declaration.is_enum:
            self.check_members(declaration)
            return
        self.check_record(declaration)
        if declaration.kind == "interface" and declaration.id:
            self.report(declaration.place, "an interface has no id")
        if declaration.kind == "interface" and declaration.fields:
            self.report(declaration.fields[0].place, "an interface has no fields")
        names: dict[str, Field | Constant] = {}
        for base in declaration.lineage()[1:]:
            names.update({field.name: field for field in base.fields})
        for named in [*declaration.fields, *declaration.constants]:
            if known := names.get(named.name):
                self.report(named.place, f"'{named.name}' is already declared in {known.place}")
            names[named.name] = named
        for field in declaration.fields:
            self.check_field(field, declaration)
        for setting in declaration.settings:
            self.check_setting(setting, declaration, declaration)
        for constant in declaration.constants:
            self.check_constant(constant, names)
        for getter in declaration.getters:
            self.check_marks(getter.marks, declaration)
            if getter.name not in words_in_code(declaration) and not is_partly_external(declaration):
                self.report(getter.place, f"{declaration.full_name} has no function '{getter.name}'")
        self.check_body(declaration, names)

    def check_events(self, declarations: list[Declaration]) -> None:
        """Reports a gap in the ids of events, since a table has their names by id."""
        events = sorted((one for one in declarations if one.kind == "event"), key=lambda one: one.id)
        for id, event in enumerate(events):
            if event.id != id:
                self.report(event.place, f"there is no event with the id {id}")
                return

    def check_record(self, declaration: Declaration) -> None:
        names = [field.name for field in declaration.fields]
        if declaration.kind == "component" and not declaration.id:
            self.report(declaration.place, "a component needs its id")
        if declaration.kind == "component" and declaration.id > LAST_COMPONENT:
            self.report(declaration.place, f"{declaration.id} is above {LAST_COMPONENT}, the last id of a component")
        if declaration.kind == "union" and not names:
            self.report(declaration.place, "a union needs members")
        if "localOnly" in declaration.options and "PlayerRef" not in names:
            self.report(declaration.place, "an event for one player alone needs a PlayerRef")

    def check_members(self, declaration: Declaration) -> None:
        if declaration.width not in INTEGERS:
            self.report(declaration.place, f"the numbers of an enumeration cannot be of type '{declaration.width}'")
            return
        lowest, highest = INTEGERS[declaration.width]
        names = set()
        for member in declaration.members:
            if member.name in names:
                self.report(member.place, f"{declaration.full_name} has two members '{member.name}'")
            if not lowest <= member.value <= highest:
                self.report(member.place, f"{member.value} does not fit into {declaration.width}")
            names.add(member.name)
            self.check_marks(member.marks, declaration)

    def check_marks(self, marks: list, owner: Declaration) -> None:
        for mark in marks:
            found = [one for one in self.find(mark.name + "Attribute", owner) if one.kind == "attribute"]
            if len(found) != 1:
                self.report(mark.place, f"unknown mark '{mark.name}'")
                continue
            mark.target = found[0]
            for index, argument in enumerate(mark.arguments):
                if isinstance(argument, str) and not isinstance(argument, Text) and argument != "null":
                    mark.arguments[index] = self.named_argument(argument, mark.place, owner)

    def named_argument(self, name: str, place: Place, owner: Declaration) -> object:
        """What a name stands for as the argument of a mark: a type, or a member of an enumeration."""
        if found := self.find(name, owner):
            return Type(place, name, target=found[0])
        enumeration, _, member = name.rpartition(".")
        for found in self.find(enumeration, owner):
            if any(one.name == member for one in found.members):
                return found, member
        self.report(place, f"'{name}' is neither a type nor a member of an enumeration")
        return 0

    def check_constant(self, constant: Constant, names: dict) -> None:
        if constant.type not in INTEGERS:
            self.report(constant.place, f"a constant cannot be of type '{constant.type}'")
        elif not INTEGERS[constant.type][0] <= constant.value <= INTEGERS[constant.type][1]:
            self.report(constant.place, f"{constant.value} does not fit into {constant.type}")
        for name in constant.fields:
            if not isinstance(names.get(name), Field):
                self.report(constant.place, f"there is no field '{name}' to fill the caption")

    def check_field(self, field: Field, owner: Declaration) -> None:
        in_frame = is_of_simulation(owner.area)
        for option in field.options - ({"authored"} if in_frame else FIELD_OPTIONS):
            self.report(field.place, f"unknown option '{option}'")
        if owner.kind not in RECORDS:  # turning.py checks the marks in records
            self.check_marks(field.marks, owner)
        if not in_frame:
            field.operation = self.complete(field.operation, field.type, field.place)
        if field.default is not None:
            self.check_default(field.default, field.type, field.place, owner)
        if owner.kind in RECORDS and field.default is not None:
            self.report(field.place, "the records of a frame begin with zeros")
        if owner.kind in (*RECORDS, "event") and not is_plain(field.type):
            self.report(field.place, f"{field.type} is no plain data")

    def check_parts(self, declaration: Declaration) -> None:
        """Reports classes whose new objects would contain a new object of the same class, and so on without end."""
        for part in [*declaration.fields, *declaration.settings]:
            if any(holds(type.target, declaration, set()) for type in comes_with(part)):
                self.report(part.place, f"{declaration.full_name} would lie inside itself")

    # ---- Defaults

    def check_setting(self, setting: Setting, declaration: Declaration, owner: Declaration) -> None:
        for ancestor in declaration.lineage():
            for field in ancestor.fields:
                if field.name == setting.name:
                    setting.field = field
                    self.check_default(setting.value, field.type, setting.place, owner)
                    return
        self.report(setting.place, f"{declaration.full_name} has no field '{setting.name}'")

    def check_default(self, value: object, type: Type, place: Place, owner: Declaration) -> None:
        if not self.fits(value, type, place, owner):
            shown = ("new" if isinstance(value, New) else f"{value.function}()" if isinstance(value, Call) else
                     f'"{value}"' if isinstance(value, Text) else value)
            self.report(place, f"the default {shown} does not fit {type}")

    def fits(self, value: object, type: Type, place: Place, owner: Declaration) -> bool:
        kind = kind_of(type)
        if isinstance(value, New):
            return self.can_make(value, type, kind, place, owner)
        if isinstance(value, Call):
            return value.function in words_in_code(owner) and not is_of_simulation(owner.area)
        if isinstance(value, bool):
            return kind == "bool"
        if isinstance(value, int):
            lowest, highest = INTEGERS.get(kind, (0, -1))
            if isinstance(value, Hex) and 0 <= value <= highest - lowest:
                return True
            return lowest <= value <= highest or kind in ("float", "double", "decimal") or is_fixed(type)
        if isinstance(value, float):
            return kind in ("float", "double", "decimal") or is_fixed(type)
        if isinstance(value, Text):
            return kind == "string"
        if value == "now":
            return kind == "DateTime"
        if value == "nan":
            return kind in ("float", "double")
        return kind == "enum" and any(member.name == value for member in type.target.members)

    def can_make(self, value: New, type: Type, kind: str, place: Place, owner: Declaration) -> bool:
        if value.type is None:
            value.type = type
        elif not self.resolve(value.type, owner):
            return True
        made = value.type.target
        if kind in ("list", "map", "[]"):
            return value.type is type and not value.settings
        if kind != "class" or made is None or made.kind != "class":
            return False
        if made.is_abstract:
            self.report(place, f"{made.full_name} is abstract")
        for setting in value.settings:
            self.check_setting(setting, made, owner)
        return type.target.kind == "interface" or type.target in made.lineage()

    # ---- Bodies

    def complete(self, operation: Operation | None, type: Type, place: Place) -> Operation:
        """Fills in the default operation where the schema states none, also for elements."""
        kind = kind_of(type)
        is_bytes = type.name == "[]" and type.rank == 1 and type.arguments[0].name == "byte"
        is_grid = type.name == "[]" and type.rank > 1  # streams only have collections with one dimension
        if operation is None:
            if type.is_parameter or is_bytes or is_grid:
                return Operation("Bytes" if is_bytes else "RawData")
            operation = Operation(OPERATIONS[kind][0])
        elif operation.name not in KNOWN_OPERATIONS:
            self.report(place, f"unknown wire operation '{operation.name}'")
            return operation
        elif operation.name == "RawData" or (operation.name == "Bytes" and is_bytes):
            return operation
        elif operation.name not in OPERATIONS.get(kind, []) or is_grid:
            self.report(place, f"the wire operation {operation.name} does not carry {type}")
            return operation
        if kind not in ("list", "map", "[]"):
            if operation.elements:
                self.report(place, f"{operation.name} carries no elements")
            return operation
        if operation.elements and len(operation.elements) != len(type.arguments):
            self.report(place, f"{operation.name} takes {len(type.arguments)} wire operations")
            return operation
        stated = operation.elements or [None] * len(type.arguments)
        elements = [self.complete(one, argument, place) for one, argument in zip(stated, type.arguments)]
        return Operation(operation.name, elements)

    def check_body(self, declaration: Declaration, names: dict) -> None:
        known = set(names) | {"true", "false"} | words_in_code(declaration)
        known.update(constant.name for ancestor in declaration.lineage() for constant in ancestor.constants)
        sent: set[str] = set()
        for item in items_in(declaration.before + declaration.body + declaration.after):
            if isinstance(item, Sent):
                self.check_sent(item, declaration, names, sent)
            elif isinstance(item, (Group, Step)) and not is_partly_external(declaration):
                text = item.condition if isinstance(item, Group) else item.call
                for name in re.findall(r"(?<![\w.:])[A-Za-z_]\w*", text):
                    if name not in known:
                        self.report(item.place, f"unknown name '{name}'")
        if "wire" in declaration.options:
            for field in declaration.fields:
                if field.name not in sent and "local" not in field.options:
                    self.report(field.place, f"'{field.name}' does not travel; say so with [local]")

    def check_sent(self, item: Sent, declaration: Declaration, names: dict, sent: set[str]) -> None:
        if item.field is None:
            item.field = names.get(item.name)
            if not isinstance(item.field, Field):
                self.report(item.place, f"{declaration.full_name} has no field '{item.name}'")
                item.field = None
                return
            if item.operation is not None:
                item.operation = self.complete(item.operation, item.field.type, item.place)
        sent.add(item.name)


def words_in_code(declaration: Declaration) -> set[str]:
    """All words in the `code` blocks of the class, its bases and its interfaces."""
    inherited = [words_in_code(base.target) for base in declaration.bases if base.target]
    return set(re.findall(r"\w+", declaration.code)).union(*inherited)


def is_partly_external(declaration: Declaration) -> bool:
    """Whether the class or a base is written by hand. Such a class can have members that no schema tells."""
    return any(one.is_external for one in declaration.lineage())


def made_by(value: object) -> Iterator[Type]:
    """The types of the objects that a default makes."""
    if isinstance(value, New):
        yield value.type
        for setting in value.settings:
            yield from made_by(setting.value)


def comes_with(part: Field | Setting) -> Iterator[Type]:
    """The types of everything that a new object contains in this field: a structure, and the objects of its default."""
    if isinstance(part, Field) and kind_of(part.type) in VALUES:
        yield part.type
    yield from (type for type in made_by(part.default if isinstance(part, Field) else part.value) if type.target)


def holds(outer: Declaration, inner: Declaration, seen: set[Declaration]) -> bool:
    """Whether each new object of `outer` contains one of `inner`."""
    if inner in outer.lineage():
        return True
    if outer in seen:
        return False
    seen.add(outer)
    parts = [part for one in outer.lineage() for part in [*one.fields, *one.settings]]
    return any(holds(type.target, inner, seen) for part in parts for type in comes_with(part))


def kind_of(type: Type) -> str:
    """The key of OPERATIONS; "" for a type parameter."""
    if type.is_parameter:
        return ""
    if type.target is None:
        return type.name
    return {"flags": "enum", "interface": "class"}.get(type.target.kind, type.target.kind)


def authored(declaration: Declaration) -> list[Field]:
    """The fields that a designer sets. Of a union these are all members."""
    return [field for field in declaration.fields
            if declaration.kind == "union" or "authored" in declaration.options | field.options]


def is_fixed(type: Type) -> bool:
    """Whether the type is the fixed-point number of the simulation."""
    return type.target is not None and type.target.full_name == "Lockstep.Fixed"


def is_of_simulation(area: Area) -> bool:
    """Whether frame.py writes the C++ of the file. One type of the simulation is enough for all others in it."""
    return area.has_tables or any(one.kind in (*RECORDS, "event", "asset") or (one.is_external and one.fields)
                                  for one in area.declarations)


def is_plain(type: Type) -> bool:
    """Whether values of the type can lie in the memory of a frame. Lists and maps are handles there."""
    kind = kind_of(type)
    if kind == "struct":
        return type.target.is_external and bool(type.target.fields)
    if kind in RECORDS:
        return True
    return kind in ("bool", "enum", *INTEGERS) or (kind in ("list", "map") and all(map(is_plain, type.arguments)))


def items_in(items: list[Item]) -> Iterator[Item]:
    for item in items:
        yield item
        if isinstance(item, Group):
            yield from items_in(item.items)
