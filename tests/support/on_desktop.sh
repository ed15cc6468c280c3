#!/usr/bin/env bash
# on_desktop.sh COMMAND...: runs it on an X server of its own, under a window manager.
set -euo pipefail
work=$(mktemp -d)
trap 'kill $(jobs -p) 2>/dev/null; rm -rf "$work"' EXIT
mkfifo "$work/display" "$work/ready"
Xvfb -displayfd 3 -screen 0 1280x1024x24 -noreset -nolisten tcp 3>"$work/display" 2>/dev/null &
read -r number <"$work/display"
export DISPLAY=":$number" QT_QPA_PLATFORM=xcb XDG_RUNTIME_DIR=$work
unset WAYLAND_DISPLAY XAUTHORITY
HOME=$work READY=$work/ready openbox --startup 'sh -c "echo >\"$READY\""' >/dev/null 2>&1 &
read -r -t 60 <>"$work/ready"
"$@"
