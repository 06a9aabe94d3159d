import re
import subprocess
import sys
import tempfile
import unittest
from pathlib import Path

GENERATOR = Path(__file__).resolve().parents[3] / "tools/schema/generate.py"

# Every case begins with these ten lines, so its own first line is line 11.
KNOWN = """\
namespace Known
external attribute NoteAttribute "known/NoteAttribute.h"
enum State : byte { Idle, Busy = 9 }
struct Point { x: int }
abstract class Node = 0x10 { name: string }
class Leaf : Node = 0x11 { value: int }
interface IFace

namespace Test
use Known
"""
# A schema with a mistake, the line of the mistake, and the error that the build reports.
MISTAKES = [
    ("class A { x: Lost }", 11, "unknown type 'Lost'"),
    ("class A {\n    x: int\n    y: list<Lost>\n}", 13, "unknown type 'Lost'"),
    ("class A : Lost", 11, "unknown type 'Lost'"),
    ("class A\n\nclass A", 13, "Test.A is already declared in a/Test.schema:11"),
    ("class Item\nclass ITEM", 12, "Test.Item is already declared in a/Test.schema:11"),
    ("class A = 0x11", 11, "the id 0x11 is already that of Known.Leaf in a/Test.schema:6"),
    ("class A : B\nclass B : C\nclass C : A", 11, "the base of Test.A leads back to itself"),
    ("class A : Point", 11, "Test.A cannot derive from Point"),
    ("class A : Node, Leaf", 11, "Test.A cannot derive from Leaf"),
    ("struct A { inner: B }\nstruct B { a: A }", 11, "Test.A would lie inside itself"),
    ("class A {\n    x: int\n    next: B = new\n}\nclass B : A", 13, "Test.A would lie inside itself"),
    ("class A { x: int, x: int }", 11, "'x' is already declared in a/Test.schema:11"),
    ("class A : Leaf { name: string }", 11, "'name' is already declared in a/Test.schema:5"),
    ("class A { x: map<Point, int> }", 11, "Point cannot be the key of a map"),
    ("class A { x: list<int, int> }", 11, "'list' takes 1 type arguments, not 2"),
    ("class A { x: int as VX32 }", 11, "unknown wire operation 'VX32'"),
    ("class A { x: string as VU32 }", 11, "the wire operation VU32 does not carry string"),
    ("class A { x: list<string> as List(S32) }", 11, "the wire operation S32 does not carry string"),
    ("class A { x: byte = 256 }", 11, "the default 256 does not fit byte"),
    ("class A { x: int = 07 }", 11, "a whole number expected, not '07'"),
    ('class A { x: int = "5" }', 11, 'the default "5" does not fit int'),
    ("class A { x: int = 0x100000000 }", 11, "the default 4294967296 does not fit int"),
    ("class A { x: int = Make() }", 11, "the default Make() does not fit int"),
    ("class A { x: State = Lazy }", 11, "the default Lazy does not fit State"),
    ("class A { x: string = new }", 11, "the default new does not fit string"),
    ("class A { x: Leaf = new Known.Leaf { size = 1 } }", 11, "Known.Leaf has no field 'size'"),
    ("class A { x: Node = new }", 11, "Known.Node is abstract"),
    ("class A : Leaf { value = 0.5 }", 11, "the default 0.5 does not fit int"),
    ("enum A : sbyte { Low = -129 }", 11, "-129 does not fit into sbyte"),
    ("enum A { One, One }", 11, "Test.A has two members 'One'"),
    ("class A { x: int [Lost(1)] }", 11, "unknown mark 'Lost'"),
    ("class A { x: int [Note(State.Lazy)] }", 11, "'State.Lazy' is neither a type nor a member of an enumeration"),
    ("class A { x: int [hidden] }", 11, "unknown option 'hidden'"),
    ('class A { const C = 1 "{0}" (y) }', 11, "there is no field 'y' to fill the caption"),
    ("class A { if isFine { x: int } }", 11, "unknown name 'isFine'"),
    ("class A { get Size }", 11, "Test.A has no function 'Size'"),
    ("class A {\n    x: int\n    y: int\n    wire { x }\n}", 13, "'y' does not travel; say so with [local]"),
    ("class A {\n    x: int\n    wire { x, z }\n}", 13, "Test.A has no field 'z'"),
    ("component A {\n    x: long\n    y: string\n}", 13, "string is no plain data"),
    ("record A { one: Point }", 11, "Point is no plain data"),
    ("record A { x: int = 1 }", 11, "the records of a frame begin with zeros"),
    ("union A", 11, "a union needs members"),
    ("component A { x: int }", 11, "a component needs its id"),
    ("component A = 127\ncomponent B = 128", 12, "128 is above 127, the last id of a component"),
    ("component A = 20\ncomponent B = 20", 12, "the id 20 is already that of Test.A in a/Test.schema:11"),
    ("event A = 0\nevent B = 2", 12, "there is no event with the id 1"),
    ("event A = 0 [localOnly] { player: int }", 11, "an event for one player alone needs a PlayerRef"),
    ("record A { x: int [Way] }", 11, "Way is for a FixedVector3 or a list of them"),
    ("record A { x: int [Own(1)] }", 11, "Own takes a condition as a text, or nothing"),
    ("record A { x: int [Across(y)], y: byte }", 11, "Across takes another field of the same type"),
    ("record A { x: int [Note(1)] }", 11, "unknown mark 'Note'"),
    ("asset A [Note(1)]", 11, "the only mark here is Seed(number)"),
    ("class A = 1 { x: list<int> = new\ncode { A() {} } }", 11, "the constructor of Test.A is written by hand; it also "
     "has to make the new objects and other late defaults"),
    ("class A+B\nclass A_B", 12, "Test.A_B and Test.A+B would both be ::Test::A_B"),
    ("\n".join(f"class A{i}" for i in range(80)), 85, "a file with more than 80 types takes long to compile; begin another "
     "one"),
    ("class A {\n    x int\n}", 12, "':' expected, not 'int'"),
    ("class A {\n    x: int", 13, "'}' expected, not the end of the file"),
    ("class A {\n    code { if (x) {\n}", 12, "this '{' has no '}'"),
    ("klass A", 11, "a declaration (class, struct, record, component, union, event, asset, interface, enum, flags, attribute) expected, not "
     "'klass'"),
    ("class A; ", 11, "';' has no meaning here"),
]


class GenerateTest(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.root = Path(folder.name)

    def generate(self, **schemas):
        """Runs the generator with these schemas alone. Returns its error output."""
        for name, text in schemas.items():
            path = self.root / "schema/a" / f"{name}.schema"
            path.parent.mkdir(parents=True, exist_ok=True)
            path.write_text(text)
        files = [f"schema/a/{name}.schema" for name in schemas]
        run = subprocess.run([sys.executable, GENERATOR, "out", *files], cwd=self.root, text=True, capture_output=True)
        self.assertEqual(run.returncode, 1 if run.stderr else 0)
        return run.stderr

    def test_mistakes_stop_the_build_with_their_place(self):
        for text, line, reason in MISTAKES:
            with self.subTest(text=text):
                found = self.generate(Test=KNOWN + text + "\n").replace("schema/a/", "a/")
                self.assertIn(f"a/Test.schema:{line}: {reason}\n", found)
        self.assertFalse((self.root / "out").exists())

    def test_every_mistake_is_told_at_once(self):
        found = self.generate(One="class A { x: Lost }\n", Two="class B\nclass C { z: Lost }\n")
        self.assertEqual(found, "schema/a/One.schema:1: unknown type 'Lost'\n"
                                "schema/a/Two.schema:2: unknown type 'Lost'\n")

    def test_a_file_named_like_the_lists_of_a_folder(self):
        found = self.generate(**{"b/One": "class One", "AB": "class Two"})
        self.assertEqual(found, "schema/a/AB.schema:1: the lists of a/b have the same name\n")

    def test_files_that_need_each_other(self):
        found = self.generate(One="class A\nclass D : C\n", Two="class B : A\nclass C\n")
        self.assertIn("schema/a/One.schema:2: D needs schema/a/Two.schema, which needs this file in turn\n", found)
        # References alone do no harm.
        self.assertEqual(self.generate(One="class A { c: C }\n", Two="class C { a: A }\n"), "")
        # Within one file the compiler reports them.
        self.assertEqual(self.generate(One="struct A { b: list<B> }\nstruct B { a: list<A> }\n"), "")

    def test_records_lie_in_a_frame_without_hidden_gaps(self):
        self.assertEqual(self.generate(Battle="""\
external struct Lockstep.Fixed "Fixed.h" { Raw: long }
namespace Simulation
use Lockstep
enum Kind : byte { One, Two }
record Wheel { size: Fixed [authored], kind: Kind }
union Engine { Steam: Wheel, Wind: Fixed }
component Cart = 20 { isReady: bool, wheels: list<Wheel>, kind: Kind, engine: Engine, load: map<int, Kind> }
component Mark = 21
"""), "")
        text = (self.root / "out/a/Battle.schema.h").read_text()
        layouts = {name: [line.strip(" ;").removesuffix("{}") for line in body.splitlines() if line.endswith("{};")]
                   for name, body in re.findall(r"^struct (\w+).*?{\n(.*?)^};", text, re.MULTILINE | re.DOTALL)}
        self.assertEqual(layouts, {
            "Wheel": ["Lockstep::Fixed size", "Kind kind", "std::uint8_t Gap0[7]"],
            "Engine": [],
            "Cart": ["Lockstep::Bool32 isReady", "Lockstep::ListHandle<Wheel> wheels", "Kind kind",
                     "std::uint8_t Gap0[7]", "Engine engine", "Lockstep::DictionaryHandle<std::int32_t, Kind> load",
                     "std::uint8_t Gap1[4]"],
            "Mark": ["std::uint8_t Gap0[1]"]})
        sizes = dict(re.findall(r"sizeof\((\w+)\) == (\d+)", text))
        self.assertEqual(sizes, {"Wheel": "16", "Engine": "24", "Cart": "48", "Mark": "1"})

    def test_what_a_designer_places_turns_with_its_piece(self):
        schema = """\
external struct Lockstep.FixedVector3 "Vector.h" { X: int }
external struct Lockstep.Transform3D "Transform.h" { Position: Lockstep.FixedVector3 }
namespace Simulation
use Lockstep
component Hoop = 20 { at: FixedVector3 [authored, Place], start: FixedVector3, legs: list<Leg> [authored, Own("isFree")]
    isFree: bool [authored] }
record Leg [authored] { x: bool [Across(z)], z: bool, ways: list<FixedVector3> [Way], pose: Transform3D [Own] }
component Lamp = 21 [authored] { own: Leg [Own], power: int }
"""
        self.assertEqual(self.generate(Battle=schema), "")
        text = (self.root / "out/a/Battle.schema.codec.cpp").read_text()
        found = re.findall(r"^void (\w+)_Prototype::MoveWith.*?{\n(.*?)^}", text, re.MULTILINE | re.DOTALL)
        functions = {name: [line.strip() for line in body.splitlines()] for name, body in found}
        self.assertEqual(functions, {
            "Hoop": ["at = stand.Place(at);", "if (!(isFree)) for (auto& one : legs) one.MoveWith(stand);"],
            "Leg": ["if (stand.IsAcross()) std::swap(x, z);", "for (auto& one : ways) one = stand.Turn(one);"]})
        # A vector without a mark is an error wherever the vector is.
        for mark, line, name in ((", Place", 5, "at"), (" [Way]", 7, "ways"), (" [Own]", 7, "pose")):
            self.assertEqual(self.generate(Battle=schema.replace(mark, "", 1)),
                             f"schema/a/Battle.schema:{line}: '{name}' has to say how it turns with a piece of a course: "
                             "Place, Way or Own\n")

    def test_fields_of_assets_begin_with_their_defaults(self):
        self.assertEqual(self.generate(Battle="""\
external struct Lockstep.Fixed "Fixed.h" { Raw: long }
asset Runner { speed: Lockstep.Fixed = 0.1, depth: Lockstep.Fixed = -2, scale: float = 1.5, name: string = "x" }
"""), "")
        text = (self.root / "out/a/Battle.schema.h").read_text()
        self.assertEqual(re.findall(r"^    \S+ (\w+ = .*);$", text, re.MULTILINE),
                         ["speed = Lockstep::Fixed::FromRaw(6554)", "depth = -2", "scale = 1.5f", 'name = "x"'])

    def test_output_that_did_not_change_is_not_written(self):
        schemas = {"One": "class A { x: int }\n", "Two": "class B { a: A }\n"}
        self.generate(**schemas)
        out = self.root / "out/a"
        before = {path.name: path.stat().st_mtime_ns for path in out.iterdir()}
        self.generate(**schemas | {"Two": "class B { a: A, y: int }\n"})
        changed = {path.name for path in out.iterdir() if path.stat().st_mtime_ns != before[path.name]}
        self.assertEqual(changed, {"Two.schema.h", "Two.schema.io.h", "Two.schema.cpp"})
        # Output of a schema that is gone has to go, so that no include finds it.
        self.generate(One=schemas["One"])
        self.assertEqual({path.name for path in out.iterdir()},
                         {"One.schema.h", "One.schema.io.h", "One.schema.cpp", "One.schema.codec.cpp"})


if __name__ == "__main__":
    unittest.main()
