"""The names of controls, by the class of the window that holds them: "#logIn" for the id 1044."""

import collections
import pathlib
import xml.etree.ElementTree as ElementTree

SOURCES = pathlib.Path(__file__).resolve().parents[3]
FORMS = ("resources/language/default/dialog", "resources/schedule/default/dialog", "linkserver/window/resources/dialog")
EVERYWHERE = {"ok": 1, "cancel": 2, "yes": 6, "no": 7}


def row(first, names):
    """Ids that follow each other; "-" passes one over."""
    return {name: number for number, name in enumerate(names.split(), first) if name != "-"}


# What the code makes itself. The controls of a form have the names of their widgets.
NAMES = collections.defaultdict(dict, {
    "WinMain1": row(100, "robotView mediaView diaryView minimize close logo - - - - volume settings help "
                         "computerSound robotSound pulse connect drive station battery free"),
    "SoundPanel1": row(101, "seek previous stop next record repeat play"),
    "Kova3DPanel1": row(100, "reset pan turn zoom"),
    "ImagePanel1": row(100, "switch"),
    "NeckPanel1": row(100, "photo album talk hear pad dance turnBody film"),
    "ControlPanel1": row(300, "slow normal fast lie sit stand forward curveRight curveLeft turnRight turnLeft back stop"),
    "ActionCtrlPanel1": row(100, "playTab motionTab chatTab"),
    "BehavePanel1": row(300, "trick approach kickLeft header kickRight hold dance"),
    "MotionPanel1": row(100, "motions play"),
    "ChatPanel1": row(100, "box say"),
    "MediaPanel1": row(100, "new delete edit - - - - dance cards"),
    "MovieWnd1": row(100, "films days delete save play settings"),
    "PhotoWnd1": row(100, "delete save viewer days strip total"),
    "ScheduleCtrlWnd1": {**row(10243, "grid appointments import new edit delete - - previousDay nextDay date title photo - robotName"),
                         **row(10270, "deletePhoto upload robotText comment")},
    "RssAskWnd1": row(100, "goOn end"),
    "DiaryStatusWnd1": row(100, "close"),
    "DialogWnd": {"text": 100, "close": 0x7FF0},
    "IDD_ACTIONSELECTDLG1": row(100, "tree folders"),
    "IDD_DICTIONARYEDITDLG1": row(100, "words"),
    "IDD_PLAYLISTEDITDLG1": row(100, "tree list folders"),
    "IDD_RSSEDITDLG1": row(100, "articles"),
    "IDD_VPREDITDLG1": row(200, "firstCard"),
})
for form in (form for folder in FORMS for form in (SOURCES / folder).glob("*.ui")):
    for widget in ElementTree.parse(form).iter("widget"):
        if number := widget.findtext("property[@name='controlId']/number"):
            NAMES[form.stem][widget.get("name")] = int(number)


def id_of(name, window_class):
    return {**EVERYWHERE, **NAMES[window_class]}[name]
