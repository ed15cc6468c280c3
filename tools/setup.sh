# Sourced by ./test and ./run: install_packages LIST... installs what the lists name and this
# machine lacks.
install_packages() {
    local wanted missing
    wanted=$(sed 's/#.*//' "$@" | xargs)
    missing=$(for package in $wanted; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q ' installed$' || echo "$package"
    done)
    [ -z "$missing" ] && return 0
    local as_root=
    [ "$(id -u)" = 0 ] || as_root=sudo
    if [ -n "$as_root" ] && ! { command -v sudo >/dev/null && { sudo -n true 2>/dev/null || sudo -v; }; }; then
        echo "Some packages are missing. Ask an administrator to run:" >&2
        echo "    apt-get update && apt-get install --no-install-recommends" $missing >&2
        return 1
    fi
    echo "Installing:" $missing
    $as_root apt-get update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends $missing >/dev/null
}
