"""The panel of the 3D view. Until the robot is connected, a sleeping figure lies where the view will be."""

from look import *

PICTURES = {
    "BASE_KOVA3DPANEL1": picture(150, 146, (
        rect(0, 0, 150, 146, 0, SHEET) + rect(0, 1, 150, 145, 8, PANEL, stroke=EDGE) +
        rect(10, 7, 132, 110, 0, KEY) + faint(0.4, robot_figure(22, 16, 0.82, awake=False, rim=QUIET)))),
}
for index, name in enumerate(["home", "move", "turn", "search"]):
    PICTURES[f"BUTTON_{index}_KOVA3DPANEL1"] = key_sheet(32, 18, name, two_columns=True, size=14)
