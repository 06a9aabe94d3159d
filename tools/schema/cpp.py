"""Writes the C++ of one area: a header with the data classes, one with the bodies of their io functions, and a source
file with their type descriptions."""

from __future__ import annotations

import re
from collections.abc import Iterable

from checks import INTEGERS, VALUES, items_in, kind_of, made_by, words_in_code
from model import (Area, BasePart, Call, Declaration, Field, Getter, Group, Item, Mark, New, Operation, Place,
                   SchemaError, Step, Text, Type)

# Names that C++ or the generated code needs for itself, and macros of common headers. In C++ such a name ends in '_';
# TypeInfo keeps it as it is.
CLAIMED = set("""
    alignas alignof and and_eq asm auto bitand bitor bool break case catch char char8_t char16_t char32_t class compl
    concept const consteval constexpr constinit const_cast continue co_await co_return co_yield decltype default delete
    do double dynamic_cast else enum explicit export extern false float for friend goto if inline int long mutable
    namespace new noexcept not not_eq nullptr operator or or_eq private protected public register reinterpret_cast
    requires return short signed sizeof static static_assert static_cast struct switch template this thread_local throw
    true try typedef typeid typename union unsigned using virtual void volatile wchar_t while xor xor_eq
    archive io GetType
    BUFSIZ DEBUG DOMAIN EOF ERROR EXIT_FAILURE EXIT_SUCCESS HUGE INFINITY NAN NDEBUG NULL OVERFLOW RAND_MAX UNDERFLOW
    assert errno linux major makedev minor signals slots stderr stdin stdout unix
""".split())

PLAIN = {
    "bool": "bool", "byte": "std::uint8_t", "sbyte": "std::int8_t", "ushort": "std::uint16_t", "short": "std::int16_t",
    "uint": "std::uint32_t", "int": "std::int32_t", "ulong": "std::uint64_t", "long": "std::int64_t",
    "float": "float", "double": "double", "char": "char16_t", "string": "::Varnis::Text",
    "decimal": "::Varnis::Decimal", "DateTime": "::Varnis::DateTime", "TimeSpan": "::Varnis::TimeSpan",
    "BigInteger": "::Varnis::BigInteger", "object": "::Varnis::Value",
}
HEADERS = {"decimal": "Decimal", "DateTime": "DateTime", "TimeSpan": "TimeSpan", "BigInteger": "BigInteger",
           "object": "Value"}
# Defaults for types that C++ would leave uninitialized.
ZEROS = dict.fromkeys(("byte", "sbyte", "ushort", "short", "uint", "int", "ulong", "long", "float", "double", "char"),
                      "0") | {"bool": "false"}

WARNING = "// Made from {file}. Changes belong there.\n"
# Streams find the codec of an ISerializable by its id. An IExternalizable writes itself.
SERIALIZABLE, EXTERNALIZABLE = "Varnis.IO.ISerializable", "Varnis.IO.IExternalizable"
# The compiler warns of offsetof in classes with virtual functions. Their fields have fixed places, too.
ALLOW_OFFSETS = '#pragma GCC diagnostic ignored "-Winvalid-offsetof"\n'


# ---- Names and types

def spelled(name: str) -> str:
    return name + "_" if name in CLAIMED else name


def simple_name(declaration: Declaration) -> str:
    return spelled(declaration.name.replace("+", "_"))


def namespace(declaration: Declaration) -> str:
    return "::".join(spelled(part) for part in declaration.namespace.split(".") if part)


def full_name(declaration: Declaration) -> str:
    return "::" + "::".join(part for part in (namespace(declaration), simple_name(declaration)) if part)


def class_name(type: Type) -> str:
    """The C++ name of a class, structure, interface or enumeration, with its type arguments."""
    arguments = f"<{', '.join(map(place_type, type.arguments))}>" if type.arguments else ""
    return full_name(type.target) + arguments


def content_type(type: Type) -> str:
    """The C++ type of the object itself, without the Ref that a field has."""
    arguments = ", ".join(map(place_type, type.arguments))
    if type.name == "[]":
        return f"::Varnis::ArrayND<{arguments}, {type.rank}>"
    if type.name in ("list", "map"):
        return f"::Varnis::{'ArrayList' if type.name == 'list' else 'HashMap'}<{arguments}>"
    return class_name(type)


def place_type(type: Type) -> str:
    """The C++ type of a field or an element."""
    if type.is_parameter:
        return type.name
    if type.name in PLAIN and type.target is None:
        return PLAIN[type.name]
    return content_type(type) if kind_of(type) in ("enum", *VALUES) else f"::Varnis::Ref<{content_type(type)}>"


def self_name(declaration: Declaration) -> str:
    """The class as code in its own templates names it."""
    return full_name(declaration) + (f"<{', '.join(declaration.parameters)}>" if declaration.parameters else "")


def template(declaration: Declaration) -> str:
    return f"template <{', '.join('class ' + one for one in declaration.parameters)}>\n" if declaration.parameters else ""


def header(area: Area) -> str:
    return f"{area.path}.schema.h"


def types_in(declaration: Declaration) -> Iterable[Type]:
    """Every type that the declaration names, including the arguments of other types."""
    for type in declaration.bases + [field.type for field in declaration.fields]:
        yield from types_inside(type)


def types_inside(type: Type) -> Iterable[Type]:
    yield type
    for argument in type.arguments:
        yield from types_inside(argument)


def needs_whole(declaration: Declaration) -> Iterable[Declaration]:
    """The declarations that C++ needs before the class: its bases, and the types that its fields hold by value."""
    for base in declaration.bases:
        yield base.target
    for type in types_in(declaration):
        if type.target and (kind_of(type) in ("enum", *VALUES) or type.target.parameters):
            yield type.target


def in_order(area: Area) -> list[Declaration]:
    """The area's own declarations. Each stands behind those that needs_whole() gives for it."""
    ordered: list[Declaration] = []
    begun: set[Declaration] = set()  # the compiler reports declarations that need each other

    def add(declaration: Declaration) -> None:
        if declaration.area is area and not declaration.is_external and declaration not in begun:
            begun.add(declaration)
            for needed in needs_whole(declaration):
                add(needed)
            ordered.append(declaration)

    for declaration in area.declarations:
        add(declaration)
    return ordered


# ---- Values

def text_literal(text: str) -> str:
    escaped = text.replace("\\", "\\\\").replace('"', '\\"').replace("\n", "\\n").replace("\r", "\\r").replace("\t", "\\t")
    return '"' + re.sub(r"[\x00-\x1f]", lambda control: f"\\{ord(control[0]):03o}", escaped) + '"'


def integer_literal(value: int) -> str:
    if value == -2**63:
        return "(-9223372036854775807 - 1)"
    return f"{value}u" if value >= 2**31 else str(value)


def member_of(declaration: Declaration, name: str) -> str:
    return f"{full_name(declaration)}::{spelled(name)}"


def plain_default(value: object, type: Type) -> str | None:
    """The default as an initializer in the header; None when it takes a constructor."""
    kind = kind_of(type)
    if isinstance(value, (New, Call)) or value == "now" or (kind == "decimal" and isinstance(value, float)):
        return None
    if isinstance(value, bool):
        return str(value).lower()
    if isinstance(value, Text):
        return text_literal(value)
    if value == "nan":
        return f"__builtin_nan{'f' if kind == 'float' else ''}(\"\")"
    if kind in INTEGERS and value > INTEGERS[kind][1]:  # in hexadecimal, the bits of a negative number
        value += 2 * INTEGERS[kind][0]
    if kind in ("float", "double"):
        return f"{float(value)!r}{'f' if kind == 'float' else ''}"
    return integer_literal(value) if isinstance(value, int) else member_of(type.target, str(value))


def needs_constructor(declaration: Declaration) -> bool:
    return bool(declaration.settings) or any(
        field.default is not None and plain_default(field.default, field.type) is None for field in declaration.fields)


def assignment(place: str, value: object, type: Type, indent: str = "    ") -> str:
    plain = plain_default(value, type)
    if plain is not None:
        return f"{indent}{place} = {plain};\n"
    if value == "now":
        return f"{indent}{place} = ::Varnis::DateTime::Now();\n"
    if isinstance(value, Call):
        return f"{indent}{place} = {place.rpartition('->')[0]}->{value.function}();\n"
    if not isinstance(value, New):
        return f"{indent}{place} = ::Varnis::Decimal::Parse({text_literal(repr(value))});\n"
    made = f"::Varnis::NewRef<{content_type(value.type)}>()"
    if not value.settings:
        return f"{indent}{place} = {made};\n"
    inner = indent + "    "
    settings = "".join(assignment(f"made->{spelled(one.name)}", one.value, one.field.type, inner) for one in value.settings)
    return f"{indent}{{\n{inner}const auto made = {made};\n{settings}{inner}{place} = made;\n{indent}}}\n"


# ---- The header

class HeaderWriter:
    def __init__(self, area: Area):
        self.area = area

    def text(self) -> str:
        own = in_order(self.area)
        includes = {"framework/core/types/DataClass.h", *self.area.includes}
        forward: dict[str, set[str]] = {}
        for declaration in own:
            whole = set(needs_whole(declaration))
            if declaration.parameters:  # the description of a template stands in the header
                includes.update(mark.target.header for mark in marks_in(declaration))
            for type in types_in(declaration):
                if type.name in HEADERS and type.target is None:
                    includes.add(f"framework/core/types/{HEADERS[type.name]}.h")
                target = type.target
                if target is None or (target.area is self.area and not target.is_external and target in whole):
                    continue
                if target.is_external:
                    includes.add(target.header)
                elif target in whole:
                    includes.add(header(target.area))
                else:
                    forward.setdefault(namespace(target), set()).add(f"struct {simple_name(target)};\n")
        if any(declaration.parameters for declaration in own):
            includes.add("framework/core/types/Generated.h")
        parts = [WARNING.format(file=self.area.file), "#pragma once\n", *include_lines(includes)]
        parts += [in_namespace(name, "".join(sorted(lines))) for name, lines in sorted(forward.items())]
        parts += [in_namespace(namespace(one), enumeration(one) if one.is_enum else self.record(one)) for one in own]
        if any(map(has_codec, own)):
            parts.append(in_namespace("Varnis::IO", "struct GenCode;\n"))
        parts.append(in_namespace("Varnis", "".join(map(type_entry, own)) + self.lists()))
        parts += [in_namespace(namespace(one), constructor(one)) for one in own if one.parameters and needs_constructor(one)]
        return joined(parts)

    def lists(self) -> str:
        name = self.area.name
        text = (f"\n// Every type of this file, for the assembly of its library.\n"
                f"std::span<const TypeFunction> {name}Types();\n")
        if any(map(has_codec, self.area.declarations)):
            text += ("// The types whose objects travel by their id, for the codec.\n"
                     f"std::span<const IO::GenCode> {name}Codecs();\n")
        return text

    def record(self, declaration: Declaration) -> str:
        name = simple_name(declaration)
        bases = [class_name(declaration.base)] if declaration.base else []
        if declaration.kind == "class" and not bases:
            bases = ["::Varnis::Object"]
        if declaration.kind != "struct":
            bases += [f"virtual {class_name(face)}" for face in declaration.interfaces]
        lines = [template(declaration) + f"struct {name}{' : ' + ', '.join(bases) if bases else ''} {{\n"]
        if declaration.kind == "interface":
            lines.append(f"    virtual ~{name}() = default;\n")
        lines += [f"    static constexpr {PLAIN[one.type]} {spelled(one.name)} = {integer_literal(one.value)};\n"
                  for one in declaration.constants]
        lines += [self.place(field) for field in declaration.fields]
        if declaration.kind != "interface":
            lines.append(self.functions(declaration, name))
        if declaration.code:
            lines.append("\n" + declaration.code)
        return "".join(lines) + "};\n"

    def place(self, field: Field) -> str:
        default = plain_default(field.default, field.type) if field.default is not None else None
        if default is None:
            kind = kind_of(field.type)
            default = ZEROS.get(kind) or ("{}" if kind in ("enum", "struct", "") else None)
        initializer = "" if default is None else default if default == "{}" else f" = {default}"
        return f"    {place_type(field.type)} {spelled(field.name)}{initializer};\n"

    def functions(self, declaration: Declaration, name: str) -> str:
        lines = []
        if needs_constructor(declaration):
            lines.append(f"    {name}();\n")
        if declaration.kind == "class" and declaration.parameters:
            lines.append(f"    const ::Varnis::TypeInfo& GetType() const override {{ return ::Varnis::TypeOf<{name}>(); }}\n")
        elif declaration.kind == "class":
            lines.append("    const ::Varnis::TypeInfo& GetType() const override;\n")
        lines += [f"    template <class Archive>\n    void {function}(Archive& archive);\n"
                  for function, _ in archive_functions(declaration)]
        if writes_itself(declaration):
            lines += ["    void WriteExternal(::Varnis::IO::IOutputStream& output) override;\n",
                      "    void ReadExternal(::Varnis::IO::IInputStream& input) override;\n"]
        return ("\n" if declaration.fields or declaration.constants else "") + "".join(lines)


def enumeration(declaration: Declaration) -> str:
    name, width = simple_name(declaration), PLAIN[declaration.width]
    members = "".join(f"    {spelled(one.name)} = {integer_literal(one.value)},\n" for one in declaration.members)
    text = f"enum class {name} : {width} {{\n{members}}};\n"
    if declaration.kind == "flags":
        for sign in "|&":
            text += (f"constexpr {name} operator{sign}({name} a, {name} b) {{\n    return static_cast<{name}>("
                     f"static_cast<{width}>(a) {sign} static_cast<{width}>(b));\n}}\n")
    return text


def type_entry(declaration: Declaration) -> str:
    if declaration.parameters:
        return f"#pragma GCC diagnostic push\n{ALLOW_OFFSETS}{description(declaration)}#pragma GCC diagnostic pop\n"
    return f"template <> struct TypeEntry<{full_name(declaration)}> {{ static const TypeInfo& Get(); }};\n"


# ---- The bodies

def archive_functions(declaration: Declaration) -> list[tuple[str, list[Item]]]:
    """The functions that take an archive, with what travels in them."""
    functions = []
    if declaration.kind == "interface":
        return functions
    # A class that travels by the names of its fields also writes inherited fields, and those of derived classes.
    if not any("named" in base.options for base in declaration.lineage()[1:]):
        functions.append(("io", declaration.body))
    if declaration.before:
        functions.append(("ioBefore", declaration.before))
    if declaration.after:
        functions.append(("ioAfter", declaration.after))
    return functions


def writes_itself(declaration: Declaration) -> bool:
    """Whether the class needs its own WriteExternal and ReadExternal. A base that travels by the names of its fields
    writes derived classes as well."""
    return declaration.implements(EXTERNALIZABLE) and bool(archive_functions(declaration))


def has_codec(declaration: Declaration) -> bool:
    """Whether objects of the class are written by a function that streams find by the id."""
    return (declaration.kind == "class" and declaration.id != 0 and
            not declaration.is_abstract and not declaration.parameters and
            declaration.implements(SERIALIZABLE) and not declaration.implements(EXTERNALIZABLE))


def bodies_text(area: Area) -> str:
    own = [one for one in area.declarations if not one.is_external and not one.is_enum]
    includes = {header(area), "framework/core/types/Wire.h"}
    by_hand = []
    for declaration in own:
        # Archives need the types to which fields refer, and the bodies that travel inside this one.
        includes.update(target.header if target.is_external else header(target.area)
                        for target in (type.target for type in types_in(declaration)) if target)
        includes.update(f"{target.area.path}.schema.io.h" for target in [*needs_whole(declaration), *embedded(declaration)]
                        if target.area is not area and not target.is_enum and not target.is_external)
        if declaration.body_header and declaration.body_header not in by_hand:
            by_hand.append(declaration.body_header)
    parts = [WARNING.format(file=area.file), "#pragma once\n", *include_lines(includes)]
    for declaration in own:
        functions = [body(declaration, name, items) for name, items in archive_functions(declaration)
                     if name != "io" or not declaration.body_header]
        parts.append(in_namespace(namespace(declaration), "\n".join(functions)))
    # Bodies written by hand use the generated ones above.
    parts += include_lines(by_hand)
    return joined(parts)


def embedded(declaration: Declaration) -> Iterable[Declaration]:
    """The types in fields that travel as a body, without a head that tells the type."""
    for field in declaration.fields:
        if re.search(r"\b(Body|Optional)\b", str(field.operation)):
            yield from (type.target for type in types_inside(field.type) if type.target)


def body(declaration: Declaration, function: str, items: list[Item]) -> str:
    lines = []
    if function == "io" and "named" in declaration.options:
        lines.append("    archive.Fields(*this);\n")
    else:
        if declaration.base and not any(isinstance(item, BasePart) for item in items_in(items)):
            lines.append(base_part(declaration, function, "    "))
        lines += [travel(item, declaration, function, "    ") for item in items]
    text = "".join(lines)
    owner = self_name(declaration).rpartition("::")[2]
    return (f"{template(declaration)}template <class Archive>\n"
            f"void {owner}::{function}(Archive&{' archive' if text else ''}) {{\n{text}}}\n")


def base_part(declaration: Declaration, function: str, indent: str) -> str:
    base = class_name(declaration.base)
    ancestors = declaration.lineage()[1:]
    if declaration.base.target.is_external:
        return f"{indent}::Varnis::Wire::{function}<{base}>(*this, archive);\n"
    if any(name == function and (items or ancestor.body_header or ancestor.is_external)
           for ancestor in ancestors for name, items in archive_functions(ancestor)):
        return f"{indent}this->{base}::{function}(archive);\n"
    return ""


def travel(item: Item, declaration: Declaration, function: str, indent: str) -> str:
    if isinstance(item, BasePart):
        return base_part(declaration, function, indent)
    if isinstance(item, Step):
        return f"{indent}if constexpr (Archive::IsWriting) this->{item.call}();\n"
    if isinstance(item, Group):
        inner = "".join(travel(one, declaration, function, indent + "    ") for one in item.items)
        return f"{indent}if ({condition(item.condition, declaration)}) {{\n{inner}{indent}}}\n"
    if "local" in item.field.options and "wire" not in declaration.options:
        return ""
    operation = item.operation if "wire" in declaration.options and item.operation else item.field.operation
    elements = "".join(f", {element(one)}" for one in operation.elements)
    return f"{indent}archive.{operation.name}(this->{spelled(item.field.name)}{elements});\n"


def element(operation: Operation) -> str:
    return f"::Varnis::Wire::{operation.name}{{{', '.join(['archive', *map(element, operation.elements)])}}}"


def condition(text: str, declaration: Declaration) -> str:
    fields = {field.name for ancestor in declaration.lineage() for field in ancestor.fields}
    return re.sub(r"(?<![\w.:])[A-Za-z_]\w*",
                  lambda name: f"this->{spelled(name[0])}" if name[0] in fields else name[0], text)


# ---- The type descriptions

def source_text(area: Area) -> str:
    own = [one for one in area.declarations if not one.is_external]
    includes = {"framework/core/types/Generated.h"}
    for declaration in own:
        if any(type.name in ("list", "map", "[]") for type in types_in(declaration)):
            includes.add("framework/core/types/ContainerTypes.h")
        if declaration.getters:
            includes.add("framework/core/types/FunctionAccess.h")
        includes.update(mark.target.header for mark in marks_in(declaration))
        mentioned = [type.target for type in types_in(declaration) if type.target]
        mentioned += [one.target for mark in marks_in(declaration) for one in mark.arguments if isinstance(one, Type)]
        mentioned += [one[0] for mark in marks_in(declaration) for one in mark.arguments if isinstance(one, tuple)]
        mentioned += [type.target for type in made_in(declaration) if type.target]
        includes.update(target.header if target.is_external else header(target.area) for target in mentioned)
    includes.discard(header(area))
    parts = [WARNING.format(file=area.file), *include_lines([header(area)]), *include_lines(includes)]
    if any(one.kind == "class" for one in own):
        parts.append(ALLOW_OFFSETS)
    for declaration in own:
        functions = []
        if needs_constructor(declaration) and not declaration.parameters:
            functions.append(constructor(declaration))
        if declaration.kind == "class" and not declaration.parameters:
            name = simple_name(declaration)
            functions.append(f"const ::Varnis::TypeInfo& {name}::GetType() const {{\n    return ::Varnis::TypeOf<{name}>();\n}}\n")
        parts.append(in_namespace(namespace(declaration), "\n".join(functions)))
    entries = [description(one) for one in own if not one.parameters]
    parts.append(in_namespace("Varnis", "\n".join([*entries, type_list(area, own)])))
    return joined(parts)


def codec_text(area: Area) -> str:
    """The source that connects the classes with the streams of framework/io."""
    own = [one for one in area.declarations if not one.is_external]
    parts = []
    for declaration in filter(writes_itself, own):
        name = simple_name(declaration)
        parts.append(in_namespace(namespace(declaration), (
            f"void {name}::WriteExternal(::Varnis::IO::IOutputStream& output) {{\n"
            f"    ::Varnis::IO::OutputArchive(output).Body(*this);\n}}\n"
            f"void {name}::ReadExternal(::Varnis::IO::IInputStream& input) {{\n"
            f"    ::Varnis::IO::InputArchive(input).Body(*this);\n}}\n")))
    if codecs := [one for one in own if has_codec(one)]:
        rows = "".join(f"        GenCodeOf<{full_name(one)}>({id_literal(one.id)}),\n" for one in codecs)
        parts.append(in_namespace("Varnis", f"std::span<const IO::GenCode> {area.name}Codecs() {{\n"
                                            f"    using IO::GenCodeOf;\n"
                                            f"    static constexpr IO::GenCode codecs[] = {{\n{rows}    }};\n"
                                            f"    return codecs;\n}}\n"))
    if parts:
        parts.insert(0, "".join(include_lines([f"{area.path}.schema.io.h", "framework/io/codec/GenCode.h"])))
    return joined([WARNING.format(file=area.file), *parts])


def constructor(declaration: Declaration) -> str:
    lines = [assignment(f"this->{spelled(field.name)}", field.default, field.type) for field in declaration.fields
             if field.default is not None and plain_default(field.default, field.type) is None]
    lines += [assignment(f"this->{spelled(one.name)}", one.value, one.field.type) for one in declaration.settings]
    name = simple_name(declaration)
    return f"{template(declaration)}{self_name(declaration).rpartition('::')[2]}::{name}() {{\n{''.join(lines)}}}\n"


def marks_in(declaration: Declaration) -> Iterable[Mark]:
    for marked in [declaration, *declaration.fields, *declaration.getters, *declaration.members]:
        yield from marked.marks


def made_in(declaration: Declaration) -> Iterable[Type]:
    """The types of the objects that defaults make for a new object."""
    for default in [*(field.default for field in declaration.fields), *(one.value for one in declaration.settings)]:
        yield from made_by(default)


def marks(found: list[Mark]) -> str:
    """A function that makes the marks when somebody asks for them."""
    arguments = [", ".join(map(mark_argument, mark.arguments)) for mark in found]
    if len(found) == 1 and is_caption(found[0]):
        made = f"MakeCaption({arguments[0]})"
    else:
        made = ", ".join(f"new {full_name(mark.target)}({given})" for mark, given in zip(found, arguments))
        made = f"MakeMarks({{{made}}})"
    return f"[]() -> const AttributeList& {{ static const AttributeList& marks = {made}; return marks; }}"


def is_caption(mark: Mark) -> bool:
    """Whether the mark is a Desc with one or two texts. Nearly all marks are, so MakeCaption keeps them short."""
    texts = all(isinstance(argument, Text) for argument in mark.arguments)
    return mark.target.full_name == "Varnis.DescAttribute" and texts and len(mark.arguments) in (1, 2)


def mark_argument(value: object) -> str:
    if isinstance(value, Type):
        return f"TypeOf<{class_name(value)}>()"
    if isinstance(value, tuple):
        return member_of(*value)
    if isinstance(value, bool):
        return str(value).lower()
    if isinstance(value, Text):
        return text_literal(value)
    return "nullptr" if value == "null" else integer_literal(value) if isinstance(value, int) else repr(value)


def description(declaration: Declaration) -> str:
    """The function that gives the TypeInfo. For a class with type parameters, the whole TypeEntry."""
    tables, facts = [], []

    def table(member: str, kind: str, rows: list[str]) -> None:
        if rows:
            name = member.lower()
            lines = "".join(f"        {{{row}}},\n" for row in rows)
            tables.append(f"static constexpr {kind} {name}[] = {{\n{lines}    }};")
            facts.append(f".{member} = {name}")

    kind = {"flags": "Enum"}.get(declaration.kind, declaration.kind.capitalize())
    facts.append(f".Kind = TypeKind::{kind}")
    # For a class with type parameters, TypeInfo works out the name from Definition and Arguments.
    if not declaration.parameters:
        facts.append(f'.FullName = "{declaration.full_name}"')
    if declaration.id:
        facts.append(f".Id = {id_literal(declaration.id)}")
    if declaration.base:
        facts.append(f".Base = &TypeOf<{class_name(declaration.base)}>")
    if declaration.interfaces:
        facts.append(f".Interfaces = Types<{', '.join(map(class_name, declaration.interfaces))}>")
    fields = [field for field in declaration.fields if "property" not in field.options]
    properties = [field for field in declaration.fields if "property" in field.options]
    table("Fields", "FieldInfo", [field_row(field) for field in fields])
    table("Properties", "PropertyInfo",
          [field_row(field) for field in properties] + [getter_row(getter) for getter in declaration.getters])
    table("Members", "EnumMember", [member_row(member) for member in declaration.members])
    for constant in declaration.constants:
        if constant.fields:
            names = ", ".join(map(text_literal, constant.fields))
            tables.append(f"static constexpr std::string_view fieldsOf{constant.name}[] = {{{names}}};")
    table("Constants", "ConstantInfo", [constant_row(constant) for constant in declaration.constants])
    if declaration.is_enum:
        facts.append(f".Underlying = &TypeOf<{PLAIN[declaration.width]}>")
    if declaration.parameters:
        facts.append(f".Arguments = Types<{', '.join(declaration.parameters)}>")
        facts.append(f'.Definition = "{declaration.full_name}`{len(declaration.parameters)}"')
    if not declaration.is_abstract and declaration.kind != "interface":
        facts.append(f".Create = &New{kind}<Self>")
        if "ToRead" in words_in_code(declaration):
            facts.append(".CreateToRead = &NewClassToRead<Self>")
        if kind == "Class":
            facts.append(".IsData = true")
    if declaration.marks:
        facts.append(f".Attributes = {marks(declaration.marks)}")
    lines = [*tables, "static constexpr TypeInfo::Description facts{", *(f"    {fact}," for fact in facts), "};",
             "static const TypeInfo& type = *new TypeInfo(facts);", "return type;"]
    if any("Self" in line for line in lines):
        lines.insert(0, f"using Self = {self_name(declaration)};")
    content = "\n    ".join(lines)
    if declaration.parameters:
        return (f"{template(declaration)}struct TypeEntry<{self_name(declaration)}> {{\n"
                f"    static const TypeInfo& Get() {{\n    {content}\n    }}\n}};\n")
    return f"const TypeInfo& TypeEntry<{full_name(declaration)}>::Get() {{\n    {content}\n}}\n"


def id_literal(value: int) -> str:
    return f"0x{value:x}" if value < 2**31 else str(value - 2**32)


def field_row(field: Field) -> str:
    row = [text_literal(field.name), f"&AccessTo<{place_type(field.type)}>", f"offsetof(Self, {spelled(field.name)})"]
    flags = [f"FieldFlags::{option.capitalize()}" for option in sorted(field.options - {"property"})]
    if flags or field.marks:
        row.append(" | ".join(flags) or "FieldFlags::None")
    if field.marks:
        row.append(marks(field.marks))
    return ", ".join(row)


def getter_row(getter: Getter) -> str:
    row = [text_literal(getter.name), f"&AccessBy<&Self::{getter.name}>"]
    return ", ".join(row + (["0", "FieldFlags::None", marks(getter.marks)] if getter.marks else []))


def member_row(member) -> str:
    value = member.value - 2**64 if member.value >= 2**63 else member.value
    return ", ".join([text_literal(member.name), integer_literal(value), *([marks(member.marks)] if member.marks else [])])


def constant_row(constant) -> str:
    row = [text_literal(constant.name), integer_literal(constant.value)]
    if constant.caption is not None:
        row.append(text_literal(constant.caption))
    if constant.fields:
        row.append(f"fieldsOf{constant.name}")
    return ", ".join(row)


def type_list(area: Area, own: list[Declaration]) -> str:
    known = [full_name(one) for one in own if not one.parameters]
    for declaration in own:
        for type in types_in(declaration):
            closed = type.target and type.target.parameters and not has_parameter(type)
            if closed and class_name(type) not in known:
                known.append(class_name(type))
    rows = ",\n                 ".join(known)
    return (f"std::span<const TypeFunction> {area.name}Types() {{\n"
            f"    return {f'Types<{rows}>' if known else '{}'};\n}}\n")


def has_parameter(type: Type) -> bool:
    return type.is_parameter or any(map(has_parameter, type.arguments))


# ---- Files

def include_lines(headers: Iterable[str]) -> list[str]:
    return ["".join(f'#include "{one}"\n' for one in sorted(headers))] if headers else []


def in_namespace(name: str, text: str) -> str:
    return f"namespace {name} {{\n\n{text}\n}}  // namespace {name}\n" if text and name else text


def joined(parts: Iterable[str]) -> str:
    """The parts with one empty line between them. Neighbours in the same namespace share one namespace block."""
    text = "\n".join(part for part in parts if part)
    return re.sub(r"}  // namespace ([\w:]+)\n\nnamespace \1 {\n\n", "", text)


def outputs(area: Area) -> dict[str, str]:
    return {header(area): HeaderWriter(area).text(), f"{area.path}.schema.io.h": bodies_text(area),
            f"{area.path}.schema.cpp": source_text(area), f"{area.path}.schema.codec.cpp": codec_text(area)}


def library(area: Area) -> str:
    """The folder of the library that lists the types of this area; empty for tests and the like."""
    parts = area.path.parts
    return "/".join(parts[:2]) if parts[0] not in ("tests", "fuzz", "benchmarks") and len(parts) > 2 else ""


def name_of_lists(folder: str) -> str:
    return "".join(part.capitalize() for part in folder.split("/"))


def folder_lists(folder: str, areas: list[Area]) -> str:
    """A header with lists that join those of all these areas."""
    areas = sorted(areas, key=lambda area: str(area.path))
    name = name_of_lists(folder)
    with_codecs = [area for area in areas if any(map(has_codec, area.declarations))]
    includes = {header(area) for area in areas} | {"framework/core/types/TypeInfo.h"}

    def joined_list(ending: str, type: str, its: list[Area]) -> str:
        parts = "".join(f"        for (const {type}& one : {area.name}{ending}()) list.push_back(one);\n" for area in its)
        return (f"inline std::span<const {type}> {name}{ending}() {{\n"
                f"    static const auto& all = *new std::vector<{type}>([] {{\n        std::vector<{type}> list;\n{parts}"
                f"        return list;\n    }}());\n    return all;\n}}\n")

    lists = joined_list("Types", "TypeFunction", areas)
    if with_codecs:
        includes.add("framework/io/codec/GenCode.h")
        lists += "\n" + joined_list("Codecs", "IO::GenCode", with_codecs)
    return joined([WARNING.format(file=f"the schemas of {folder}"), "#pragma once\n", "#include <span>\n#include <vector>\n",
                   *include_lines(includes), in_namespace("Varnis", lists)])


def check_output(areas: list[Area]) -> list[SchemaError]:
    """Reports mistakes that only matter in C++, for example names that become equal there."""
    errors, names = [], {}
    for declaration in (one for area in areas for one in area.declarations if not one.is_external):
        known = names.setdefault(full_name(declaration), declaration)
        if known is not declaration:
            errors.append(SchemaError(declaration.place, f"{declaration.full_name} and {known.full_name} would both be "
                                                         f"{full_name(declaration)}"))
        if re.search(rf"(?<![\w~]){simple_name(declaration)}\s*\(\s*\)", declaration.code) and needs_constructor(declaration):
            errors.append(SchemaError(declaration.place, f"the constructor of {declaration.full_name} is written by hand; "
                                                         "it also has to make the new objects and other late defaults"))
    # An area and a folder would both have a function with this name, and the linker would use one for both.
    folders = {name_of_lists(folder): folder for folder in map(library, areas) if folder}
    errors += [SchemaError(Place(area.file, 1), f"the lists of {folders[area.name]} have the same name")
               for area in areas if area.name in folders]
    return errors + include_loops(areas)


def include_loops(areas: list[Area]) -> list[SchemaError]:
    """Reports headers that would have to include each other."""
    needs = {area.file: {} for area in areas}
    for area in areas:
        for declaration in area.declarations:
            for needed in needs_whole(declaration):
                if needed.area is not area and not needed.is_external:
                    needs[area.file].setdefault(needed.area.file, declaration)
    errors = []

    def reaches(start: str, goal: str, seen: set[str]) -> bool:
        return start == goal or any(reaches(one, goal, seen) for one in needs[start]
                                    if one not in seen and not seen.add(one))

    for file, needed in needs.items():
        errors += [SchemaError(declaration.place, f"{declaration.full_name} needs {other}, which needs this file in turn")
                   for other, declaration in needed.items() if reaches(other, file, set())]
    return errors
