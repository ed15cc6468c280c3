"""Compares what corpus_test.cpp reports of feeds with what python3-feedparser reads in them."""

import calendar
import collections
import html.parser
import io
import pathlib
import re
import sys
import warnings
import xml.sax

import feedparser

FIELDS = ("title", "link", "description", "content", "time")

# Where we differ on purpose: which fields, what the feed has to hold, and why.
ON_PURPOSE = [
    ("title description", r"mode=.base64|type=.application/octet-stream", "base64 is not read"),
    ("link", r"<id[ >]", "the id of an Atom entry is no link"),
    ("description content", r"<(itunes:summary|media:description)", "texts of other namespaces are not read"),
    ("time", r"(?s)/atom/ns#.*<updated>", "Atom 0.3 has no element 'updated'"),
    ("description", r'(?s)type="html">\s*<div', "elements where escaped HTML is announced are taken as XHTML"),
    ("feed", r"(?s)\A(?!.*<channel).*<(rss|rdf:RDF)", "RSS without a channel is no feed"),
]


class Text(html.parser.HTMLParser):
    def __init__(self, source):
        super().__init__()
        self.text = ""
        self.feed(source)
        self.close()

    def handle_data(self, data):
        self.text += data


def text_of(detail):
    if not detail:
        return ""
    return Text(detail["value"]).text if "html" in detail["type"] else detail["value"]


def theirs(record):
    description = record.get("summary_detail") or record.get("subtitle_detail")
    time = record.get("published_parsed") or record.get("updated_parsed")
    fields = [text_of(record.get("title_detail")), record.get("link", ""), text_of(description),
              text_of((record.get("content") or [None])[0]), str(calendar.timegm(time)) if time else ""]
    return dict(zip(FIELDS, fields))


def comparable(fields):
    """Without white space. Either may make one of description and content from the other."""
    fields = {name: "".join(value.split()) for name, value in fields.items()}
    if fields["description"] in ("", fields["content"]):
        fields["description"], fields["content"] = fields["content"], ""
    return fields


def differences(source, address, records):
    feed = feedparser.parse(io.BytesIO(source), response_headers={"content-location": address})
    if not records:
        if feed.get("version") and not isinstance(feed.get("bozo_exception"), xml.sax.SAXException):
            yield "feed", "a failure", feed.version
        return
    if len(records) - 1 != len(feed.entries):
        yield "articles", len(records) - 1, len(feed.entries)
    for record, other in zip(records, [feed.feed] + feed.entries):
        ours, other = comparable(dict(zip(FIELDS, record.split("\x1f")))), comparable(theirs(other))
        yield from ((name, ours[name], other[name]) for name in FIELDS if ours[name] != other[name])


def main(report, address):
    warnings.simplefilter("ignore")
    verdicts = collections.Counter()
    for line in pathlib.Path(report).read_text(encoding="utf-8").split("\x1d")[:-1]:
        path, *records = line.split("\x1e")
        source = pathlib.Path(path).read_bytes()
        verdict = "alike" if records else "refused by both"
        for field, ours, other in differences(source, address, records):
            reasons = [why for fields, sign, why in ON_PURPOSE
                       if field in fields.split() and re.search(sign.encode(), source)]
            if not reasons:
                print(f"{pathlib.Path(path).name}: {field}: {ours!r:.200}, not {other!r:.200}")
                verdict = "DIFFERENT"
                break
            verdict = reasons[0]
        verdicts[verdict] += 1
    for verdict, count in verdicts.most_common():
        print(f"{count:4} {verdict}")
    return "DIFFERENT" in verdicts


if __name__ == "__main__":
    sys.exit(main(*sys.argv[1:]))
