"""Reads the text of one schema file."""

from __future__ import annotations

import re
from collections.abc import Callable
from pathlib import PurePosixPath
from textwrap import dedent, indent

from model import (Area, BasePart, Call, Constant, Declaration, Field, Getter, Group, Hex, Item, Mark, Member, New,
                   Operation, Place, SchemaError, Sent, Setting, Step, Text, Type)

TOKEN = re.compile(r"""
    (?P<blank>   [ \t\r]+ | \#[^\n]* )
  | (?P<line>    \n )
  | (?P<name>    [A-Za-z_]\w* (?: [.+] [A-Za-z_]\w* )* )
  | (?P<number>  -? (?: 0[xX][0-9a-fA-F]+ | \d+ (?: \.\d+ )? (?: [eE][+-]?\d+ )? ) )
  | (?P<text>    " (?: [^"\\\n] | \\. )* " )
  | (?P<sign>    [:={}()<>\[\],] )
""", re.VERBOSE | re.ASCII)
ARRAY = re.compile(r"\[(,*)\]")
# Texts and comments of C++. Braces in them do not count.
HIDDEN = re.compile(r'"(?:[^"\\\n]|\\.)*"|\'(?:[^\'\\\n]|\\.)*\'|//[^\n]*|/\*.*?\*/', re.DOTALL)
ESCAPES = {"n": "\n", "r": "\r", "t": "\t", '"': '"', "\\": "\\"}

KINDS = ("class", "struct", "record", "component", "union", "event", "asset", "interface", "enum", "flags", "attribute")


class Reader:
    """Goes through the text token by token. `kind` and `token` describe the next token; both are "" at the end."""

    def __init__(self, file: str, path: PurePosixPath, source: str):
        self.area = Area(file, path)
        self.source = source
        self.position = 0
        self.line = 1
        self.namespace = ""
        self.next()

    # ---- Tokens

    @property
    def place(self) -> Place:
        return Place(self.area.file, self.line_of_token)

    def error(self, expected: str) -> SchemaError:
        found = {"": "the end of the file", "\n": "the end of the line"}.get(self.token, f"'{self.token}'")
        return SchemaError(self.place, f"{expected} expected, not {found}")

    def next(self) -> str:
        """Returns the next token, and goes on to the one behind it."""
        passed = getattr(self, "token", "")
        while True:
            self.start, self.line_of_token = self.position, self.line
            if self.position == len(self.source):
                self.kind = self.token = ""
                return passed
            match = TOKEN.match(self.source, self.position)
            if match is None:
                raise SchemaError(self.place, f"'{self.source[self.position]}' has no meaning here")
            self.position = match.end()
            self.line += match[0] == "\n"
            if match.lastgroup != "blank":
                self.kind, self.token = match.lastgroup, match[0]
                return passed

    def accept(self, token: str) -> bool:
        if self.token != token or self.kind == "text":
            return False
        self.next()
        return True

    def expect(self, token: str) -> None:
        if not self.accept(token):
            raise self.error(f"'{token}'")

    def name(self, what: str) -> str:
        if self.kind != "name":
            raise self.error(what)
        return self.next()

    def simple_name(self, what: str) -> str:
        if re.search("[.+]", self.token):
            raise self.error(what)
        return self.name(what)

    def text(self, what: str) -> Text:
        if self.kind != "text":
            raise self.error(f"{what} between quotes")
        return Text(re.sub(r"\\(.)", lambda escape: ESCAPES.get(escape[1], escape[0]), self.next()[1:-1]))

    def integer(self) -> int:
        try:
            number = int(self.token, 0)
        except ValueError:
            raise self.error("a whole number") from None
        self.next()
        return number

    def skip_lines(self) -> None:
        while self.accept("\n"):
            pass

    def skip_ends(self) -> None:
        while self.accept("\n") or self.accept(","):
            pass

    def raw(self, end: int) -> str:
        """The source from the next token to `end`, taken as it is."""
        text = self.source[self.start:end]
        self.line = self.line_of_token + text.count("\n")
        self.position = end
        self.next()
        return text

    def list_in(self, opening: str, closing: str, item: Callable) -> list:
        """Items between brackets, separated by commas or lines."""
        self.expect(opening)
        items = []
        self.skip_ends()
        while not self.accept(closing):
            if not self.token:
                raise self.error(f"'{closing}'")
            items.append(item())
            if self.token not in (",", "\n", closing):
                raise self.error(f"',' or '{closing}'")
            self.skip_ends()
        return items

    # ---- The parts of a line

    def type(self) -> Type:
        place = self.place
        found = Type(place, self.name("a type"))
        if self.token == "<":
            found.arguments = self.list_in("<", ">", self.type)
        while self.token == "[" and (dimensions := ARRAY.match(self.source, self.start)):
            self.raw(dimensions.end())
            found = Type(place, "[]", [found], len(dimensions[1]) + 1)
        return found

    def operation(self) -> Operation:
        found = Operation(self.name("a wire operation"))
        if self.token == "(":
            found.elements = self.list_in("(", ")", self.operation)
        return found

    def optional_operation(self) -> Operation | None:
        return self.operation() if self.accept("as") else None

    def literal(self) -> object:
        """A number, a text, true, false, null or the name of something."""
        if self.kind == "text":
            return self.text("a text")
        if self.kind == "number":
            if re.match("0[xX]", self.token):
                return Hex(self.integer())
            return self.integer() if re.fullmatch(r"-?(0[xX].*|\d+)", self.token) else float(self.next())
        name = self.name("a value")
        return {"true": True, "false": False}.get(name, name)

    def default(self) -> object:
        if not self.accept("new"):
            value = self.literal()
            if isinstance(value, str) and not isinstance(value, Text) and self.accept("("):
                self.expect(")")
                return Call(value)
            return value
        made = self.type() if self.kind == "name" else None
        return New(made, self.list_in("{", "}", self.setting) if self.token == "{" else [])

    def setting(self) -> Setting:
        place, name = self.place, self.simple_name("the name of a field")
        self.expect("=")
        return Setting(place, name, self.default())

    def options(self) -> tuple[set[str], list[Mark]]:
        """[private, Desc("caption")]: words in lower case speak to the generator, the others are marks."""
        options, marks = set(), []

        def option() -> None:
            place, name = self.place, self.name("an option or a mark")
            if name[0].islower():
                options.add(name)
            else:
                arguments = self.list_in("(", ")", self.literal) if self.token == "(" else []
                marks.append(Mark(place, name, arguments))

        while self.token == "[":
            self.list_in("[", "]", option)
        return options, marks

    # ---- Declarations

    def read(self) -> Area:
        self.skip_lines()
        while self.token:
            if self.accept("namespace"):
                self.namespace = self.name("the name of a namespace")
            elif self.accept("use"):
                self.area.uses.append(self.name("the name of a namespace"))
            elif self.accept("include"):
                self.area.includes.append(self.text("a header"))
            elif self.accept("tables"):
                self.area.has_tables = True
            else:
                self.area.declarations.append(self.declaration())
            if self.token not in ("\n", ""):
                raise self.error("the end of the line")
            self.skip_lines()
        return self.area

    def declaration(self) -> Declaration:
        place = self.place
        is_external, is_abstract = self.accept("external"), self.accept("abstract")
        if self.token not in KINDS:
            raise self.error(f"a declaration ({', '.join(KINDS)})")
        kind = self.next()
        name = self.name("a name")
        full_name = f"{self.namespace}.{name}" if self.namespace else name
        found = Declaration(place, self.area, kind, full_name, is_external=is_external, is_abstract=is_abstract)
        if self.token == "<":
            found.parameters = self.list_in("<", ">", lambda: self.simple_name("a type parameter"))
        if self.accept(":"):
            if found.is_enum:
                found.width = self.name("the type of the numbers")
            else:
                found.bases.append(self.type())
                while self.accept(","):
                    self.skip_lines()
                    found.bases.append(self.type())
        if self.accept("="):
            found.id = self.integer()
        found.options, found.marks = self.options()
        if is_external:
            found.header = self.text("the header")
        elif kind == "attribute":
            raise SchemaError(place, "attributes are written by hand: 'external attribute'")
        if found.is_enum and not is_external:
            found.members = self.members()
        elif self.token == "{":
            items = self.items(lambda: self.line_of_class(found))
            if "wire" not in found.options:
                found.body = items
        return found

    def members(self) -> list[Member]:
        following = 0

        def member() -> Member:
            nonlocal following
            place, name = self.place, self.simple_name("a member")
            value = self.integer() if self.accept("=") else following
            following = value + 1
            return Member(place, name, value, self.options()[1])

        return self.list_in("{", "}", member)

    def items(self, line: Callable[[], Item | None]) -> list[Item]:
        return [item for item in self.list_in("{", "}", line) if item is not None]

    def line_of_class(self, owner: Declaration) -> Item | None:
        """Reads a line of a class. Words such as `get` and `code` can also be names of fields."""
        word, following = self.token, self.source[self.position:self.position + 40].lstrip(" \t")
        if following.startswith(":"):
            return self.field(owner)
        if following.startswith("="):
            owner.settings.append(self.setting())
        elif word == "get":
            self.next()
            place, name = self.place, self.simple_name("the name of a function")
            owner.getters.append(Getter(place, name, self.options()[1]))
        elif word == "const":
            owner.constants.append(self.constant())
        elif word == "code":
            self.next()
            owner.code += self.code()
        elif word == "wire":
            self.next()
            if self.kind == "text":
                owner.body_header = self.text("the header")
            else:
                owner.options.add("wire")
                owner.body = self.items(self.line_of_wire)
        elif word in ("before", "after"):
            self.next()
            setattr(owner, word, self.items(lambda: self.field(owner)))
        else:
            return self.group_or_step(lambda: self.line_of_group(owner)) or self.field(owner)
        return None

    def line_of_group(self, owner: Declaration) -> Item:
        return self.group_or_step(lambda: self.line_of_group(owner)) or self.field(owner)

    def line_of_wire(self) -> Item:
        place = self.place
        if item := self.group_or_step(self.line_of_wire):
            return item
        if self.accept("base"):
            return BasePart(place)
        return Sent(place, self.simple_name("the name of a field"), self.optional_operation())

    def group_or_step(self, line: Callable[[], Item]) -> Item | None:
        place = self.place
        following = self.source[self.position:self.position + 1]
        if self.token == "if" and following in " (":
            end = self.source.find("{", self.start)
            if end < 0 or "\n" in self.source[self.start:end]:
                raise SchemaError(place, "'{' expected behind the condition")
            condition = self.raw(end).removeprefix("if").strip()
            return Group(place, condition, self.list_in("{", "}", line))
        if self.token == "prepare" and following == " ":
            self.next()
            call = self.simple_name("a function")
            self.expect("(")
            self.expect(")")
            return Step(place, call)
        return None

    def field(self, owner: Declaration) -> Sent:
        place, name = self.place, self.simple_name("a field")
        self.expect(":")
        declared = self.type()
        operation = self.optional_operation()
        default = self.default() if self.accept("=") else None
        options, marks = self.options()
        found = Field(place, name, declared, operation, default, options, marks)
        owner.fields.append(found)
        return Sent(place, name, operation, found)

    def constant(self) -> Constant:
        self.next()
        place, name = self.place, self.simple_name("the name of a constant")
        kind = self.name("a type") if self.accept(":") else "int"
        self.expect("=")
        value = self.integer()
        caption = self.text("a caption") if self.kind == "text" else None
        fields = self.list_in("(", ")", lambda: self.simple_name("a field")) if self.token == "(" else []
        return Constant(place, name, kind, value, caption, fields)

    def code(self) -> str:
        """C++ between braces."""
        place = self.place
        if self.token != "{":
            raise self.error("'{'")
        depth, position = 0, self.start
        while position < len(self.source):
            if hidden := HIDDEN.match(self.source, position):
                position = hidden.end()
                continue
            depth += {"{": 1, "}": -1}.get(self.source[position], 0)
            position += 1
            if depth == 0:
                lines = dedent(self.raw(position)[1:-1].strip("\n").rstrip() + "\n")
                return indent(lines, "    ")
        raise SchemaError(place, "this '{' has no '}'")
