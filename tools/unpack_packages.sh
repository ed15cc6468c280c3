#!/usr/bin/env bash
# Fetches the packages of tests/unpacked-packages.txt and unpacks each into build/packages/NAME.
set -euo pipefail
cd "$(dirname "$0")/.."
mkdir -p build/packages
for package in $(sed 's/#.*//' tests/unpacked-packages.txt); do
    [ -d "build/packages/$package" ] && continue
    echo "Unpacking: $package"
    work=$(mktemp -d build/packages/.fetching-XXXXXX)
    trap 'rm -rf "$work"' EXIT
    (
        cd "$work"
        fetch() { apt-get -qq -o APT::Sandbox::User="$(id -un)" download "$package"; }
        fetch || { [ "$(id -u)" = 0 ] && apt-get update -qq && fetch; }
        dpkg -x ./*.deb files
    )
    mv "$work/files" "build/packages/$package"
    rm -rf "$work"
done
