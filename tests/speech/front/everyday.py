#!/usr/bin/env python3
"""How many everyday sentences does the whole chain read right to the last kana?

    everyday.py BUILD/bin LIST... [--misses] [--least PERCENT]

A line of a list is a text, a tab, and its reading as it is spoken; (one|other) gives alternatives.
"""
import argparse
import itertools
import os
import re
import subprocess
import sys
import tempfile

sys.path.insert(0, os.path.join(os.path.dirname(__file__), '..', 'compilers'))
from readings import moras_of_kana, spoken  # noqa: E402

# The first letter of a mora symbol, where it is not the consonant itself.
CONSONANTS = {'K': 'ky', 'S': 'sh', 'c': 'ch', 'N': 'ny', 'H': 'hy', 'M': 'my', 'R': 'ry', 'G': 'gy',
              'V': 'gy', 'J': 'j', 'B': 'by', 'P': 'py', 'T': 'ts', 'F': 'f', 'f': 'h', 'v': 'g',
              'D': 'dy', 'L': 'ty'}


def moras_of_symbols(symbols):
    moras = []
    for first, second in re.findall('(.)(.)', symbols):
        if first in 'xQ':
            moras.append('N' if first == 'x' else 'Q')
        elif first in 'aiueo':
            moras.append(first)
        elif first.isalpha():
            moras.append(CONSONANTS.get(first, first) + second.lower())
    return moras


def heard(moras):
    """A long vowel is one sound however often it is written: ni ten and nii ten are both usual."""
    return re.sub('-+', '-', ''.join(spoken(moras))).replace('ni-teN', 'niteN').replace('go-teN', 'goteN')


def readings(notation):
    parts = [part.split('|') for part in re.split('[()]', notation)]
    return [heard(moras_of_kana(''.join(choice))) for choice in itertools.product(*parts)]


def percent_right(programs, path, show_misses):
    with open(path, encoding='utf-8') as lines:
        rows = [line.rstrip('\n').split('\t') for line in lines if line.strip() and line[0] != '#']
    with tempfile.TemporaryDirectory() as home:
        output = subprocess.run([programs + '/showsymbols'], input=''.join(row[0] + '\n' for row in rows),
                                env={**os.environ, 'QUILLON_HOME': home}, capture_output=True,
                                encoding='utf-8', check=True).stdout
    right = 0
    for (text, notation), symbols in zip(rows, output.splitlines(), strict=True):
        ours = heard(moras_of_symbols(symbols))
        if ours in readings(notation):
            right += 1
        elif show_misses:
            print(f'{text}\n    right {readings(notation)[0]}\n    ours  {ours}')
    print(f'{os.path.basename(path)}: {right} of {len(rows)} sentences right')
    return 100 * right / len(rows)


def main():
    parser = argparse.ArgumentParser(usage=__doc__)
    parser.add_argument('programs')
    parser.add_argument('lists', nargs='+')
    parser.add_argument('--misses', action='store_true')
    parser.add_argument('--least', type=float, default=0)
    options = parser.parse_args()
    return min(percent_right(options.programs, path, options.misses) for path in options.lists) < options.least


if __name__ == '__main__':
    sys.exit(main())
