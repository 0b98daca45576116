"""Runs the test programs of a build, several at once, and counts their tests."""
import json
import os
import pathlib
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor

LONGEST_RUN = 900  # seconds; a program that hangs counts as failed

build = pathlib.Path(sys.argv[1])
wanted = {f"test_{name}" for name in sys.argv[2:]}
programs = [p for p in sorted((build / "programs").glob("test_*")) if not wanted or p.name in wanted]

environment = dict(
    os.environ,
    SDL_VIDEODRIVER="offscreen",
    SDL_AUDIODRIVER="dummy",
    # The Java machine handles its own segmentation faults and never frees all it has.
    ASAN_OPTIONS="handle_segv=0:detect_leaks=1",
    LSAN_OPTIONS=f"suppressions={pathlib.Path(__file__).parent / 'leaks.txt'}:print_suppressions=0",
    UBSAN_OPTIONS="print_stacktrace=1",
)


def run(program):
    with tempfile.TemporaryDirectory() as folder:
        report = pathlib.Path(folder) / "report.json"
        try:
            done = subprocess.run(
                [program, f"--gtest_output=json:{report}", "--gtest_brief=1"],
                env=environment, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, timeout=LONGEST_RUN)
            output, code = done.stdout, done.returncode
        except subprocess.TimeoutExpired as late:
            output, code = (late.stdout or b"") + b"\nstill running: ended\n", 1
        counts = json.loads(report.read_text()) if report.exists() else {"tests": 0, "failures": 0, "disabled": 0}
    failed = counts["failures"]
    if code != 0 and failed == 0:
        failed = 1  # it died, or leaked
    passed = counts["tests"] - counts["failures"] - counts["disabled"]
    print(f"{program.name}: {passed} passed" + (f", {failed} FAILED" if failed else ""), flush=True)
    if failed:
        print(output.decode(errors="replace"), flush=True)
    return passed, failed


with ThreadPoolExecutor(max(2, os.cpu_count() // 2)) as pool:
    results = list(pool.map(run, programs))
passed, failed = (sum(column) for column in zip(*results)) if results else (0, 0)
print(f"{passed} passed, {failed} failed")
sys.exit(1 if failed or not passed else 0)
