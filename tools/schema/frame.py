"""Writes the C++ of an area of the simulation: records in the memory of a frame, the prototypes in which designers
write them, events for the view, and assets. simulation/model/records/ has the code that all of them share."""

from __future__ import annotations

import hashlib
import re

import turning
from checks import RECORDS, authored, is_fixed, is_of_simulation, kind_of
from cpp import (PLAIN, WARNING, description, enumeration, full_name, header, in_namespace, in_order, include_lines,
                 joined, namespace, plain_default, simple_name, spelled, type_entry, type_list, types_in)
from model import Area, Declaration, Field, Type

SIZES = dict.fromkeys(("byte", "sbyte"), 1) | dict.fromkeys(("short", "ushort"), 2) | dict.fromkeys(
    ("int", "uint", "bool", "list", "map"), 4) | dict.fromkeys(("long", "ulong"), 8)
# Types that designers write in another form than a frame holds.
AUTHORED = {"Lockstep.EntityRef": "::Simulation::MapEntityId", "Lockstep.FixedQuaternion": "::Lockstep::FixedVector3"}


# ---- How records lie in memory

def layout(type: Type) -> tuple[int, int]:
    """Size and alignment of a value, in bytes."""
    if kind_of(type) == "enum":
        return (SIZES[type.target.width],) * 2
    return record_layout(type.target) if type.target else (SIZES[type.name],) * 2


def record_layout(declaration: Declaration) -> tuple[int, int]:
    sizes = [layout(field.type) for field in declaration.fields]
    if declaration.kind == "union":
        return 8 + -max(size for size, _ in sizes) // 8 * -8, 8
    return sum(size for size, _ in sizes) + sum(gaps(declaration)), max((one[1] for one in sizes), default=1)


def gaps(declaration: Declaration) -> list[int]:
    """The unused bytes that the compiler would put before each field, and behind the last one."""
    found, end, largest = [], 0, 1
    for size, alignment in (layout(field.type) for field in declaration.fields):
        found.append(-end % alignment)
        end += found[-1] + size
        largest = max(largest, alignment)
    # A record without fields still takes a byte.
    return found + [-end % largest if end else 1]


# ---- Types in C++

def frame_type(type: Type) -> str:
    """The C++ type of a field in a frame."""
    if type.name == "bool":
        return "::Lockstep::Bool32"
    if type.name in ("list", "map"):
        handle = "ListHandle" if type.name == "list" else "DictionaryHandle"
        return f"::Lockstep::{handle}<{', '.join(map(frame_type, type.arguments))}>"
    return PLAIN[type.name] if type.target is None else target_type(type)


def target_type(type: Type) -> str:
    arguments = f"<{', '.join(full_name(argument.target) for argument in type.arguments)}>" if type.arguments else ""
    return full_name(type.target) + arguments


def authored_type(type: Type) -> str:
    """The C++ type of a field in a prototype."""
    if type.name == "map":
        return f"std::vector<::Simulation::DictionaryEntry_Prototype<{', '.join(map(authored_type, type.arguments))}>>"
    if type.name == "list":
        return f"std::vector<{authored_type(type.arguments[0])}>"
    if type.target is None:
        return PLAIN[type.name]
    if type.target.kind in RECORDS:
        return full_name(type.target) + "_Prototype"
    return AUTHORED.get(type.target.full_name) or target_type(type)


def asset_type(type: Type) -> str:
    """The C++ type of a field in an asset, or in a structure that assets hold."""
    if type.name in ("list", "[]"):
        return f"std::vector<{asset_type(type.arguments[0])}>"
    if type.name == "string":
        return "std::string"
    return PLAIN[type.name] if type.target is None else target_type(type)


def default_of(field: Field) -> str:
    value = field.default
    if value is None:
        return "{}"
    if is_fixed(field.type) and isinstance(value, float):
        return f" = ::Lockstep::Fixed::FromRaw({round(value * 65536)})"
    return f" = {plain_default(value, field.type)}"


def place(field: Field, written: str) -> str:
    return f"    {written} {spelled(field.name)}{default_of(field)};\n"


# ---- Declarations

def readable(text: str, declaration: Declaration | None = None) -> str:
    """The text without the names of the namespaces in which it stands, and without long lines. A type keeps its
    namespace where a field of the declaration has the same name."""
    hidden = {spelled(field.name) for field in declaration.fields} if declaration else set()
    text = re.sub(r"(?<!\w)::Simulation::(\w+)", lambda name: name[0] if name[1] in hidden else name[1], text)
    text = re.sub(r"(?<!\w)::(?=Lockstep::)", "", text)
    return re.sub(r"^(?! *//)(?=.{111})( *)(.{1,100},) ", r"\1\2\n\1        ", text, flags=re.MULTILINE)


def declared(declaration: Declaration) -> str:
    if declaration.is_enum:
        return enumeration(declaration)
    writer = {"record": record, "component": record, "union": union, "event": event}.get(declaration.kind, data)
    return readable(writer(declaration), declaration)


def record(declaration: Declaration) -> str:
    lines, count = [], 0
    for gap, field in zip(gaps(declaration), [*declaration.fields, None]):
        if gap:
            lines.append(f"    std::uint8_t Gap{count}[{gap}]{{}};\n")
            count += 1
        if field:
            lines.append(place(field, frame_type(field.type)))
    return (f"struct {simple_name(declaration)} {{\n{''.join(lines)}\n{record_functions(declaration)}}};\n"
            f"{checked(declaration)}")


def union(declaration: Declaration) -> str:
    name = simple_name(declaration)
    members = [(spelled(field.name), frame_type(field.type)) for field in declaration.fields]
    accessors = "".join(f"    {type}& {member}() {{ return Select<{type}>(); }}\n" for member, type in members)
    return (f"struct {name} : ::Simulation::RecordUnion<{', '.join(type for _, type in members)}> {{\n"
            f"    // Each selects its member. One that was not selected so far begins with zeros.\n{accessors}\n"
            f"{record_functions(declaration)}}};\n{checked(declaration)}")


def checked(declaration: Declaration) -> str:
    return (f"static_assert(::Lockstep::FrameRecord<{simple_name(declaration)}> && "
            f"sizeof({simple_name(declaration)}) == {record_layout(declaration)[0]});\n")


def record_functions(declaration: Declaration) -> str:
    name = simple_name(declaration)
    lines = [f"    static void Serialize({name}* record, ::Lockstep::FrameSerializer& serializer);\n"]
    if "GetHashCode" not in declaration.code:
        lines.append("    std::int32_t GetHashCode() const;\n")
    lines.append(f"    static void Print(const {name}* record, ::Simulation::FramePrinter& printer);\n")
    if has_handles(declaration):
        lines.append("    void ClearPointers(::Lockstep::FrameHeap& heap);\n")
    return "".join(lines) + (f"\n{declaration.code}" if declaration.code else "")


def has_handles(declaration: Declaration) -> bool:
    """Whether the record has lists or maps, also inside of other records."""
    return any(field.type.name in ("list", "map") or (kind_of(field.type) in RECORDS and has_handles(field.type.target))
               for field in declaration.fields)


def event(declaration: Declaration) -> str:
    name = simple_name(declaration)
    flags = 7 if "synced" in declaration.options else 6
    fields = "".join(place(field, frame_type(field.type)) for field in declaration.fields)
    return (f"class {name} : public ::Lockstep::EventBase {{\npublic:\n"
            f"    static constexpr int ID = {declaration.id};\n\n"
            f"    {name}() : EventBase(ID, {flags}) {{}}\n    std::int32_t GetHashCode() const override;\n"
            f"{fields and chr(10) + fields}}};\n")


def seed(declaration: Declaration) -> int:
    """The number with which hashes of the event or asset begin."""
    return next((mark.arguments[0] for mark in declaration.marks), 0)


def data(declaration: Declaration) -> str:
    """An asset, or a structure in assets."""
    name = simple_name(declaration)
    fields = "".join(place(field, asset_type(field.type)) for field in declaration.fields)
    code = f"\n{declaration.code}" if declaration.code else ""
    if declaration.kind != "asset":
        return f"struct {name} {{\n{fields}{code}}};\n"
    return (f"class {name} : public ::Lockstep::AssetBase {{\npublic:\n"
            f"    static constexpr std::int32_t HashSeed = {seed(declaration)};\n{fields}{code}}};\n"
            f"using AssetRef{name} = ::Lockstep::AssetRef<{name}>;\n")


def prototype(declaration: Declaration) -> str:
    """The class in which designers write a record."""
    name = simple_name(declaration)
    is_union, is_component = declaration.kind == "union", declaration.kind == "component"
    base = "ComponentPrototype" if is_component else "UnionPrototype" if is_union else "StructPrototype"
    fields = "".join(f"    {authored_type(field.type)} {spelled(field.name)}{{}};\n" for field in authored(declaration))
    arguments = "const ::Lockstep::PrototypeContext& context) const"
    functions = f"    void Materialize(::Lockstep::FrameBase& frame, {name}& result, {arguments};\n"
    if turning.turns(declaration):
        functions += "    void MoveWith(const ::Simulation::Stand& stand);\n"
    if is_component:
        functions += (f"    bool AddToEntity(::Lockstep::FrameBase& frame, ::Lockstep::EntityRef entity, "
                      f"{arguments} override;\n"
                      f"    void Dispatch(::Lockstep::ComponentPrototypeVisitorBase& visitor) const override;\n")
    constants = "    static constexpr bool KeepsRotation = true;\n" * ("keepsRotation" in declaration.options)
    return (f"class {name}_Prototype : public ::Lockstep::{base} {{\npublic:\n"
            f"{constants}{fields}{fields and chr(10)}{functions}}};\n")


# ---- Walks and functions

def fields_of(name: str, fields: list[Field]) -> str:
    """A FieldsOf that visits all fields with their names."""
    visits = "".join(f'        visit("{field.name}", self.{spelled(field.name)});\n' for field in fields)
    return walk(name, visits)


def walk(name: str, visits: str) -> str:
    arguments = "TSelf& self, TVisitor&& visit" if visits else "TSelf&, TVisitor&&"
    return (f"template <>\nstruct FieldsOf<{name}> {{\n    template <class TSelf, class TVisitor>\n"
            f"    static void Visit({arguments}) {{\n{visits}    }}\n}};\n")


def selected_field(declaration: Declaration) -> str:
    """A FieldsOf that only visits the selected member of a union."""
    cases = "".join(f'            case {number}: return visit("{field.name}", self.template As<{frame_type(field.type)}>());\n'
                    for number, field in enumerate(declaration.fields, 1))
    return walk(full_name(declaration), f"        switch (self.Field()) {{\n{cases}        }}\n")


def functions(declaration: Declaration) -> str:
    name = simple_name(declaration)
    if declaration.kind == "event":
        return f"std::int32_t {name}::GetHashCode() const {{\n    return ::Simulation::HashFields(*this, {seed(declaration)});\n}}\n"
    text = (f"void {name}::Serialize({name}* record, ::Lockstep::FrameSerializer& serializer) {{\n"
            f"    ::Simulation::SerializeFields(*record, serializer);\n}}\n")
    if "GetHashCode" not in declaration.code:
        text += f"std::int32_t {name}::GetHashCode() const {{\n    return ::Simulation::HashFields(*this);\n}}\n"
    text += (f"void {name}::Print(const {name}* record, ::Simulation::FramePrinter& printer) {{\n"
             f"    ::Simulation::PrintFields(*record, printer);\n}}\n")
    if has_handles(declaration):
        text += f"void {name}::ClearPointers(::Lockstep::FrameHeap& heap) {{\n    ::Simulation::ClearHandles(*this, heap);\n}}\n"
    return text


def prototype_functions(declaration: Declaration) -> str:
    name = simple_name(declaration)
    # Materialize makes the lists in this order, which decides where in the frame they lie.
    fields = sorted(field.name for field in authored(declaration))
    if declaration.kind == "union":
        lines = "".join(f'    if (_field_used_ == "{field.name.upper()}") '
                        f'return materialize({spelled(field.name)}, result.{spelled(field.name)}());\n'
                        for field in declaration.fields)
        lines = f"    if (_field_used_.empty()) return;\n{lines}    context.Error(\"no member is called \" + _field_used_);\n"
    else:
        # Without `this->`, a parameter would hide the field with the same name.
        lines = "".join(f"    materialize({'this->' * (field in ('frame', 'result', 'context'))}{spelled(field)}, "
                        f"result.{spelled(field)});\n" for field in fields)
    used = "    const ::Simulation::Materializer materialize(frame, context);\n" if lines else ""
    names = (" frame", " result", " context") if lines else ("", "", "")
    text = (f"void {name}_Prototype::Materialize(::Lockstep::FrameBase&{names[0]}, {name}&{names[1]}, "
            f"const ::Lockstep::PrototypeContext&{names[2]}) const {{\n{used}{lines}}}\n")
    if declaration.kind == "component":
        text += (f"bool {name}_Prototype::AddToEntity(::Lockstep::FrameBase& frame, ::Lockstep::EntityRef entity, "
                 f"const ::Lockstep::PrototypeContext& context) const {{\n"
                 f"    return ::Simulation::AddMaterialized<{name}>(*this, frame, entity, context);\n}}\n"
                 f"void {name}_Prototype::Dispatch(::Lockstep::ComponentPrototypeVisitorBase& visitor) const {{\n"
                 f"    if (auto* const visits = dynamic_cast<::Simulation::ComponentPrototypeVisitor*>(&visitor))\n"
                 f"        visits->Visit(*this);\n    else\n        visitor.VisitFallback(*this);\n}}\n")
    if turning.turns(declaration):
        text += (f"void {name}_Prototype::MoveWith(const ::Simulation::Stand& stand) {{\n"
                 f"{turning.function(declaration)}}}\n")
    return text


# ---- Files

def header_text(area: Area) -> str:
    own = in_order(area)
    includes = {"simulation/model/records/Record.h", *area.includes}
    forward: dict[str, set[str]] = {}
    for declaration in own:
        for target in (type.target for type in types_in(declaration) if type.target):
            if target.is_external:
                includes.add(target.header)
            elif target.kind == "asset":
                forward.setdefault(namespace(target), set()).add(f"class {simple_name(target)};\n")
            elif target.area is not area:
                includes.add(header(target.area))
    if any(one.kind == "event" for one in own):
        includes.add("platform/lockstep/events/EventBase.h")
    if any(one.kind == "asset" for one in own):
        includes.add("platform/lockstep/assets/AssetBase.h")
    parts = [WARNING.format(file=area.file), "#pragma once\n", *include_lines(includes)]
    parts += [in_namespace(name, "".join(sorted(lines))) for name, lines in sorted(forward.items())]
    parts += [in_namespace(namespace(one), declared(one)) for one in own]
    enumerations = [one for one in own if one.is_enum]
    if enumerations:
        parts.append(in_namespace("Varnis", "".join(map(type_entry, enumerations)) +
                                  "\n// Every enumeration of this file, for the assembly of its library.\n"
                                  f"std::span<const TypeFunction> {area.name}Types();\n"))
    return joined(parts)


def bodies_text(area: Area) -> str:
    """The header with the prototypes, and with a FieldsOf for each type."""
    own = in_order(area)
    visited = [one for one in area.declarations if one.is_external and one.fields and not one.parameters] + [
        one for one in own if not one.is_enum]
    records = [one for one in own if one.kind in RECORDS]
    includes = {header(area), "simulation/model/records/Fields.h"}
    for declaration in visited:
        includes.update([declaration.header] if declaration.is_external else [])
        for target in (type.target for type in types_in(declaration) if type.target):
            if not target.is_enum and target.area is not area and target.fields and not target.parameters:
                includes.add(f"{target.area.path}.schema.io.h")
    if records:
        includes.add("simulation/model/prototypes/PrototypeFields.h")
    parts = [WARNING.format(file=area.file), "#pragma once\n", *include_lines(includes)]
    parts += [in_namespace(namespace(one), readable(prototype(one), one)) for one in records]
    walks = [selected_field(one) if one.kind == "union" else fields_of(full_name(one), one.fields) for one in visited]
    walks += [fields_of(full_name(one) + "_Prototype", authored(one)) for one in records]
    parts.append(in_namespace("Simulation", readable("\n".join(walks))))
    return joined(parts)


def source_text(area: Area) -> str:
    own = in_order(area)
    enumerations = [one for one in own if one.is_enum]
    with_functions = [one for one in own if one.kind in (*RECORDS, "event")]
    includes = {header(area)}
    if enumerations:
        includes.add("framework/core/types/Generated.h")
    if with_functions:
        includes.update((f"{area.path}.schema.io.h", "simulation/model/records/RecordFunctions.h"))
    parts = [WARNING.format(file=area.file), *include_lines(includes)]
    parts += [in_namespace(namespace(one), readable(functions(one))) for one in with_functions]
    if enumerations:
        parts.append(in_namespace("Varnis", "\n".join([*map(description, enumerations), type_list(area, enumerations)])))
    return joined(parts)


def codec_text(area: Area, areas: list[Area]) -> str:
    records = [one for one in in_order(area) if one.kind in RECORDS]
    parts = [WARNING.format(file=area.file)]
    if records:
        # The visitor of component prototypes is declared in the header of the tables.
        tables = [header(one) for one in areas if one.has_tables]
        stand = ["simulation/model/prototypes/Stand.h"] if any(map(turning.turns, records)) else []
        parts += include_lines([f"{area.path}.schema.io.h", "simulation/model/prototypes/Materializer.h", *stand, *tables])
        parts += [in_namespace(namespace(one), readable(prototype_functions(one))) for one in records]
    return joined(parts)


# ---- Tables over all areas

class Tables:
    """Writes the files that have a line for each component or event of the simulation."""

    def __init__(self, area: Area, areas: list[Area]):
        self.area = area
        declarations = [one for other in areas if is_of_simulation(other) or other.path.parent == area.path.parent
                        for one in other.declarations]
        self.declarations = declarations
        self.components = sorted((one for one in declarations if one.kind == "component"), key=lambda one: one.id)
        self.by_name = sorted(self.components, key=lambda one: one.name)
        self.events = sorted((one for one in declarations if one.kind == "event"), key=lambda one: one.id)

    def outputs(self) -> dict[str, str]:
        path = self.area.path
        files = {header(self.area): self.header(), f"{path}.schema.io.h": self.prototypes(),
                 f"{path}.schema.cpp": self.source(), f"{path}.schema.codec.cpp": self.visitor()}
        return {name: joined([WARNING.format(file=self.area.file), *parts]) for name, parts in files.items()}

    def contents(self) -> str:
        """A text that changes whenever the layout or the meaning of frames does. RecordsVersion is its digest."""
        lines = [f"{one.kind} {one.full_name} {one.id} {one.width} {[(member.name, member.value) for member in one.members]} "
                 f"{[(field.name, str(field.type)) for field in one.fields]}"
                 for one in self.declarations if one.kind in RECORDS or one.is_enum or one.is_external]
        return "\n".join(sorted(lines))

    def headers(self, declarations: list[Declaration], ending: str = "h") -> list[str]:
        return [f"{one.area.path}.schema.{ending}" for one in declarations]

    def header(self) -> list[str]:
        forward = {f"class {simple_name(one)}_Prototype;\n" for one in self.components}
        forward |= {f"struct {simple_name(one)};\n" for one in self.components}
        forward |= {f"class {simple_name(one)};\n" for one in self.events}
        forward |= {f"struct {simple_name(type.target)};\n" for one in self.events for type in types_in(one)
                    if kind_of(type) in RECORDS}
        visits = "".join(f"    virtual void Visit(const {simple_name(one)}_Prototype& prototype);\n" for one in self.by_name)
        version = hashlib.sha256(self.contents().encode()).hexdigest()[:15]
        raisers = "".join(f"    {simple_name(one)}* {raiser(one)};\n" for one in self.events)
        def each(declarations: list[Declaration]) -> str:
            return "".join(f"    visit(std::type_identity<{simple_name(one)}>());\n" for one in declarations)

        includes = {"platform/lockstep/entities/ComponentRegistry.h", "platform/lockstep/prototypes/Prototype.h",
                    "simulation/model/records/Record.h"}
        includes |= {type.target.header or header(type.target.area) for one in self.events for type in types_in(one)
                     if type.target and kind_of(type) not in RECORDS}
        return ["#pragma once\n", *include_lines(includes),
                in_namespace("Simulation", readable(f"""{"".join(sorted(forward))}
// Changes with the fields of any record, and with how frames hold them.
inline constexpr std::uint64_t RecordsVersion = 0x{version};

// Adds every component, in the order of their ids.
void RegisterComponents(::Lockstep::ComponentRegistry& registry);
// All components of the frame by their types, in the order in which they were added.
void PrintComponents(const ::Lockstep::FrameBase& frame, FramePrinter& printer);

// Visits prototypes by their types.
class ComponentPrototypeVisitor : public ::Lockstep::ComponentPrototypeVisitorBase {{
public:
    using ComponentPrototypeVisitorBase::Visit;
{visits}}};

// Tells the view what happens. Each function gives the event, or null when it raised none: a predicted frame
// raises no synced events, and some are for the player of this client alone.
class FrameEvents {{
public:
    explicit FrameEvents(::Lockstep::FrameBase& frame) : frame_(frame) {{}}

    // The name of the event's class. Raises std::out_of_range when there is no such event.
    static std::string_view GetEventType(int eventID);
    // No event derives from another.
    static int GetParentEventID(int) noexcept {{ return -1; }}

{raisers}
private:
    ::Lockstep::FrameBase& frame_;
}};

// Calls the visitor with each class of events.
template <class TVisitor>
void VisitEventTypes([[maybe_unused]] TVisitor&& visit) {{
{each(self.events)}}}

// Calls the visitor with each component.
template <class TVisitor>
constexpr void VisitComponentTypes([[maybe_unused]] TVisitor&& visit) {{
{each(self.components)}}}
"""))]

    def prototypes(self) -> list[str]:
        lists = "".join(f"    std::vector<{simple_name(one)}_Prototype> {simple_name(one)};\n" for one in self.by_name)
        visits = "".join(f'        visit("{one.name}", self.{simple_name(one)});\n' for one in self.by_name)
        return ["#pragma once\n", *include_lines(set(self.headers(self.components, "io.h"))),
                in_namespace("Simulation", f"// The prototypes of one entity, by the names of their components.\n"
                                           f"struct ComponentPrototypes {{\n{lists}}};\n\n" +
                                           walk("ComponentPrototypes", visits))]

    def source(self) -> list[str]:
        singleton = ", ::Lockstep::ComponentFlags::Singleton"
        rows = [f"    AddComponent<{simple_name(one)}>(registry, {one.id}{singleton * ('singleton' in one.options)});\n"
                for one in self.components]
        printed = "".join(f'    PrintComponents<{simple_name(one)}>(frame, "{one.name}", printer);\n'
                          for one in self.components)
        names = "".join(f'        "{one.name}",\n' for one in self.events)
        raisers = "\n".join(map(raise_event, self.events))
        return [*include_lines([header(self.area)]),
                *include_lines({"simulation/model/records/ComponentFunctions.h",
                                *self.headers(self.components + self.events)}),
                in_namespace("Simulation", readable(f"""void RegisterComponents(::Lockstep::ComponentRegistry& registry) {{
{"".join(rows)}}}

void PrintComponents(const ::Lockstep::FrameBase& frame, FramePrinter& printer) {{
{printed}}}

std::string_view FrameEvents::GetEventType(int eventID) {{
    static constexpr std::string_view names[] = {{
{names}    }};
    if (eventID < 0 || eventID >= static_cast<int>(std::size(names))) throw std::out_of_range("eventID");
    return names[eventID];
}}

{raisers}"""))]

    def visitor(self) -> list[str]:
        visits = "".join(f"void ComponentPrototypeVisitor::Visit(const {simple_name(one)}_Prototype& prototype) {{\n"
                         f"    VisitFallback(prototype);\n}}\n" for one in self.by_name)
        return [*include_lines([header(self.area), f"{self.area.path}.schema.io.h"]), in_namespace("Simulation", visits)]


def raiser(declaration: Declaration) -> str:
    """The function that raises the event: its name and parameters."""
    def parameter(field: Field) -> str:
        written = frame_type(field.type)
        by_reference = layout(field.type)[0] > 16
        return f"const {written}& {spelled(field.name)}" if by_reference else f"{written} {spelled(field.name)}"

    return f"{simple_name(declaration).removeprefix('Event')}({', '.join(map(parameter, declaration.fields))})"


def raise_event(declaration: Declaration) -> str:
    name = simple_name(declaration)
    lines = []
    if "localOnly" in declaration.options:
        lines.append("    if (!frame_.IsPlayerLocal(PlayerRef)) return nullptr;\n")
    if "synced" in declaration.options:
        lines.append("    if (frame_.IsPredicted()) return nullptr;\n")
    lines.append(f"    auto* const event = frame_.RaiseEvent<{name}>();\n")
    lines += [f"    event->{spelled(field.name)} = {spelled(field.name)};\n" for field in declaration.fields]
    return f"{name}* FrameEvents::{raiser(declaration)} {{\n{''.join(lines)}    return event;\n}}\n"


def outputs(area: Area, areas: list[Area]) -> dict[str, str]:
    if area.has_tables:
        return Tables(area, areas).outputs()
    return {header(area): header_text(area), f"{area.path}.schema.io.h": bodies_text(area),
            f"{area.path}.schema.cpp": source_text(area), f"{area.path}.schema.codec.cpp": codec_text(area, areas)}
