# Installs what is missing and builds. ./run, ./test, ./bench and .ci/run read this file; call them instead.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"

needs=(g++ cmake ninja-build qt6-base-dev libqt6sql6-sqlite libqt6sql6-odbc libqt6svg6 libssl-dev qt6-translations-l10n
    qt6-wayland fonts-noto-cjk)

is_installed() {
    dpkg-query -W -f='${Status}' "$1" 2>/dev/null | grep -q 'ok installed'
}

install_missing() {
    local missing=() package
    for package in "$@"; do
        is_installed "$package" || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local as_root=()
    [ "$(id -u)" -eq 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

install_for_tests() { # Arguments are further packages.
    install_missing "${needs[@]}" postgresql odbc-postgresql unixodbc poppler-utils cups-daemon sqlite3 \
        desktop-file-utils qt6-base-private-dev xvfb openbox xdotool "$@"
    # Calc reads the workbooks that the tests write. Its package without windows would push out the one with them.
    is_installed libreoffice-calc || install_missing libreoffice-calc-nogui
}

ninja_options=(--quiet)

build() { # Takes a preset of CMakePresets.json and the targets.
    [ -f "build/$1/build.ninja" ] || echo "Building (the first time takes a few minutes) ..."
    cmake --preset "$1" >/dev/null
    cmake --build --preset "$1" --target "${@:2}" -- "${ninja_options[@]}"
}
