#!/usr/bin/env python3
"""Lets several builds of the battle compute the same matches, and names the first field in which they differ.

    same.py SCRATCH PROGRAM...

Each build plays every match to its end. Then each build goes on from frames that another build has saved, within a round
and between two rounds, and has to compute the same as before. The files stay in SCRATCH.
"""

import os
import random
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from itertools import zip_longest
from pathlib import Path
from threading import BoundedSemaphore
from typing import NamedTuple

ROOT = Path(__file__).resolve().parents[2]
DATA = "data/battle"
TESTS = "tests/simulation/headless/battle"
PLAYERS = 8
BOTS = ["--bots", PLAYERS, "--pass", PLAYERS]


class Match(NamedTuple):
    arguments: list
    ticks: int
    checksums: int  # ticks from one checksum to the next


def matches():
    """All matches by their names: a short one on every map, and longer ones on some maps."""
    promenade = f"{DATA}/Map/Promenade/Promenade.map"
    long = {
        # Several rounds in which only bots play.
        "Race": [*BOTS, *[promenade] * 4],
        "BallGame": ["--bots", PLAYERS, "--level", "Oppose", *[f"{DATA}/Map/Obstacles/IceBalls.map"] * 2],
        # A round of each type.
        **{level: ["--level", level, promenade] for level in ("Speed", "Oppose", "Eliminate", "Integral")},
        **{Path(course).stem: ["--level", level, f"{DATA}/Map/{course}"]
           for course, level in (("IceRink/IceRink.course", "Oppose"), ("StarHill/StarHill.course", "Integral"))},
        # A course with everything that a character can meet.
        "Course": [f"{DATA}/Map/Course/Course.map"],
        # A map on which one entity has nearly all components.
        "Everything": ["--data", TESTS, f"{TESTS}/Map/Everything/Everything.map", f"{TESTS}/Map/Bare/Bare.map"],
    }
    result = {name: Match(arguments, LONGEST, 500) for name, arguments in long.items()}
    for data in DATA, TESTS:
        maps = ROOT / data / "Map"
        for file in sorted([*maps.rglob("*.map"), *maps.rglob("*.course")]):
            # On maps with waypoints, bots run the whole way. On others, players run about for a while.
            has_ways = file.suffix == ".course" or "BotPaths:" in file.read_text()
            result["-".join(file.relative_to(maps).with_suffix("").parts)] = Match(
                ["--data", data, *(BOTS if has_ways else []), file.relative_to(ROOT)], 1800 if has_ways else 600, 50)
    return result


LONGEST = 6_000  # ticks; all matches together have more than 100,000
MIDDLE = 400  # a tick in the middle of a round, in which all characters run
MATCHES = matches()
SLOTS = BoundedSemaphore(os.cpu_count())  # limits how many programs run at once
ENVIRONMENT = os.environ | {"ASAN_OPTIONS": "detect_leaks=0"}  # looking for leaks takes longer than a short match


def write_script(path):
    """Writes inputs for all players. Every half a second, one of the players does something else."""
    chance = random.Random(1)
    lines = {}
    for tick in [*[1] * PLAYERS, *range(1, LONGEST, 15)]:
        stick = f"{chance.randint(-4, 4) / 4} {chance.randint(-4, 4) / 4}"
        pressed = [button for button in ("Jump", "Rush", "Skill", "CommandTest 1.5") if chance.random() < 0.2]
        player = len(lines) if len(lines) < PLAYERS else chance.randrange(PLAYERS)
        lines[tick, player] = " ".join([str(tick), str(player), stick, *pressed])
    path.write_text("\n".join(lines.values()) + "\n")


def play(program, match, script, *options):
    """Plays a match. Returns the lines that the program prints."""
    command = [program, *map(str, [*options, *MATCHES[match].arguments])]
    if "--bots" not in command:
        command.append(script)
    with SLOTS:
        run = subprocess.run(command, cwd=ROOT, env=ENVIRONMENT, capture_output=True, text=True, check=False)
    if run.returncode != 0:
        sys.exit(f"{' '.join(map(str, command))}\n{run.stdout[-1000:]}{run.stderr}")
    return run.stdout.splitlines()


def tick_of(line):
    return int(line.split()[0])


def first_difference(one, other):
    """The tick of the first line that differs; None when the two lists are equal."""
    return next((min(tick_of(line) for line in lines if line) for lines in zip_longest(one, other) if lines[0] != lines[1]),
                None)


def explain(scratch, match, script, programs, tick):
    """Plays again up to the difference. Finds the exact tick, and compares the frames of both builds there."""
    lists = [play(program, match, script, "--ticks", tick, "--checksums", 1) for program in programs]
    tick = first_difference(*lists) or tick
    dumps = [scratch / f"{match}{number}.dump" for number in range(2)]
    for program, dump in zip(programs, dumps):
        play(program, match, script, "--ticks", tick, "--dump", dump)
    place = subprocess.run([programs[0], "--compare", *dumps], capture_output=True, text=True, check=False).stdout
    return f"{match}: {programs[0]} and {programs[1]} differ in tick {tick}: {place}{dumps[0]} and {dumps[1]} have it all"


def compare(scratch, match, script, programs):
    """Compares all builds in one match. Returns a line that tells what was compared, and exits at a difference."""
    _, ticks, checksums = MATCHES[match]
    with ThreadPoolExecutor(len(programs)) as pool:
        def play_all(*options):
            """Plays with every program at once. `options` has the further arguments for each of them."""
            return list(pool.map(lambda program, own: play(program, match, script, *own), programs, options))

        def snapshots(tick):
            return [scratch / f"{match}{tick}.{number}" for number in range(len(programs))]

        lists = play_all(*[("--ticks", ticks, "--checksums", checksums, "--snapshot", MIDDLE, file)
                           for file in snapshots(MIDDLE)])
        for program, lines in zip(programs, lists):
            tick = first_difference(lists[0], lines)
            if tick is not None:
                sys.exit(explain(scratch, match, script, [programs[0], program], tick))

        last = tick_of(lists[0][-1])
        # The tick between the first two rounds; none in matches with a single round.
        between = [tick_of(line) for line in lists[0]
                   if line.endswith("EventStateChange state: None") and tick_of(line) < last][:1]
        for tick in between:
            play_all(*[("--ticks", tick, "--snapshot", tick, file) for file in snapshots(tick)])
        for tick in MIDDLE, *between:
            # Each build goes on from the frame that the next build has saved.
            kept = snapshots(tick)
            end = min(tick + 3 * checksums, last)
            expected = [line for line in lists[0] if tick < tick_of(line) <= end]
            after = play_all(*[("--from", file, "--ticks", end, "--checksums", checksums) for file in kept[1:] + kept[:1]])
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
