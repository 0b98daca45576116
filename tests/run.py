"""Runs the test programs of a build, spread over the cores, and counts their tests.

    run.py BUILD PATTERN [FOLDER...]
"""
import json
import os
import pathlib
import subprocess
import sys
import tempfile
import time
from concurrent.futures import ThreadPoolExecutor

LONGEST_RUN = 900  # seconds; a program that hangs counts as failed
TESTS_A_SHARD = 8  # fewer are not worth a process of their own
CORES = len(os.sched_getaffinity(0))

build, pattern, folders = pathlib.Path(sys.argv[1]), sys.argv[2], sys.argv[3:]
names = [f"test_{folder}" for folder in folders] or (build / "tests.txt").read_text().strip().split(";")

environment = dict(
    os.environ,
    SDL_VIDEODRIVER="offscreen",
    SDL_AUDIODRIVER="dummy",
    LP_NUM_THREADS="0",  # the cores are busy already, so the software renderer needs no threads
    # The Java machine never frees all it has, and gRPC may be starting a thread that has not yet taken its argument. leaks.txt
    # names what is theirs.
    # The leak checker guesses where the thread-local data of loaded libraries lies, and now and then crashes on a wrong guess.
    ASAN_OPTIONS="detect_leaks=1:intercept_tls_get_addr=0",
    LSAN_OPTIONS=f"suppressions={pathlib.Path(__file__).resolve().parent / 'leaks.txt'}:print_suppressions=0",
    UBSAN_OPTIONS="print_stacktrace=1",
    GTEST_FILTER=f"*{pattern}*",
)


def count_shards(program):
    listing = subprocess.run([program, "--gtest_list_tests"], env=environment, capture_output=True).stdout
    tests = sum(line.startswith(b"  ") for line in listing.splitlines())
    return min(CORES, 1 + tests // TESTS_A_SHARD)


def run_shard(program, index, shards):
    """Answers how many tests passed, how many failed, and the seconds taken."""
    began = time.monotonic()
    with tempfile.TemporaryDirectory() as folder:
        report = pathlib.Path(folder) / "report.json"
        try:
            done = subprocess.run(
                [program, f"--gtest_output=json:{report}", "--gtest_brief=1"],
                env=dict(environment, GTEST_SHARD_INDEX=str(index), GTEST_TOTAL_SHARDS=str(shards)),
                stdout=subprocess.PIPE, stderr=subprocess.STDOUT, timeout=LONGEST_RUN)
            output, code = done.stdout, done.returncode
        except subprocess.TimeoutExpired as late:
            output, code = (late.stdout or b"") + b"\nstill running: ended\n", 1
        suites = json.loads(report.read_text(errors="replace"))["testsuites"] if report.exists() else []
    ran = [test for suite in suites for test in suite["testsuite"] if test.get("result") == "COMPLETED"]
    failed = sum("failures" in test for test in ran)
    passed = len(ran) - failed
    if code != 0 and failed == 0:
        failed = 1  # it died, or leaked
    if failed:
        print(f"{program.name}:\n{output.decode(errors='replace')}", flush=True)
    return passed, failed, time.monotonic() - began


programs = [build / "programs" / name for name in sorted(names)]
all_passed = all_failed = 0
with ThreadPoolExecutor(CORES) as pool:
    shard_counts = list(pool.map(count_shards, programs))
    runs = [[pool.submit(run_shard, program, index, shards) for index in range(shards)]
            for program, shards in zip(programs, shard_counts)]
    for program, shards in zip(programs, runs):
        passed, failed, seconds = (sum(column) for column in zip(*(shard.result() for shard in shards)))
        print(f"{program.name}: {passed} passed in {seconds:.0f} s" + (f", {failed} FAILED" if failed else ""), flush=True)
        all_passed += passed
        all_failed += failed
print(f"{all_passed} passed, {all_failed} failed")
sys.exit(1 if all_failed or not all_passed else 0)
