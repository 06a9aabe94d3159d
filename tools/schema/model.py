"""The content of a schema. reader.py makes these objects, and checks.py fills in the rest."""

from __future__ import annotations

from dataclasses import dataclass, field
from pathlib import PurePosixPath


@dataclass(frozen=True, order=True)
class Place:
    """Where something stands in the schemas."""

    file: str
    line: int

    def __str__(self) -> str:
        return f"{self.file}:{self.line}"


class SchemaError(Exception):
    def __init__(self, place: Place, reason: str):
        super().__init__(f"{place}: {reason}")
        self.place = place


@dataclass
class Type:
    """A type as a schema writes it: "int", "Item[]", "map<string, list<Item>>", "Value<T>"."""

    place: Place
    name: str  # "list", "map" and "[]" are containers
    arguments: list[Type] = field(default_factory=list)
    rank: int = 0  # dimensions of an array
    # What the name stands for: a declaration, or None for built-in types, containers and type parameters.
    target: Declaration | None = None
    is_parameter: bool = False

    def __str__(self) -> str:
        if self.name == "[]":
            return f"{self.arguments[0]}[{',' * (self.rank - 1)}]"
        return self.name + (f"<{', '.join(map(str, self.arguments))}>" if self.arguments else "")


@dataclass
class Operation:
    """How a value travels: "VS32", "List(Obj)"."""

    name: str
    elements: list[Operation] = field(default_factory=list)

    def __str__(self) -> str:
        return self.name + (f"({', '.join(map(str, self.elements))})" if self.elements else "")


class Text(str):
    """A text between quotes. Names are plain str."""


class Hex(int):
    """A number written in hexadecimal. It stands for its bits, which may be those of a negative one."""


@dataclass
class Call:
    """The default "Function()": the result of that function of the new object."""

    function: str


@dataclass
class New:
    """The default "new", "new Type" or "new Type { field = default }"."""

    type: Type | None
    settings: list[Setting]


@dataclass
class Mark:
    """A mark such as Desc("caption", "category")."""

    place: Place
    name: str
    arguments: list[object]
    target: Declaration | None = None


@dataclass
class Setting:
    """A default for a field of a base class, or of an object that a default makes."""

    place: Place
    name: str
    value: object
    field: Field | None = None


@dataclass
class Field:
    place: Place
    name: str
    type: Type
    operation: Operation | None
    default: object  # None for the default of the type
    options: set[str]
    marks: list[Mark]


@dataclass
class Getter:
    """A function of the class that TypeInfo shows as a property."""

    place: Place
    name: str
    marks: list[Mark]


@dataclass
class Group:
    """Items that travel only under a condition."""

    place: Place
    condition: str
    items: list[Item]


@dataclass
class Step:
    """A function that runs before a writer goes on."""

    place: Place
    call: str


@dataclass
class Sent:
    """A field in the order in which it travels. Inside `wire` it is named before its declaration is known."""

    place: Place
    name: str
    operation: Operation | None
    field: Field | None = None


@dataclass
class BasePart:
    """Where the part of the base class travels."""

    place: Place


Item = Group | Step | Sent | BasePart


@dataclass
class Constant:
    place: Place
    name: str
    type: str
    value: int
    caption: str | None
    fields: list[str]


@dataclass
class Member:
    place: Place
    name: str
    value: int
    marks: list[Mark]


@dataclass(eq=False)
class Declaration:
    place: Place
    area: Area
    kind: str  # a word of reader.KINDS
    full_name: str  # Namespace.Outer+Inner
    parameters: list[str] = field(default_factory=list)
    bases: list[Type] = field(default_factory=list)
    id: int = 0
    is_abstract: bool = False
    is_external: bool = False
    header: str = ""  # of an external type
    options: set[str] = field(default_factory=set)
    marks: list[Mark] = field(default_factory=list)

    width: str = "int"  # of an enumeration
    members: list[Member] = field(default_factory=list)

    fields: list[Field] = field(default_factory=list)
    settings: list[Setting] = field(default_factory=list)
    getters: list[Getter] = field(default_factory=list)
    constants: list[Constant] = field(default_factory=list)
    code: str = ""
    body: list[Item] = field(default_factory=list)
    before: list[Item] = field(default_factory=list)
    after: list[Item] = field(default_factory=list)
    body_header: str = ""  # that holds the body's code, when it is written by hand

    @property
    def namespace(self) -> str:
        return self.full_name.rpartition(".")[0]

    @property
    def name(self) -> str:
        return self.full_name.rpartition(".")[2]

    @property
    def is_enum(self) -> bool:
        return self.kind in ("enum", "flags")

    @property
    def base(self) -> Type | None:
        """The base class; interfaces are not among them."""
        return next((base for base in self.bases if base.target and base.target.kind != "interface"), None)

    @property
    def interfaces(self) -> list[Type]:
        return [base for base in self.bases if base.target and base.target.kind == "interface"]

    def implements(self, interface: str) -> bool:
        """Itself or through its bases; the interface by its full name."""
        return any(base.target.full_name == interface or base.target.implements(interface)
                   for base in self.bases if base.target)

    def lineage(self) -> list[Declaration]:
        """The class and its base classes, nearest first."""
        found = [self]
        while found[-1].base is not None:
            found.append(found[-1].base.target)
        return found


@dataclass(eq=False)
class Area:
    """One schema file."""

    file: str  # as errors name it
    path: PurePosixPath  # below the roots, without its ending
    uses: list[str] = field(default_factory=list)
    includes: list[str] = field(default_factory=list)
    has_tables: bool = False  # of all records of the simulation
    declarations: list[Declaration] = field(default_factory=list)

    @property
    def name(self) -> str:
        return self.path.name
