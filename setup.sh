# Installs what is missing and builds. ./run, ./test, ./bench and .ci/run read this file; call them instead.
set -euo pipefail
cd -P "$(dirname "${BASH_SOURCE[0]}")"

stop() {
    echo "$1" >&2
    exit 1
}

# Otherwise the books and the build folder would belong to root.
[ "$(id -u)" -ne 0 ] || [ "${SUDO_UID:-0}" -eq 0 ] || stop "Please start $0 without sudo."

for folder in . build build/*; do
    [ ! -d "$folder" ] || [ -w "$folder" ] ||
        stop "This folder belongs to $(stat -c %U "$folder"). Make it yours by this command, and start $0 again:
    sudo chown -R $(id -un) ${PWD@Q}"
done

needs=(g++ cmake ninja-build qt6-base-dev libqt6sql6-sqlite libqt6sql6-odbc libqt6svg6 libssl-dev qt6-translations-l10n
    qt6-wayland fonts-noto-cjk)
# Since Debian 13, Qt's plug-in for SVG pictures is no part of libqt6svg6.
grep -q bookworm /etc/os-release || needs+=(qt6-svg-plugins)

is_installed() {
    dpkg-query -W -f='${Status}' "$1" 2>/dev/null | grep -q 'ok installed'
}

check_sudo() {
    sudo true && return
    [[ " $(id -nG) " != *" sudo "* ]] || exit 1 # The password was wrong.
    # A Debian whose root has a password lets nobody else use sudo at first.
    stop "To let $(id -un) install programs, type this command and the password of root, then log out and in again:
    su - -c 'apt-get install -y sudo && adduser $(id -un) sudo'"
}

install_missing() {
    local missing=() package
    for package in "$@"; do
        is_installed "$package" || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local as_root=()
    if [ "$(id -u)" -ne 0 ]; then
        as_root=(sudo)
        check_sudo
    fi
    "${as_root[@]}" apt-get update -qq || true # One source may be gone. The others go on.
    local install=(apt-get install -qq --no-install-recommends "${missing[@]}")
    "${install[@]}" --print-uris |
        awk '{ bytes += $3 } END { if (bytes) printf "Downloading %d MB. This may take some minutes ...\n", bytes / 1e6 }'
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive "${install[@]}" -y >/dev/null
}

install_for_tests() { # Arguments are further packages.
    install_missing "${needs[@]}" postgresql odbc-postgresql unixodbc poppler-utils cups-daemon sqlite3 \
        desktop-file-utils qt6-base-private-dev xvfb openbox xdotool fcitx5-frontend-qt6 dbus "$@"
    # Calc reads the workbooks that the tests write. Its package without windows would push out the one with them.
    is_installed libreoffice-calc || install_missing libreoffice-calc-nogui
}

ninja_options=(--quiet)

build() { # Takes a preset of CMakePresets.json and the targets.
    local fresh=()
    # CMake refuses a build folder that was moved or copied.
    if ! grep -qsFx "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$1/CMakeCache.txt"; then
        echo "Building (the first time takes a few minutes) ..."
        fresh=(--fresh)
    fi
    cmake --preset "$1" "${fresh[@]}" >/dev/null
    cmake --build --preset "$1" --target "${@:2}" -- "${ninja_options[@]}"
}
