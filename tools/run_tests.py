"""Runs the test programs of a build folder side by side and sums up their results.

    run_tests.py BUILD_FOLDER [NAME ...]

Each program is split into shards, so that one long test file does not hold up the rest.
Prints what failed, the slowest tests and compilations, and closes with "N passed, N failed".
"""
import concurrent.futures
import json
import os
import pathlib
import re
import subprocess
import sys
import tempfile
import time

TOP = pathlib.Path(__file__).parent.parent
sys.path.append(str(TOP / 'assets'))
from at_once import at_once

TESTS = TOP / 'tests'
LIMIT = 3600  # seconds for one shard: a hang is a failure, a busy machine is none
MEMORY = 1500  # megabytes for one shard: the sanitizers keep much of what has been freed


def shards_of(program):
    """The tests of app play whole games, some of them for minutes: four shards would leave cores idle at the end."""
    return 16 if program.name == 'test_app' else 4


def under_way(output):
    """The test in which a program has ended; None when it wasn't in any."""
    last = re.search(r'.*\[ RUN      \] (\S+)(.*)', output, re.DOTALL)
    return last[1] if last and f'] {last[1]}' not in last[2] else None


def without_silent(output):
    """Tests that passed without a word, and the frame around each suite, say nothing about a failure."""
    return re.sub(r'^\[ RUN      \] (.*)\n\[       OK \] \1 .*\n|^\[-{10}\].*\n\n?', '', output, flags=re.MULTILINE)


def run(program, shard, folder):
    """Returns (tests as (name, seconds, failed), output of a failure)."""
    report = pathlib.Path(folder) / f'{program.name}.{shard}.json'
    environment = dict(os.environ, GTEST_TOTAL_SHARDS=str(shards_of(program)), GTEST_SHARD_INDEX=str(shard),
                       GTEST_OUTPUT=f'json:{report}', GTEST_COLOR='no',
                       UBSAN_OPTIONS='print_stacktrace=1', TSAN_OPTIONS=f'suppressions="{TESTS}/tsan.supp"',
                       LSAN_OPTIONS=f'suppressions="{TESTS}/lsan.supp":print_suppressions=0',
                       # Else the leak checker takes some thread-local blocks of loaded libraries (those that begin 16
                       # bytes into a page) for those of an old C library, follows a wrong pointer and crashes.
                       # New memory is filled with what a Value takes for a pointer: whoever reads it unwritten crashes.
                       ASAN_OPTIONS='intercept_tls_get_addr=0:malloc_fill_byte=8')
    try:
        done = subprocess.run([program], env=environment, timeout=LIMIT,
                              stdin=subprocess.DEVNULL, stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
        code, output = done.returncode, done.stdout.decode(errors='replace')
        end = f'ended with code {code}'
    except subprocess.TimeoutExpired as late:
        code, output = 1, (late.stdout or b'').decode(errors='replace')
        end = f'stopped after {LIMIT} seconds'
    tests = []
    if report.exists():
        for suite in json.loads(report.read_text())['testsuites']:
            for test in suite['testsuite']:
                if test['status'] == 'RUN':
                    name = f"{program.name[5:]}: {suite['name']}.{test['name']}"
                    tests.append((name, float(test['time'].rstrip('s')), 'failures' in test))
    if code != 0 and not any(failed for _, _, failed in tests):
        tests.append((f"{program.name[5:]}: {under_way(output) or f'shard {shard}'} {end}", 0.0, True))
    return tests, without_silent(output) if code != 0 else ''


def slowest_compilations(build, count):
    """The longest steps of the last build, from Ninja's log: (seconds, output)."""
    steps = {}
    log = build / '.ninja_log'
    for line in log.read_text().splitlines()[1:] if log.exists() else []:
        start, end, _, output, _ = line.split('\t')
        steps[output] = (int(end) - int(start)) / 1000
    return sorted(((seconds, output) for output, seconds in steps.items()), reverse=True)[:count]


def main():
    build = pathlib.Path(sys.argv[1])
    wanted = sys.argv[2:]
    programs = sorted(p for p in (build / 'bin').glob('test_*') if not wanted or p.name[5:] in wanted)
    unknown = [name for name in wanted if not (build / 'bin' / f'test_{name}').exists()]
    if unknown or not programs:
        sys.exit(f"no such tests: {' '.join(unknown) or build}")
    began = time.monotonic()
    tests, outputs = [], []
    with tempfile.TemporaryDirectory() as folder, \
            concurrent.futures.ThreadPoolExecutor(at_once(MEMORY)) as pool:
        jobs = [pool.submit(run, program, shard, folder) for program in programs for shard in range(shards_of(program))]
        for job in concurrent.futures.as_completed(jobs):
            found, output = job.result()
            tests += found
            if output:
                outputs.append(output)
                print(output, flush=True)
    failed = sorted(name for name, _, bad in tests if bad)
    for seconds, name in sorted(((seconds, name) for name, seconds, _ in tests), reverse=True)[:5]:
        if seconds >= 1:
            print(f'slow test     {seconds:6.1f} s  {name}')
    for seconds, name in slowest_compilations(build, 5):
        if seconds >= 10:
            print(f'slow to build {seconds:6.1f} s  {name}')
    for name in failed:
        print(f'FAILED {name}')
    print(f'{time.monotonic() - began:.0f} s')
    print(f'{len(tests) - len(failed)} passed, {len(failed)} failed')
    sys.exit(1 if failed or not tests else 0)


if __name__ == '__main__':
    main()
