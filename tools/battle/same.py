#!/usr/bin/env python3
"""Lets several builds of the battle compute the same matches, and names the first field in which they differ.

    same.py SCRATCH PROGRAM...

Each build plays every match to its end. Then each goes on from frames that another one kept, within a round and between
two, and has to compute what it did without the interruption. Files are left in SCRATCH.
"""

import random
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from itertools import zip_longest
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
DATA = "data/battle"
TESTS = "tests/simulation/headless/battle"
MATCHES = {
    # Bots among themselves, in several rounds.
    "Race": ["--data", DATA, "--bots", 8, "--pass", 8, *[f"{DATA}/Map/Promenade/Promenade.map"] * 4],
    "BallGame": ["--data", DATA, "--bots", 8, "--level", "Oppose", *[f"{DATA}/Map/Obstacles/IceBalls.map"] * 2],
    "Meadow": ["--data", DATA, f"{DATA}/Map/Meadow/Meadow.map"],
    # Everything that a character can meet, and a round of each type.
    "Course": ["--data", DATA, f"{DATA}/Map/Course/Course.map"],
    **{level: ["--data", DATA, "--level", level, f"{DATA}/Map/Promenade/Promenade.map"]
       for level in ("Speed", "Oppose", "Eliminate", "Integral")},
    # Courses for whole rounds, with obstacles of many kinds. On the market nobody is out, so that it goes on.
    **{course: ["--data", DATA, "--level", level, f"{DATA}/Map/{course}/{course}.map"]
       for course, level in (("MillRace", "Speed"), ("IceRink", "Oppose"), ("FruitMarket", "Speed"), ("Orchard", "Integral"))},
    # One of its entities has every component.
    "Everything": ["--data", TESTS, f"{TESTS}/Map/Everything/Everything.map", f"{TESTS}/Map/Bare/Bare.map"],
}
TICKS = 15_000  # of each match
CHECKSUMS = 500
PLAYERS = 8


def write_script(path):
    """Every half a second somebody does something else."""
    chance = random.Random(1)
    lines = {}
    for tick in [*[1] * PLAYERS, *range(1, TICKS, 15)]:
        stick = f"{chance.randint(-4, 4) / 4} {chance.randint(-4, 4) / 4}"
        pressed = [button for button in ("Jump", "Rush", "Skill", "CommandTest 1.5") if chance.random() < 0.2]
        player = len(lines) if len(lines) < PLAYERS else chance.randrange(PLAYERS)
        lines[tick, player] = " ".join([str(tick), str(player), stick, *pressed])
    path.write_text("\n".join(lines.values()) + "\n")


def play(program, match, script, *options):
    """What the program prints, line by line."""
    command = [program, *map(str, [*options, *MATCHES[match]])]
    if "--bots" not in command:
        command.append(script)
    run = subprocess.run(command, cwd=ROOT, capture_output=True, text=True, check=False)
    if run.returncode != 0:
        sys.exit(f"{' '.join(map(str, command))}\n{run.stdout[-1000:]}{run.stderr}")
    return run.stdout.splitlines()


def tick_of(line):
    return int(line.split()[0])


def first_difference(one, other):
    """The tick in which two lists part; None when they are equal."""
    return next((min(tick_of(line) for line in lines if line) for lines in zip_longest(one, other) if lines[0] != lines[1]),
                None)


def explain(scratch, match, script, programs, tick):
    """Plays up to the place again, for the very tick and for its frames."""
    lists = [play(program, match, script, "--ticks", tick, "--checksums", 1) for program in programs]
    tick = first_difference(*lists) or tick
    dumps = [scratch / f"{match}{number}.dump" for number in range(2)]
    for program, dump in zip(programs, dumps):
        play(program, match, script, "--ticks", tick, "--dump", dump)
    place = subprocess.run([programs[0], "--compare", *dumps], capture_output=True, text=True, check=False).stdout
    return f"{match}: {programs[0]} and {programs[1]} differ in tick {tick}: {place}{dumps[0]} and {dumps[1]} have it all"


def compare(scratch, match, script, programs):
    """Gives a line that tells what was compared."""
    with ThreadPoolExecutor(len(programs)) as pool:
        def play_all(*options):
            """With the options of each program."""
            return list(pool.map(lambda program, own: play(program, match, script, *own), programs, options))

        lists = play_all(*[("--ticks", TICKS, "--checksums", CHECKSUMS)] * len(programs))
        for program, lines in zip(programs, lists):
            tick = first_difference(lists[0], lines)
            if tick is not None:
                sys.exit(explain(scratch, match, script, [programs[0], program], tick))

        # Some types of levels only end once somebody is better than the others.
        between = next((tick_of(line) for line in lists[0] if line.endswith("EventStateChange state: None")), 3000)
        for tick in between // 2, between:
            kept = [scratch / f"{match}{tick}.{number}" for number in range(len(programs))]
            play_all(*[("--ticks", tick, "--snapshot", tick, file) for file in kept])
            # Each goes on from the frame of its neighbour.
            end = tick + 3 * CHECKSUMS
            expected = [line for line in lists[0] if tick < tick_of(line) <= end]
            after = play_all(*[("--from", file, "--ticks", end, "--checksums", CHECKSUMS) for file in kept[1:] + kept[:1]])
            for program, lines in zip(programs, after):
                if lines != expected:
                    sys.exit(f"{match}: {program} goes on differently from the frame of another build in tick {tick}")
    return f"{match}: {len(programs)} builds, {lists[0][-1]}"


def main(scratch, *programs):
    scratch = Path(scratch)
    script = scratch / "match.script"
    write_script(script)
    with ThreadPoolExecutor() as pool:
        print(*pool.map(lambda match: compare(scratch, match, script, programs), MATCHES), sep="\n")


if __name__ == "__main__":
    main(*sys.argv[1:])
