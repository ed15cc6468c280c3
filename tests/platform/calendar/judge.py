"""What python3-icalendar and dateutil read in a calendar: a line "local start|subject" for each
appointment that an import should give.

    judge.py FILE NOW        NOW is a local time, as 2012-04-01T12:00
"""

import datetime
import functools
import sys

import dateutil.rrule
import icalendar

# This icalendar hands the rules of a zone to dateutil in a form that this dateutil refuses.
dateutil.rrule.rrulestr = functools.partial(dateutil.rrule.rrulestr, ignoretz=True)


def as_time(value):
    return value if isinstance(value, datetime.datetime) else datetime.datetime.combine(value, datetime.time())


def local(value):
    time = as_time(value)
    return time.astimezone().replace(tzinfo=None) if time.tzinfo else time


def listed(event, name):
    values = event.get(name, [])
    return values if isinstance(values, list) else [values]


def starts(event, now):
    start = as_time(listed(event, "dtstart")[0].dt)
    if "rrule" not in event:
        return [local(start)]

    def placed(wall):
        return local(start.tzinfo.localize(wall) if start.tzinfo else wall)

    rule = event["rrule"].copy()
    until = local(rule.pop("until", [datetime.date(2100, 1, 1)])[0])
    left_out = {local(date.dt) for dates in listed(event, "exdate") for date in dates.dts}
    walls = dateutil.rrule.rrulestr(icalendar.vRecur(rule).to_ical().decode(), dtstart=start.replace(tzinfo=None))
    times = map(placed, walls.between(start.replace(tzinfo=None), until + datetime.timedelta(1), inc=True))
    times = [time for time in times if time <= until and time not in left_out]
    coming = [time for time in times if time >= now]
    return [time for time in coming if time < now + datetime.timedelta(60)][:60] or coming[:1] or times[:1]


def main(path, now):
    with open(path, "rb") as file:
        calendars = icalendar.Calendar.from_ical(file.read(), multiple=True)
    for event in (event for calendar in calendars for event in calendar.walk("vevent")):
        if "dtstart" in event and event.get("status") != "CANCELLED":
            for start in starts(event, datetime.datetime.fromisoformat(now)):
                print(f"{start:%Y-%m-%d %H:%M}|{event.get('summary', '')}")


if __name__ == "__main__":
    main(*sys.argv[1:])
