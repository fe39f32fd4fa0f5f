#!/usr/bin/env python3
"""Writes the status and unit texts, which follow the fieldbus standard, into Language.xml.

Without an argument it replaces the part between its two markers and nothing else. With --check it changes
nothing and fails when that part is out of date or when any key of the file stands there twice.
"""
import sys
from collections import Counter
from pathlib import Path
from xml.etree import ElementTree
from xml.sax.saxutils import escape

FOLDER = Path(__file__).parent
LANGUAGE_FILE = FOLDER / "Language.xml"
BEGIN = "<!-- Made by standard_texts.py: do not edit from here -->"
END = "<!-- to here -->"

# A status octet is made of quality, substatus and limits. The order is that of the octet's values.
QUALITIES = {
    ("bad", "Bad"): [
        ("non", "non-specific", "The value is bad, and the device does not say why."),
        ("config", "configuration error", "The value is bad because the block is not set up correctly."),
        ("connect", "not connected", "The value is bad because the input is not connected to a source."),
        ("device", "device failure", "The value is bad because the device has failed."),
        ("sensor", "sensor failure", "The value is bad because the sensor has failed."),
        ("comm_last", "no communication, last usable value",
         "The source can no longer be reached; this is the last usable value it sent."),
        ("comm_no_val", "no communication, no usable value",
         "The source cannot be reached and has not sent a usable value yet."),
        ("oos", "out of service", "The block that delivers the value is out of service."),
    ],
    ("uncertain", "Uncertain"): [
        ("non", "non-specific", "The value may be wrong, and the device does not say why."),
        ("last", "last usable value", "The source no longer updates the value; this is the last one it wrote."),
        ("subst", "substitute value", "The value was entered by hand or replaces one that is missing."),
        ("init", "initial value", "The value is the one that the block starts with; no newer one has arrived yet."),
        ("snsr", "sensor conversion not accurate", "The sensor cannot measure accurately at the moment."),
        ("rng", "engineering unit range violation", "The value lies outside the range that is set for it."),
        ("sub", "sub-normal", "The value comes from fewer good sources than it should."),
    ],
    ("good_noncas", "Good (non-cascade)"): [
        ("non", "non-specific", "The value is good."),
        ("blk_alm", "active block alarm", "The value is good, but its block has an active block alarm."),
        ("adv_alm", "active advisory alarm", "The value is good, but its block has an active advisory alarm."),
        ("crit_alm", "active critical alarm", "The value is good, but its block has an active critical alarm."),
        ("unack_blk_alm", "unacknowledged block alarm",
         "The value is good, but a block alarm still has to be acknowledged."),
        ("unack_adv_alm", "unacknowledged advisory alarm",
         "The value is good, but an advisory alarm still has to be acknowledged."),
        ("unack_crit_alm", "unacknowledged critical alarm",
         "The value is good, but a critical alarm still has to be acknowledged."),
    ],
    ("good_cas", "Good (cascade)"): [
        ("non", "non-specific", "The value is good and can be used in a cascade."),
        ("init_ack", "initialization acknowledged",
         "The upper block of the cascade has taken over the value it was asked to start from."),
        ("init_req", "initialization request", "The lower block asks the upper one to start from this value."),
        ("not_invited", "not invited", "The lower block does not use this input in its present target mode."),
        ("not_selected", "not selected", "The selector block has not chosen this input."),
        ("do_not_select", "do not select", "The selector block is asked not to choose this input."),
        ("loc_override", "local override", "The block is overridden on site and does not follow the cascade."),
        ("fs_act", "fault state active", "The block is in its fault state and does not follow the cascade."),
        ("init_fs", "initiate fault state", "The output block at the end of the cascade is asked to go to its fault state."),
    ],
}
LIMITS = [
    ("not_ltd", "not limited", ""),
    ("low_ltd", "low limited", " The value cannot go lower."),
    ("high_ltd", "high limited", " The value cannot go higher."),
    ("const", "constant", " The value cannot change."),
]


def status_texts():
    for (quality, quality_text), substatuses in QUALITIES.items():
        for substatus, text, help_text in substatuses:
            for limit, limit_text, limit_help in LIMITS:
                key = f"status_{quality}_{substatus}_{limit}"
                yield key, f"{quality_text}: {text}, {limit_text}"
                yield f"{key}_help", help_text + limit_help


def unit_texts():
    for line in (FOLDER / "unit_codes.txt").read_text("utf-8").splitlines():
        if line.startswith("#"):
            continue
        code, unit, name = (line.split("\t") + ["", ""])[:3]
        # The device description has keys of its own for one code.
        own = code == "1533"
        yield f"UNITS_INDEX_{code}_EnumDescr" if own else f"unit_code_{code}", unit or f"Unit {code}"
        yield (f"UNITS_INDEX_{code}_EnumHelp" if own else f"unit_code_{code}_help",
               f"{name}." if name else f"Number {code} in the fieldbus table of units.")


def made_part():
    lines = []
    for title, texts in (("Status of a value", status_texts()), ("Units by their code", unit_texts())):
        lines += ["", f"  <!-- {title} -->"]
        lines += [f'  <text key="{key}"><locale code="en">{escape(text)}</locale></text>' for key, text in texts]
    return "\n".join(lines) + "\n\n  "


def main():
    with open(LANGUAGE_FILE, encoding="utf-8", newline="") as file:
        old = file.read()
    before, begin, rest = old.partition(BEGIN)
    _, end, after = rest.partition(END)
    if not begin or not end:
        sys.exit(f"{LANGUAGE_FILE} has lost its markers.")
    new = before + begin + made_part() + end + after

    if sys.argv[1:] != ["--check"]:
        with open(LANGUAGE_FILE, "w", encoding="utf-8", newline="") as file:
            file.write(new)
    elif new != old:
        sys.exit(f"{LANGUAGE_FILE} is out of date: run standard_texts.py.")

    keys = Counter(element.get("key") for element in ElementTree.fromstring(new.encode()).iter("text"))
    twice = [key for key, count in keys.items() if count > 1]
    if twice:
        sys.exit(f"{LANGUAGE_FILE} has these keys twice: {', '.join(twice)}")


main()
