"""occurrences.py ZONE: random calendar entries and spans, and what dateutil says of them.

A line: flags start lead end days from to, then whether the entry is listed in the span and whether it
is due in it, then the number of its occurrences there, and those. Times are file times.
"""

import random
import sys
from datetime import datetime, timedelta

from dateutil import rrule, tz

ZONE = tz.gettz(sys.argv[1])
RECURRING, EVERY_DAY, LIMITED = 2, 4, 8
MINUTE, HOUR, DAY = 60, 3600, 86400
# Around the changes of the clocks in America and in Europe.
SEASONS = [datetime(2026, month, day, tzinfo=tz.UTC).timestamp()
           for month, day in [(3, 8), (3, 29), (10, 25), (11, 1), (12, 31)]]


def local(time):
    return datetime.fromtimestamp(time, ZONE).replace(tzinfo=None, fold=0)


def utc(wall):
    return int(tz.resolve_imaginary(wall.replace(tzinfo=ZONE)).timestamp())


def file_time(time):
    return (time + 11644473600) * 10**7


def case():
    day = local(random.choice(SEASONS) - random.randrange(15) * DAY)
    hour = random.choice([0, 1, 2, 3, 23, random.randrange(24)])
    start = utc(day.replace(hour=hour, minute=random.choice([0, 30, random.randrange(60)])))
    flags = random.choice([0, RECURRING, RECURRING, RECURRING | EVERY_DAY]) | random.choice([0, 0, LIMITED])
    days = random.randrange(1, 128)
    lead = random.choice([0, 10 * MINUTE, random.randrange(30 * HOUR)])
    end = start + random.randrange(20) * DAY

    times = [start]
    if flags & RECURRING:
        weekdays = [(bit - 1) % 7 for bit in range(7) if days >> bit & 1 or flags & EVERY_DAY]
        times = [utc(wall) for wall in rrule.rrule(rrule.WEEKLY, local(start), byweekday=weekdays,
                                                   until=local(start) + timedelta(days=60))]
    near = random.choice(times[:15]) - random.choice([0, lead])  # often exactly on an end of the span
    first = near - random.choice([0, 0, -1, 1, random.randrange(-2 * DAY, 2 * DAY)])
    last = min(first + random.choice([0, 1, HOUR, random.randrange(10 * DAY)]), start + 50 * DAY)
    if last < first or last + lead > start + 55 * DAY:
        return case()

    held = [t for t in times if t <= end or not (flags & RECURRING and flags & LIMITED)]
    too_early = flags & RECURRING and last <= start - lead
    listed = not too_early and any(first <= t and t - lead <= last for t in held)
    due = any(first <= t - lead <= last for t in held)
    inside = [file_time(t) for t in times if first <= t <= last]
    return [flags, file_time(start), lead * 10**7, file_time(end), days, file_time(first),
            file_time(last), int(listed), int(due), len(inside), *inside]


random.seed(sys.argv[1])
for _ in range(1500):
    print(*case())
