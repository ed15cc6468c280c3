#!/usr/bin/env python3
"""How many kana does the analyser read right?

Compares the pronunciation of whole sentences by edit distance: sentences of daily life with readings
written down by hand (daily-life.txt), and the Japanese manual pages, where mecab with the dictionary of
mecab-naist-jdic-eucjp says what is right. Needs the packages mecab, mecab-naist-jdic-eucjp and
manpages-ja; without them only the first half runs.

    readings.py BUILD/bin [--misses] [--least PERCENT]

Last figures: daily life 99.9 %, manual pages 99.3 %. What is left there are mostly faults of mecab's
(引数 as びきす, 空行 as そらいき).
"""
import argparse
import collections
import difflib
import glob
import gzip
import os
import re
import shutil
import subprocess
import sys

MECAB_DICTIONARY = '/usr/share/mecab/dic/naist-jdic-eucjp'
MANUAL_SENTENCES = 1000

ROWS = {'': 'アイウエオ', 'k': 'カキクケコ', 'g': 'ガギグゲゴ', 's': 'サシスセソ', 'z': 'ザジズゼゾ',
        't': 'タチツテト', 'd': 'ダヂヅデド', 'n': 'ナニヌネノ', 'h': 'ハヒフヘホ', 'b': 'バビブベボ',
        'p': 'パピプペポ', 'm': 'マミムメモ', 'r': 'ラリルレロ'}
MORAS = {kana: row + vowel for row, line in ROWS.items() for kana, vowel in zip(line, 'aiueo')}
MORAS.update({'シ': 'shi', 'チ': 'chi', 'ツ': 'tsu', 'ジ': 'ji', 'ヂ': 'ji', 'ヅ': 'zu', 'フ': 'hu',
              'ヤ': 'ya', 'ユ': 'yu', 'ヨ': 'yo', 'ワ': 'wa', 'ヲ': 'o', 'ン': 'N', 'ッ': 'Q', 'ー': '-',
              'ヴ': 'vu', 'ヮ': 'wa', 'ヰ': 'i', 'ヱ': 'e', 'ヵ': 'ka', 'ヶ': 'ke'})
SMALL = dict(zip('ァィゥェォャュョ', ('a', 'i', 'u', 'e', 'o', 'ya', 'yu', 'yo')))
WITH_VOWEL = {'フ': 'f', 'テ': 't', 'デ': 'd', 'ト': 't', 'ド': 'd', 'ウ': 'w', 'ヴ': 'v', 'ツ': 'ts',
              'ク': 'kw', 'グ': 'gw', 'イ': 'y', 'シ': 'sh', 'チ': 'ch', 'ジ': 'j', 'ス': 's', 'ズ': 'z'}


def katakana(text):
    return ''.join(chr(ord(c) + 0x60) if 'ぁ' <= c <= 'ん' else c for c in text)


def moras_of_kana(text):
    moras = []
    last = ''
    for c in katakana(text):
        if c in SMALL and last:
            small = SMALL[c]
            start = WITH_VOWEL.get(last) if len(small) == 1 else moras[-1][:-1]
            if start is not None:
                moras[-1] = start + (small[-1] if start in ('sh', 'ch', 'j') else small)
            last = ''
        elif c in SMALL:
            moras.append(SMALL[c])
        elif c in MORAS:
            moras.append(MORAS[c])
            last = c
    return moras


def moras_of_symbols(text):
    """Unknown words stand as <surface>; kana in them are read as they are."""
    moras = []
    for surface, symbols in re.findall(r'<([^>]*)>|([^<]+)', text):
        if surface:
            moras += moras_of_kana(surface)
        moras += re.findall(r'[b-df-hj-np-tv-z]*[aiueo]|[NQ-]', symbols.replace('#', '').replace('ng', 'g'))
    return moras


def spoken(moras):
    """Long vowels in one form, however they are written."""
    result = []
    vowel = ''
    for mora in moras:
        if mora in 'aiueo' and vowel + mora in ('aa', 'ii', 'uu', 'ee', 'oo', 'ei', 'ou'):
            mora = '-'
        result.append(mora)
        if mora != '-':
            vowel = mora[-1]
    return result


def distance(a, b):
    row = list(range(len(b) + 1))
    for i, x in enumerate(a, 1):
        last, row[0] = row[0], i
        for j, y in enumerate(b, 1):
            last, row[j] = row[j], min(row[j] + 1, row[j - 1] + 1, last + (x != y))
    return row[-1]


def daily_life():
    with open(os.path.join(os.path.dirname(__file__), 'daily-life.txt'), encoding='utf-8') as lines:
        pairs = [line.rstrip('\n').split('\t') for line in lines if not line.startswith('#')]
    return [text for text, _ in pairs], [moras_of_kana(reading) for _, reading in pairs]


def manual_text():
    """Plain sentences of the manual pages, without letters and digits."""
    sentences = {}
    for path in sorted(glob.glob('/usr/share/man/ja/man*/*.gz')):
        with gzip.open(path, 'rt', encoding='utf-8', errors='replace') as page:
            text = re.sub(r"(?m)^[.'].*$", '。', page.read())
        text = re.sub(r'\\f(\[[^\]]*\]|.)|\\s[-+]?\d|\\.', '', text).replace('\n', '')
        for sentence in re.findall('[^。]+。', text):
            if 8 <= len(sentence) <= 100 and re.fullmatch('[ぁ-んァ-ヶー一-龠々、。「」]+', sentence):
                sentences[sentence] = None
    return list(sentences)


def manual_pages():
    text = manual_text()
    text = text[::max(1, len(text) // MANUAL_SENTENCES)][:MANUAL_SENTENCES]
    output = subprocess.run(['mecab', '-d', MECAB_DICTIONARY, '-b', '65536'], capture_output=True,
                            input='\n'.join(text).encode('euc-jp', 'replace'), check=True).stdout
    readings = ['']
    for line in output.decode('euc-jp', 'replace').splitlines():
        if line == 'EOS':
            readings.append('')
            continue
        surface, features = line.split('\t')
        fields = features.split(',')
        readings[-1] += fields[8].split('/')[0] if len(fields) > 8 else surface
    return text, [moras_of_kana(reading) for reading in readings[:-1]]


def read(programs, text):
    output = subprocess.run([programs + '/showwords', programs + '/VELTTTS/dic', '--symbols'],
                            input='\n'.join(text) + '\n', capture_output=True, encoding='utf-8',
                            check=True).stdout
    return [moras_of_symbols(line) for line in output.splitlines()]


def compare(name, programs, text, expected, show_misses):
    misses = collections.Counter()
    wrong = total = 0
    for sentence, right, ours in zip(text, expected, read(programs, text)):
        right, ours = spoken(right), spoken(ours)
        total += len(right)
        errors = distance(right, ours)
        wrong += errors
        if errors and show_misses:
            for kind, a, b, c, d in difflib.SequenceMatcher(None, right, ours, False).get_opcodes():
                if kind != 'equal':
                    miss = ' '.join(right[max(a - 2, 0):b + 2]) + ' -> ' + ' '.join(ours[max(c - 2, 0):d + 2])
                    misses[miss, sentence if name == 'daily life' else ''] += 1
    for (miss, sentence), count in misses.most_common(80):
        print(f'{count:5} {miss}   {sentence}')
    percent = 100 - 100 * wrong / total
    print(f'{name}: {len(text)} sentences, {percent:.2f} % of {total} kana right')
    return percent


def main():
    parser = argparse.ArgumentParser(usage=__doc__)
    parser.add_argument('programs')
    parser.add_argument('--misses', action='store_true')
    parser.add_argument('--least', type=float, default=0)
    options = parser.parse_args()
    results = [compare('daily life', options.programs, *daily_life(), options.misses)]
    if shutil.which('mecab') and os.path.exists(MECAB_DICTIONARY) and manual_text():
        results.append(compare('manual pages', options.programs, *manual_pages(), options.misses))
    return min(results) < options.least


if __name__ == '__main__':
    sys.exit(main())
